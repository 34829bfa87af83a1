/*
 * Exercises XmpMeta from single properties up to whole packets: typed values, dates, arrays,
 * visits that delete, loading, saving to EXIF, sidecars and JPEG parts, and use by several threads
 * and forked processes. Load and TextOf are the usual ways in and out. Tests that check messages
 * create their LogCapture first, and many look at the last line logged, so the order of calls
 * within them matters.
 */
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Xmp/VisitProperties.h"
#include "Metadata/Xmp/XmpToolkit.h"
#include "Support/ForkedProcess.h"
#include "Support/LinearTime.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <atomic>
#include <filesystem>
#include <sstream>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::XmpNamespace;

namespace
{

XmpMeta::LoadStatus Load(XmpMeta& packet, const std::string& text, Progress* progress = nullptr)
{
    return packet.LoadFromBuffer(text.data(), static_cast<unsigned>(text.size()), progress);
}

// Reads the property as a string whatever kind was stored. A failed read gives "(absent)", which
// keeps it apart from an array, whose text is empty.
std::string TextOf(const XmpMeta& packet, const URI& ns, const std::string& path)
{
    Value value;
    return packet.GetProperty(ns, path, ValueType::String, value) ? value.AsString() : "(absent)";
}

ValueArray Texts(const std::vector<std::string>& texts)
{
    ValueArray array;
    for (const std::string& text : texts)
        array.Append(text);
    return array;
}

/// Writes down what it is shown, and deletes properties of that name.
class Recorder : public XmpMeta::Visitor
{
public:
    Recorder(XmpMeta& packet, std::string unwanted) : packet_(packet), unwanted_(std::move(unwanted)) {}
    std::string seen;

    void VisitCompositeProperty(const URI& ns, const std::string& path, int kind) override
    {
        Visit(ns, path, kind == 0 ? "array" : "structure");
    }
    void VisitSimpleProperty(const URI& ns, const std::string& path, const Value& value) override
    {
        Visit(ns, path, value.AsString());
    }

private:
    void Visit(const URI& ns, const std::string& path, const std::string& value)
    {
        seen += path + '=' + value + ' ';
        // Deletes after recording, so the unwanted property itself still shows up in the text. The
        // deletion happens in the middle of the visit and on the very packet being visited.
        if (path == unwanted_) packet_.DeleteProperty(ns, path);
    }

    XmpMeta& packet_;
    std::string unwanted_;
};

}  // namespace

TEST(XmpMetaTest, ValuesOfEachKindComeBack)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    // The second member is the text form: truth values are capitalized, reals get six decimals,
    // and an array has no text of its own.
    const std::pair<Value, const char*> cases[] = {
        {true, "True"},         {-7, "-7"}, {7u, "7"}, {0.5, "0.500000"}, {"Nuit & <jour>", "Nuit & <jour>"},
        {Texts({"a", "b"}), ""}};
    for (const auto& [value, text] : cases)
    {
        // The last case turns a simple property into an array, so the former value is removed
        // before the next is set.
        packet.DeleteProperty(kXmp, "Any");
        EXPECT_TRUE(packet.SetProperty(kXmp, "Any", value));
        EXPECT_EQ(TextOf(packet, kXmp, "Any"), text);
        // This overload is given no ValueType, so the variable starts out with a value of the kind
        // to be read.
        Value read = value;
        EXPECT_TRUE(packet.GetProperty(kXmp, "Any", read));
        EXPECT_EQ(read, value);
    }
    Value absent;
    EXPECT_FALSE(packet.GetProperty(kXmp, "Absent", ValueType::Integer, absent));
    // A missing array reads successfully as an empty one, whereas a missing integer is a failure.
    // Neither is worth a log line.
    EXPECT_TRUE(packet.GetProperty(kXmp, "Absent", ValueType::ValueArray, absent));
    EXPECT_TRUE(absent.AsValueArray().Empty());
    EXPECT_TRUE(log.Lines().empty());
}

TEST(XmpMetaTest, RefusedValuesChangeNothing)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    packet.SetProperty(kXmp, "Any", Texts({"a"}));
    // The first item is a valid string and the second an integer. The array has to be refused as a
    // whole: Any[1] must still be "a" afterwards, not "b".
    ValueArray mixed = Texts({"b"});
    mixed.Append(1);
    EXPECT_FALSE(packet.SetProperty(kXmp, "Any", mixed));
    EXPECT_TRUE(
        log.Contains("Vyk::XmpMeta::SetArrayProperty_unlocked - only arrays of strings are supported"));
    EXPECT_TRUE(log.Contains("Vyk::XmpMeta::SetProperty - failed setting array property"));
    EXPECT_FALSE(packet.SetProperty(kXmp, "Any", Rational_T<int>(1, 2)));
    EXPECT_FALSE(packet.SetProperty(kXmp, "Any", Dictionary()));
    // 3000000000 does not fit a signed 32-bit integer, whose maximum is 2147483647, and is refused
    // rather than wrapped to a negative number.
    EXPECT_FALSE(packet.SetProperty(kXmp, "Any", 3000000000u));
    EXPECT_EQ(TextOf(packet, kXmp, "Any[1]"), "a");

    // The toolkit's exception does not reach the caller: it becomes false and an error line that
    // names the method.
    EXPECT_FALSE(packet.SetProperty("http://unknown/", "Any", 1));
    EXPECT_EQ(log.Lines().back(),
              "ERROR Vyk::XmpMeta::SetProperty::SXMPMeta: Unregistered schema namespace URI");
    packet.SetProperty(kXmp, "Text", "abc");
    Value value;
    // The property exists but its text is no integer. Unlike a missing property, this is logged.
    EXPECT_FALSE(packet.GetProperty(kXmp, "Text", ValueType::Integer, value));
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::XmpMeta::GetProperty::SXMPMeta: Invalid integer string");
}

TEST(XmpMetaTest, ReadsRationals)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    // Characters around the two numbers are skipped, so "x3y2z" reads as 3/2. A sign may stand in
    // either part. 3000000000 exceeds the signed range, and the value therefore comes back as an
    // unsigned rational.
    const std::pair<const char*, Value> cases[] = {{"3/2", Rational_T<int>(3, 2)},
                                                   {"x3y2z", Rational_T<int>(3, 2)},
                                                   {"-1/3", Rational_T<int>(-1, 3)},
                                                   {"1/-3", Rational_T<int>(1, -3)},
                                                   {"3000000000/1", Rational_T<unsigned>(3000000000, 1)}};
    for (const auto& [text, rational] : cases)
    {
        packet.SetProperty(kTiff, "XResolution", text);
        Value value;
        EXPECT_TRUE(packet.CorrectlyGetRationalProperty(kTiff, "XResolution", value)) << text;
        EXPECT_EQ(value, rational) << text;
    }
    // "5" lacks a denominator. -3000000000 fits neither kind, being below the signed minimum of
    // -2147483648 and negative for the unsigned one.
    for (const char* text : {"abc", "5", "-3000000000/1"})
    {
        packet.SetProperty(kTiff, "XResolution", text);
        Value value;
        EXPECT_FALSE(packet.CorrectlyGetRationalProperty(kTiff, "XResolution", value)) << text;
        EXPECT_TRUE(log.Lines().back().ends_with("as a signed or an unsigned rational."));
    }

    packet.SetProperty(kTiff, "XResolution", "1/2");
    Value value;
    // GetRationalProperty delivers the quotient as a real, here 1/2 as 0.5. It accepts an empty
    // Value, but one that already holds a string is refused as the wrong type.
    EXPECT_TRUE(packet.GetRationalProperty(kTiff, "XResolution", value));
    EXPECT_EQ(value, Value(0.5));
    value = "text";
    EXPECT_FALSE(packet.GetRationalProperty(kTiff, "XResolution", value));
    EXPECT_TRUE(log.Contains("cannot read signed/unsigned rational into type string, expect real."));
}

TEST(XmpMetaTest, ReadsAndWritesDates)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    // Stores the text unchecked and prints the date parsed from it. Exceptions of
    // GetDatetime_throws pass through, which the checks for bad dates rely on.
    const auto read = [&](const char* text) {
        packet.SetProperty(kXmp, "CreateDate", text);
        std::ostringstream date;
        date << packet.GetDatetime_throws(kXmp, "CreateDate");
        return date.str();
    };
    EXPECT_EQ(read("2021-03-04T05:06:07.891+01:00"), "D=4 M=3 Y=2021 h=5 m=6 s=7 msec= 891 (UTC+1:0)");
    // Missing seconds read as 0, and without a fraction no milliseconds are printed.
    EXPECT_EQ(read("2021-03-04T05:06Z"), "D=4 M=3 Y=2021 h=5 m=6 s=0 (UTC+0:0)");
    EXPECT_TRUE(log.Lines().empty());
    // An offset of 20 hours is out of range. The date survives without its zone, and the loss is
    // logged as information, not as an error.
    EXPECT_EQ(read("2021-03-04T05:06+20:00"), "D=4 M=3 Y=2021 h=5 m=6 s=0");
    EXPECT_TRUE(log.Contains("INFO Vyk::XmpMeta::GetDatetime_throws: Incorrect time zone value."));

    EXPECT_THROW(read("yesterday"), XMP_Error);
    EXPECT_THROW(packet.GetDatetime_throws(kXmp, "Absent"), XMP_Error);
    EXPECT_EQ(log.Lines().back(), "ERROR Vyk::XmpMeta::GetDatetime_throws::SXMPMeta: Failure to get date");

    using Offset = Metadata::DateTime::TimeZoneOffset;
    // The first number of an offset picks its direction: 0 is east, 1 is west and 2 is UTC itself.
    // A zero offset to the east is written "+00:00", distinct from "Z".
    const std::pair<Offset, const char*> zones[] = {
        {{0, 2, 0}, "+02:00"}, {{1, 3, 30}, "-03:30"}, {{2, 0, 0}, "Z"}, {{0, 0, 0}, "+00:00"}};
    for (const auto& [offset, text] : zones)
    {
        // 120 milliseconds are written as ".12", without the trailing zero.
        EXPECT_TRUE(packet.SetDatetime(kXmp, "CreateDate", {2021, 3, 4, 5, 6, 7, 120, offset}));
        EXPECT_EQ(TextOf(packet, kXmp, "CreateDate"), std::string("2021-03-04T05:06:07.12") + text);
    }
    // A month of 13 is reported by the return value, unlike a failed read, which throws.
    EXPECT_FALSE(packet.SetDatetime(kXmp, "CreateDate", {2021, 13, 4, 5, 6, 7, 4295}));
}

TEST(XmpMetaTest, BuildsArraysStructuresAndQualifiers)
{
    XmpMeta packet;
    EXPECT_TRUE(packet.CreateEmptyArray(kDc, "title", XmpMeta::AggregateType::Alternative));
    // Appends an item without text, so that its language can be set before its value. Setting the
    // value afterwards must keep the qualifier, as the next checks show.
    EXPECT_TRUE(packet.AppendArrayItem(kDc, "title"));
    EXPECT_TRUE(packet.SetQualifier(kDc, "title[1]", kXml, "lang", "fr"));
    EXPECT_TRUE(packet.SetProperty(kDc, "title[1]", "Nuit"));
    EXPECT_EQ(packet.GetQualifier(kDc, "title[1]", kXml, "lang"), "fr");
    EXPECT_FALSE(packet.GetQualifier(kDc, "title[1]", kXml, "space"));
    EXPECT_EQ(packet.CountArrayItems(kDc, "title"), 1u);
    // An array that does not exist counts as empty.
    EXPECT_EQ(packet.CountArrayItems(kDc, "subject"), 0u);

    EXPECT_TRUE(packet.CreateEmptyStructure(kExif, "Flash"));
    // A field is addressed by the path of its structure, a slash and its own prefixed name.
    EXPECT_TRUE(packet.SetProperty(kExif, "Flash/exif:Fired", true));
    EXPECT_TRUE(packet.DoesPropertyExist(kExif, "Flash/exif:Fired"));
    EXPECT_TRUE(packet.UsesNameSpace(kExif));
    // An unregistered namespace is simply not in use; asking about it is no mistake here, though
    // setting a property in it is.
    EXPECT_FALSE(packet.UsesNameSpace(kTiff) || packet.UsesNameSpace("http://unknown/"));
    // Deleting a structure takes its fields along, which leaves the namespace unused. The second
    // call shows that deleting something absent succeeds too.
    EXPECT_TRUE(packet.DeleteProperty(kExif, "Flash") && packet.DeleteProperty(kExif, "Flash"));
    EXPECT_FALSE(packet.UsesNameSpace(kExif));

    // The framework's own properties carry its prefix.
    packet.SetProperty(kVyk, "LUProject", "x");
    EXPECT_NE(packet.SaveToString().find("<Vyk:LUProject>x<"), std::string::npos);
}

TEST(XmpMetaTest, VisitorsSeeEverythingAndMayDelete)
{
    XmpMeta packet;
    packet.SetProperty(kDc, "subject", Texts({"a", "b"}));
    packet.CreateEmptyStructure(kExif, "Flash");
    packet.SetProperty(kExif, "Flash/exif:Fired", true);
    packet.SetProperty(kXmp, "Rating", 3);

    Recorder all(packet, "");
    packet.Visit(all);
    // Parents come before their children, and array items count from 1.
    EXPECT_EQ(
        all.seen,
        "dc:subject=array dc:subject[1]=a dc:subject[2]=b exif:Flash=structure exif:Flash/exif:Fired=True "
        "xmp:Rating=3 ");
    Recorder deleting(packet, "dc:subject");
    packet.Visit(deleting);
    // Once the array is deleted its two items are no longer shown, and the visit goes on with the
    // next property.
    EXPECT_EQ(deleting.seen,
              "dc:subject=array exif:Flash=structure exif:Flash/exif:Fired=True xmp:Rating=3 ");
}

TEST(XmpMetaTest, DeepPropertiesAreVisitedAndDeletedSoon)
{
    // Most of the time does not even depend on the depth.
    constexpr int kTolerance = 1;
    // Loads 1000 language alternatives that lie below the given number of nested structures, and
    // then deletes them during one visit. Their paths grow with the depth, so work that walks a
    // path from the root for each property would show in the time.
    const auto visitAndDelete = [](int depth) {
        constexpr int kCount = 1000;
        std::string text =
            "<rdf:RDF xmlns:rdf='http://www.w3.org/1999/02/22-rdf-syntax-ns#'><rdf:Description "
            "xmlns:a='http://a/'>";
        for (int i = 0; i < depth; ++i)
            text += "<a:s rdf:parseType='Resource'>";
        for (int i = 0; i < kCount; ++i)
            text += "<a:t" + std::to_string(i) +
                    "><rdf:Alt><rdf:li xml:lang='x-default'>x</rdf:li></rdf:Alt></a:t" + std::to_string(i) +
                    '>';
        for (int i = 0; i < depth; ++i)
            text += "</a:s>";
        text += "</rdf:Description></rdf:RDF>";

        XmpMeta packet;
        EXPECT_EQ(Load(packet, text).code, XmpMeta::LoadStatusCode::Success);
        int deleted = 0;
        VisitProperties(packet, [&](const URI& ns, const std::string& path, bool) {
            // Picks the arrays themselves: their items have ":t" in the path as well but end in
            // ']', as in "a:t5[1]". Without the second condition, items could be counted as
            // deletions too.
            if (path.find(":t") != path.npos && !path.ends_with(']'))
                deleted += packet.DeleteProperty(ns, path);
        });
        EXPECT_EQ(deleted, kCount);
        EXPECT_EQ(packet.SaveToString().find(":t"), std::string::npos);
    };
    VykTest::ExpectLinearTime(185, visitAndDelete, kTolerance);
}

TEST(XmpMetaTest, FailedLoadsSayWhy)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    packet.SetProperty(kXmp, "Rating", 3);
    // A null buffer with a size other than zero is refused with a status, before any parsing.
    EXPECT_EQ(packet.LoadFromBuffer(nullptr, 5, nullptr).code, XmpMeta::LoadStatusCode::UnknownError);
    EXPECT_EQ(log.Lines().back(),
              "ERROR UnknownError: In Block Vyk::XmpMeta::LoadFromBuffer_unlocked [ "
              "static_cast<const void*>(buffer)=0 size=5 ]\nInvalid buffer");
    EXPECT_EQ(packet.LoadFromExif(static_cast<const VYKExif*>(nullptr), nullptr).message, "Invalid exif");

    // The status carries the toolkit's own message, so callers need not read the log.
    const XmpMeta::LoadStatus status = Load(packet, "no XML");
    EXPECT_EQ(status.code, XmpMeta::LoadStatusCode::ParsingError);
    EXPECT_EQ(status.message, "XML parsing failure");

    // A failure after cancellation is expected, so it is logged as DEBUG instead of ERROR.
    Progress cancelled;
    cancelled.Cancel();
    Load(packet, "no XML", &cancelled);
    EXPECT_TRUE(log.Lines().back().starts_with("DEBUG ParsingError: "));

    // A file that cannot be read has a code of its own, apart from one that cannot be parsed.
    const XmpMeta::LoadStatus missing = packet.LoadFromXMPFile("/nowhere/a.xmp", nullptr);
    EXPECT_EQ(missing.code, XmpMeta::LoadStatusCode::IOError);
    EXPECT_EQ(missing.message, "failed reading data from file");
}

TEST(XmpMetaTest, PacketsTravelInExifAndSidecars)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    packet.SetProperty(kXmp, "Label", "Grün");

    VYKExifLocal exif;
    XmpMeta other;
    // Gives the packet some content, to show that loading from an EXIF store without XMP clears it
    // although the status is NoData.
    other.SetProperty(kXmp, "Rating", 3);
    EXPECT_EQ(other.LoadFromExif(&exif, nullptr).code, XmpMeta::LoadStatusCode::NoData);
    EXPECT_FALSE(other.UsesNameSpace(kXmp));

    // The packet goes into tag 700 as type 1, bytes. This way of saving adds padding; the save
    // without it below must come out more than 2000 bytes shorter.
    EXPECT_TRUE(packet.SaveToExif(&exif));
    const std::uint32_t padded = exif.GetTagBytesCount({0, 700});
    EXPECT_EQ(exif.GetTagType({0, 700}), 1);
    EXPECT_EQ(TextOf(*XmpMeta::CreateFromExifOrEmpty(exif), kXmp, "Label"), "Grün");
    EXPECT_TRUE(packet.SaveToExifWithOptionalPadding(XmpMeta::NeedXmpPadding::No, exif));
    EXPECT_LT(exif.GetTagBytesCount({0, 700}), padded - 2000);
    EXPECT_FALSE(packet.SaveToExif(static_cast<VYKExif*>(nullptr)));
    // One byte that is no packet: the result is an empty packet rather than a null pointer.
    exif.SetRawTagValue({0, 700}, 1, {'x'});
    EXPECT_FALSE(XmpMeta::CreateFromExifOrEmpty(exif)->UsesNameSpace(kXmp));

    const VykTest::TemporaryFolder folder;
    EXPECT_TRUE(packet.SaveToXMPFile(folder.File("a.xmp")));
    EXPECT_EQ(other.LoadFromXMPFile(folder.File("a.xmp"), nullptr).code, XmpMeta::LoadStatusCode::Success);
    EXPECT_EQ(TextOf(other, kXmp, "Label"), "Grün");
    // Saving does not create missing folders.
    EXPECT_FALSE(packet.SaveToXMPFile(folder.File("missing/a.xmp")));

    const std::shared_ptr<XmpMeta> copy = packet.Clone();
    // Changes the original after cloning; the copy must keep its own label.
    packet.DeleteProperty(kXmp, "Label");
    EXPECT_EQ(TextOf(*copy, kXmp, "Label"), "Grün");
}

TEST(XmpMetaTest, OnlyRawImagesGetASidecar)
{
    VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    XmpMeta packet;
    packet.SetProperty(kXmp, "Rating", 3);
    // The image has to exist already, otherwise no sidecar is written for it.
    EXPECT_FALSE(packet.SaveToImageFile(folder.File("a.NEF")));
    EXPECT_TRUE(log.Contains("a.NEF does not exist"));
    // The files have the same content as the raw image below, so the decision rests on the
    // extension. DNG is refused although it is a raw format.
    for (const char* name : {"a.jpg", "a.tif", "a.dng", "a.txt"})
    {
        VykTest::WriteFile(folder.File(name), "x");
        EXPECT_FALSE(packet.SaveToImageFile(folder.File(name))) << name;
        EXPECT_FALSE(std::filesystem::exists(folder.File("a.xmp")));
    }
    EXPECT_TRUE(
        log.Lines().back().starts_with("ERROR Vyk::XmpMeta::SaveToImageFile: unknown where to save XMP to"));

    VykTest::WriteFile(folder.File("a.NEF"), "x");
    EXPECT_TRUE(packet.SaveToImageFile(folder.File("a.NEF")));
    EXPECT_TRUE(std::filesystem::exists(folder.File("a.xmp")));
    // A sidecar may also be named after the full file name, with its extension in capitals. If
    // there is one, it is used and no second sidecar appears beside it.
    std::filesystem::rename(folder.File("a.xmp"), folder.File("a.NEF.XMP"));
    EXPECT_TRUE(packet.SaveToImageFile(folder.File("a.NEF")));
    EXPECT_FALSE(std::filesystem::exists(folder.File("a.xmp")));

    // b.xmp declares that it belongs to the DNG of the same base name. Saving an empty packet for
    // b.NEF must therefore not overwrite it, and the rating of 3 has to survive.
    packet.SetProperty(kPhotoshop, "SidecarForExtension", "DNG");
    packet.SaveToXMPFile(folder.File("b.xmp"));
    VykTest::WriteFile(folder.File("b.NEF"), "x");
    EXPECT_TRUE(XmpMeta().SaveToImageFile(folder.File("b.NEF")));
    XmpMeta ofNeighbour;
    ofNeighbour.LoadFromXMPFile(folder.File("b.xmp"), nullptr);
    EXPECT_EQ(TextOf(ofNeighbour, kXmp, "Rating"), "3");
}

TEST(XmpMetaTest, SplitsForJpegAndMergesBack)
{
    VykTest::LogCapture log;
    XmpMeta packet;
    packet.SetProperty(kXmp, "Rating", 3);
    EXPECT_TRUE(packet.PackageForJPEG()->extendedPacket.empty());
    // 100000 characters are more than a standard packet can hold, so this property has to move to
    // the extended one.
    packet.SetProperty(kDc, "source", std::string(100000, 's'));

    const std::optional<XmpMeta::PackedXmpMetaForJPEG> packed = packet.PackageForJPEG();
    ASSERT_TRUE(packed);
    XmpMeta merged;
    XmpMeta extended;
    Load(merged, packed->standardPacket);
    Load(extended, packed->extendedPacket);
    EXPECT_TRUE(merged.MergeFromJPEG(extended));
    // Compares lengths, not texts; equal lengths show that nothing was lost and that no link
    // between the parts was left behind.
    EXPECT_EQ(merged.SaveToString().size(), packet.SaveToString().size());

    // Properties of this namespace cannot be moved to the extended packet. The standard one stays
    // too long, and the caller gets an empty optional instead of an exception.
    packet.SetProperty("http://ns.adobe.com/xmp/note/", "Any", std::string(100000, 's'));
    EXPECT_FALSE(packet.PackageForJPEG());
    EXPECT_EQ(log.Lines().back(),
              "ERROR Exception caught while calling SXMPUtils::PackageForJPEG : Can't reduce XMP enough for "
              "JPEG file");
}

TEST(XmpMetaTest, ThreadsMayShareAPacket)
{
    XmpMeta packet;
    std::vector<std::thread> threads;
    // Each thread writes a property of its own, so it must read back exactly what it wrote last,
    // while the others change and clone the same packet.
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&packet, t] {
            const std::string name = "P" + std::to_string(t);
            for (int i = 0; i < 200; ++i)
            {
                packet.SetProperty(kXmp, name, i);
                EXPECT_EQ(TextOf(*packet.Clone(), kXmp, name), std::to_string(i));
            }
        });
    for (std::thread& thread : threads)
        thread.join();
}

TEST(XmpMetaTest, WorksInAProcessForkedWhileAnotherThreadReads)
{
    VYK_SKIP_WITHOUT_FORKS();
    // Returns a truth value rather than using EXPECT, because it also runs in the child, which
    // hands back just a result.
    const auto copy = [] { return TextOf(*XmpMeta().Clone(), kXmp, "P") == "(absent)"; };
    std::atomic<bool> stop{false};
    EXPECT_TRUE(copy());  // builds static objects, which the child needs whole
    std::jthread user([&] {
        while (!stop)
            copy();
    });
    // A child inherits locks in the state they have at the fork, but not the thread that would
    // release them. If the reader held one, a child that needs it would wait forever. Repeating
    // raises the chance of forking at such a moment.
    for (int round = 0; round < 50; ++round)
        EXPECT_EQ(VykTest::ResultInFork(copy), 1);
    // The jthread is joined when it goes out of scope, which would never end if its loop were
    // still running.
    stop = true;
}
