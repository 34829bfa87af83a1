/*
 * Builds XMP packets as text, from plain to malformed, and checks what becomes of them. The
 * helpers nest: Label fills Describe, which fills Rdf, and Wrap puts the result into the outer
 * element, while List puts items into one property. The tests load the text into an XmpMeta and
 * read properties back, so that a refused packet shows as a bad status or as empty values. The
 * test of the limits instead asks CheckedPacket for its error directly.
 */
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>
#include <Vyk/Metadata/Xmp/XmpNamespaces.h>

#include "Metadata/Xmp/CheckedPacket.h"
#include "Metadata/Xmp/XmpToolkit.h"
#include "Support/LogCapture.h"

#include <fmt/core.h>
#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{

/// The pattern may name the number of the repetition as {0}.
std::string Repeat(const std::string& pattern, int count)
{
    std::string text;
    // The pattern is a format string, so a literal brace in it would have to be doubled. Calls can
    // be nested, because the inner one has already turned its {0} into numbers.
    for (int i = 0; i < count; ++i)
        text += fmt::format(fmt::runtime(pattern), i);
    return text;
}

// The text in between follows each start tag, so that something meant to mislead a count of the
// depth recurs on each level.
std::string Nested(int depth, const std::string& between = "")
{
    return Repeat("<a>" + between, depth) + Repeat("</a>", depth);
}

/// Of ASCII, in which "~" stands for U+3C00 and "^" for U+2F00: "<" and "/" in the other byte order.
std::string Utf16(const std::string& text, bool isBigEndian)
{
    std::string wide = isBigEndian ? "\xFE\xFF" : "\xFF\xFE";
    for (const char c : text)
    {
        // Holds the low byte first; the index below then picks the order, so "a" becomes 61 00 in
        // little endian and 00 61 in big endian. The s suffix is needed because a plain literal
        // would end at its leading zero byte.
        const std::string unit = c == '~' ? "\0<"s : c == '^' ? "\0/"s : std::string{c, 0};
        wide += {unit[isBigEndian], unit[!isBigEndian]};
    }
    return wide;
}

std::string Rdf(const std::string& descriptions)
{
    return "<rdf:RDF xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#' "
           "xmlns:xmp='http://ns.adobe.com/xap/1.0/'>" +
           descriptions + "</rdf:RDF>";
}

std::string Describe(const std::string& properties)
{
    return Rdf("<rdf:Description rdf:about=''>" + properties + "</rdf:Description>");
}

std::string Label(const std::string& text) { return Describe("<xmp:Label>" + text + "</xmp:Label>"); }

std::string Wrap(const std::string& rdf)
{
    return "<x:xmpmeta xmlns:x='adobe:ns:meta/'>" + rdf + "</x:xmpmeta>";
}

std::string List(const std::string& items)
{
    return Describe("<xmp:a><rdf:Bag>" + items + "</rdf:Bag></xmp:a>");
}

}  // namespace

TEST(CheckedPacket, APropertyMayBeRepeatedButNotChanged)
{
    // Starts before anything is loaded, so that text written straight to stderr, past the log, is
    // caught by the last check.
    testing::internal::CaptureStderr();
    const std::string same = "<xmp:Label>Red</xmp:Label>";
    Vyk::XmpMeta packet;
    const auto load = [&](const std::string& text) {
        return packet.LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), nullptr).code;
    };
    const VykTest::LogCapture log;
    // The third Label is apart from the other two, so repeats need not be neighbours. What counts
    // is that name and text agree: Red followed by Blue makes the whole load fail.
    EXPECT_EQ(load(Wrap(Describe(same + same + "<xmp:Rating>3</xmp:Rating>" + same))),
              Vyk::XmpMeta::LoadStatusCode::Success);
    Vyk::Value label;
    EXPECT_TRUE(packet.GetProperty(Vyk::XmpNamespace::kXmp, "Label", label));
    EXPECT_EQ(label, Vyk::Value("Red"));
    EXPECT_EQ(load(Wrap(Describe(same + "<xmp:Label>Blue</xmp:Label>"))),
              Vyk::XmpMeta::LoadStatusCode::ParsingError);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(CheckedPacket, APrefixStandsForTheNamespaceOfItsPlace)
{
    const VykTest::LogCapture log;
    const std::string tiff = "'http://ns.adobe.com/tiff/1.0/'";
    const std::string xmp = "'http://ns.adobe.com/xap/1.0/'";
    const auto describe = [](const std::string& attributes, const std::string& properties) {
        return "<rdf:Description " + attributes + ">" + properties + "</rdf:Description>";
    };
    // The same prefix n, or the default namespace, changes its meaning within one packet. In the
    // first case n:Label is read once as xmp and once as tiff, so both labels must be found. In
    // the last, n and xmp name the same namespace, so Red and Blue are two texts for one property
    // and the packet is refused.
    const struct
    {
        const char* name;
        std::string descriptions;
        std::string found;  ///< tiff:Software, tiff:Label, xmp:CreatorTool and xmp:Label
    } cases[] = {
        {"new in each description",
         describe("xmlns:n=" + xmp, "<n:Label>Red</n:Label>") +
             describe("xmlns:n=" + tiff, "<n:Label>Red</n:Label><n:Software>A</n:Software>") +
             describe("xmlns:n=" + xmp, "<n:CreatorTool>B</n:CreatorTool>"),
         "A Red B Red"},
        {"as attributes",
         describe("xmlns:n=" + xmp + " n:CreatorTool='B' n:Label='Red'", "") +
             describe("xmlns:n=" + tiff + " n:Software='A' n:Label='Red'", ""),
         "A Red B Red"},
        {"declared by the properties",
         describe("",
                  "<n:Label xmlns:n=" + xmp + ">Red</n:Label><n:Label xmlns:n=" + tiff + ">Blue</n:Label>"),
         " Blue  Red"},
        {"none",
         describe("xmlns=" + tiff, "<Software>A</Software><Label>Red</Label>") +
             describe("xmlns=" + xmp, "<CreatorTool>B</CreatorTool><Label>Blue</Label>"),
         "A Red B Blue"},
        {"other text", describe("xmlns:n=" + xmp, "<n:Label>Red</n:Label><xmp:Label>Blue</xmp:Label>"),
         "   "},
    };
    for (const auto& [name, descriptions, found] : cases)
    {
        const std::string text = Rdf(descriptions);
        Vyk::XmpMeta packet;
        // The status is not looked at, since a refused packet shows in the values: four empty
        // texts joined by three spaces, as the last case expects. A property that is missing from
        // an accepted packet also reads as empty.
        packet.LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), nullptr);
        const auto read = [&packet](const Vyk::URI& ns, const char* property) {
            Vyk::Value value;
            packet.GetProperty(ns, property, Vyk::ValueType::String, value);
            return std::string(value.AsCStr());
        };
        using namespace Vyk::XmpNamespace;
        EXPECT_EQ(read(kTiff, "Software") + ' ' + read(kTiff, "Label") + ' ' + read(kXmp, "CreatorTool") +
                      ' ' + read(kXmp, "Label"),
                  found)
            << name;
    }
}

TEST(CheckedPacket, RefusesWhatWouldCrashOrStallTheToolkit)
{
    // 150 nested elements with this name stay below the depth limit, but give each of the 1000
    // items inside a path of about 150,000 characters.
    const std::string longName(1000, 'n');
    // The pairs enclose the limits: 200 levels pass and 201 do not, 4900 properties pass and 5100
    // do not. Properties are counted over the whole packet, so four structures of 3000 are too
    // many though none is by itself, while plain list items have a far higher limit. The 2000
    // faces declare one namespace again and again, which passes, unlike 1001 different ones.
    // Comments must be skipped exactly, or the end tags in them would hide the depth and the start
    // tags would feign it.
    const struct
    {
        const char* name;
        std::string packet;
        int error;
    } cases[] = {
        {"deep", Nested(200), 0},
        {"too deep", Nested(201), kXMPErr_BadXMP},
        {"end tags in comments", Nested(201, "<!--></a></a>-->"), kXMPErr_BadXMP},
        {"end tags in the other byte order", Utf16(Nested(201, "~^"), false), kXMPErr_BadXMP},
        {"behind bad characters", "<b>\1\xE9&#x1;" + Nested(201) + "</b>", kXMPErr_BadXMP},
        {"start tags in comments", "<a><!--" + Nested(300) + "--></a>", 0},
        {"many properties", Describe(Repeat("<xmp:p{0}/>", 4900)), 0},
        {"too many", Describe(Repeat("<xmp:p{0}/>", 5100)), kXMPErr_BadXMP},
        {"as attributes", Rdf("<rdf:Description" + Repeat(" xmp:p{0}=''", 5100) + "/>"), kXMPErr_BadXMP},
        {"each in a description", Rdf(Repeat("<rdf:Description xmp:p{0}=''/>", 5100)), kXMPErr_BadXMP},
        {"in several structures", List(Repeat("<rdf:li>" + Repeat("<xmp:p{0}/>", 3000) + "</rdf:li>", 4)),
         kXMPErr_BadXMP},
        {"keywords", List(Repeat("<rdf:li>{0}</rdf:li>", 40'000)), 0},
        {"faces", List(Repeat("<rdf:li xmlns:f='f' f:x='1' f:y='2'/>", 2000)), 0},
        {"too many items", List(Repeat("<rdf:li/>", 500'001)), kXMPErr_BadXMP},
        {"too many namespaces", Describe(Repeat("<a:p xmlns:a='{0}'/>", 1001)), kXMPErr_BadXMP},
        {"long paths", Repeat("<" + longName + ">", 150) + Repeat("<li/>", 1000), kXMPErr_BadXMP},
        {"entities", "<!DOCTYPE a [<!ENTITY b 'c'>]><a>&b;</a>", kXMPErr_BadXML},
        {"cut short", "<a><b/>", kXMPErr_BadXML},
    };
    for (const auto& [name, packet, error] : cases)
        EXPECT_EQ(CheckedPacket(packet).GetError(), error) << name;
}

TEST(CheckedPacket, KeepsWhatTheToolkitWouldSpoil)
{
    const std::string night = "<rdf:li xml:lang='x-default'>Night</rdf:li>";
    const std::string nuit = "<rdf:li xml:lang='fr'>Nuit</rdf:li>";
    const auto describe = [](const std::string& items) {
        return Describe("<xmp:Title2><rdf:Alt>" + items + "</rdf:Alt></xmp:Title2>");
    };
    std::string otherPrefix = describe(night + nuit);
    // The position need not move on after a replacement, as "r:" can't match again. The
    // declaration has no colon after rdf, so it is renamed separately below.
    for (std::size_t at = 0; (at = otherPrefix.find("rdf:", at)) != std::string::npos;)
        otherPrefix.replace(at, 4, "r:");
    otherPrefix.replace(otherPrefix.find("xmlns:rdf"), 9, "xmlns:r");
    std::string oddNames = describe(night + nuit);
    // The first pair of empty quotes is the value of rdf:about. It gets escaped characters, and so
    // does a namespace added next to it, which must be escaped again on each save.
    oddNames.replace(oddNames.find("''"), 2, "'a&amp;b&quot;' xmlns:o='http://o/?a&amp;b&lt;&quot;' o:c='1'");
    std::string plainAbout = oddNames;
    plainAbout.replace(plainAbout.find("rdf:about"), 9, "about");
    const std::string packets[] = {
        describe(night + nuit),
        describe(nuit + night),
        describe("<!-- <rdf:li/> -->" + night + "<rdf:li xml:lang='fr'><![CDATA[Nuit]]></rdf:li>"),
        otherPrefix,
        Utf16(describe(night + nuit), true),
        oddNames,
        plainAbout,
    };
    // Takes a copy, because each round replaces the text with what was saved from it. Three rounds
    // show damage that only a second load of the saved text would bring.
    for (std::string packet : packets)
    {
        Vyk::XmpMeta xmp;
        for (int i = 0; i < 3; ++i)
        {
            xmp.LoadFromBuffer(packet.data(), static_cast<unsigned int>(packet.size()), nullptr);
            packet = xmp.Clone()->SaveToString();
        }
        Vyk::Value texts;
        EXPECT_TRUE(xmp.GetProperty(Vyk::XmpNamespace::kXmp, "Title2", Vyk::ValueType::ValueArray, texts));
        ASSERT_EQ(texts.AsValueArray().Count(), 2) << packet;
        // The x-default text comes first even for the packet that lists the French one before it.
        EXPECT_EQ(texts.AsValueArray()[0].AsString() + texts.AsValueArray()[1].AsString(), "NightNuit");
        // Paths count items from 1, so Title2[2] is the item at index 1 of the array above.
        EXPECT_EQ(xmp.GetQualifier(Vyk::XmpNamespace::kXmp, "Title2[2]", Vyk::XmpNamespace::kXml, "lang"),
                  "fr");
    }
}

TEST(CheckedPacket, LetsUnusualPacketsBeRead)
{
    const VykTest::LogCapture log;
    // A wrapped packet wins over a bare one that precedes it. Control characters become spaces,
    // but a line feed stays. Without a declared encoding, bytes that aren't UTF-8 are read one by
    // one, E9 as é and 80 as €. A declared encoding applies even to bytes that would be valid
    // UTF-8, so C3 A9 gives two characters, and A4 is ¤ in iso-8859-1 but € in iso-8859-15.
    const std::pair<std::string, const char*> cases[] = {
        {Label("bare"), "bare"},
        {"\xEF\xBB\xBF<?xml version='1.0'?><?xpacket begin=''?>" + Label("é") + "<?xpacket end='w'?>", "é"},
        {Utf16(Label("little"), false), "little"},
        {Utf16("<?xpacket begin=''?>" + Label("big"), true), "big"},
        {"<svg><metadata>" + Label("inside") + "</metadata></svg>", "inside"},
        {"<a>" + Label("bare") + Wrap(Label("wrapped")) + "</a>", "wrapped"},
        {Wrap(Label("zeros")) + "\0\0"s, "zeros"},
        {Wrap(Label("a\1b&#x1F;c&#xA;d")), "a b c\nd"},
        {Wrap(Label("\xE9t\xE9 \x80 &amp;")), "été € &"},
        {Wrap(Label("l&#x27;&#xE9;t&#x00E9; &#x3C;")), "l'été <"},
        {"<?xml version='1.0' encoding='iso-8859-1'?>" + Label("\xC3\xA9t\xE9"), "Ã©té"},
        {"<?xml version='1.0' encoding='Latin1'?>" + Label("\xC3\xA9 \xA4"), "Ã© ¤"},
        {"<?xml version='1.0' encoding='iso-8859-15'?>" + Label("\xC3\xA9 \xA4\xBE"), "Ã© €Ÿ"},
    };
    for (const auto& [packet, label] : cases)
    {
        Vyk::XmpMeta xmp;
        Vyk::Value value;
        xmp.LoadFromBuffer(packet.data(), static_cast<unsigned int>(packet.size()), nullptr);
        EXPECT_TRUE(xmp.GetProperty(Vyk::XmpNamespace::kXmp, "Label", Vyk::ValueType::String, value))
            << label;
        EXPECT_STREQ(value.AsCStr(), label);
    }
}
