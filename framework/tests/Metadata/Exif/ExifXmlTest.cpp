/*
 * Writes EXIF trees and image info as XML, reads them back, and feeds the readers hand-made text
 * with faults in it. Tag and Block build the smallest text that the readers accept, Load puts it
 * into a file because the loaders take a path, and LoadTags turns the resulting tree into strings
 * that are easy to compare. VYKExif_LoadXML reads the blocks of type EXIF, and
 * VYKImageInfo_LoadXML those of type Infos.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/ExifXml.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Tiff/TiffParser.h>

#include "Metadata/Exif/ExifXmlWriter.h"
#include "Metadata/Tiff/TiffSamples.h"
#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace
{

void Set(VYKExif& exif, const VYKPropertyID& path, std::uint16_t type, const std::string& bytes)
{
    ASSERT_TRUE(exif.SetRawTagValue(path, type, {bytes.begin(), bytes.end()}));
}

std::string Tag(const std::string& id, int type, const std::string& count, const std::string& raw)
{
    return "<Tag name='a' value='b'><Id>" + id + "</Id><Type>" + std::to_string(type) + "</Type><NbItems>" +
           count + "</NbItems><Raw>" + raw + "</Raw></Tag>";
}

std::string Block(const std::string& type, const std::string& tags)
{
    return "<Metadata type='" + type + "'>" + tags + "</Metadata>";
}

/// Writes the text into a file for the call.
template <class Function, class Target>
bool Load(Function load, Target& target, const std::string& text)
{
    // The folder has to outlive the call, since load opens the file by its path.
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("image.xml"), text);
    return load(&target, folder.File("image.xml").c_str());
}

/// The properties with a value, as "0:271=4142".
std::vector<std::string> LoadTags(const std::string& text)
{
    VYKExifLocal exif;
    EXPECT_TRUE(Load(VYKExif_LoadXML, exif, text));
    std::vector<std::string> tags;
    exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& path, const VYKExif&) {
        std::string tag = path.ToString() + '=';
        // Bytes are joined as signed decimals without a separator, so 7 and 2 become 72. Tests use
        // small bytes to keep this readable.
        for (const signed char byte : exif.GetRawTagValue(path))
            tag += std::to_string(byte);
        // A tag that still ends in = has no bytes, as with directories, and is left out.
        if (tag.back() != '=') tags.push_back(tag);
        return true;
    });
    return tags;
}

}  // namespace

TEST(ExifXml, ReadsBackWhatItWrites)
{
    VYKExifLocal exif;
    // The values contain markup characters, bytes above 127 and zeros, which have to pass
    // unchanged through the hexadecimal Raw text.
    Set(exif, {0, 271}, 2, "<Maker> & 'S\xF6hne'\0"s);
    Set(exif, {0, 34665, 33434}, 5, "\1\0\0\0\x64\0\0\0"s);
    Set(exif, {0, 34665, 34855}, 3, "\1\0"s);
    Set(exif, {9, 69}, 7, "\0\x80</Raw>"s);
    const VYKPropertyItem withoutData{.path = {0, 272}, .size = 4, .type = 2};
    ASSERT_TRUE(VYKExif_SetPropertyItem(&exif, &withoutData));
    const VYKImageInfo info(640, 480, Vyk::kSampleType16s, Vyk::kSampleLayoutRGB_Planar);

    const std::string text = Vyk::WriteExifXml(exif, info, "it's.jpg");
    EXPECT_THAT(text, StartsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<ImageList  xmlns:xsi="));
    EXPECT_THAT(text,
                HasSubstr("EXIF.xsd\" >\t<Image path='it&apos;s.jpg'> \n\t\t<Metadata type='Infos'> \n"));
    EXPECT_THAT(text, HasSubstr("\t\t\t<Tag name='ISOSpeedRatings' value='1'>\n\t\t\t\t<Id>E:34855</Id>\n"
                                "\t\t\t\t<Type>3</Type>\n\t\t\t\t<NbItems>1</NbItems>\n"
                                "\t\t\t\t<Raw>0100</Raw>\n\t\t\t</Tag>\n"));
    EXPECT_TRUE(text.ends_with("\t</Image> \n</ImageList>"));

    VYKExifLocal loaded;
    // This tag must be gone afterwards: loading replaces the tree and does not merge into it.
    Set(loaded, {0, 305}, 2, "old");
    ASSERT_TRUE(Load(VYKExif_LoadXML, loaded, text));
    // 0:272 has a size but no bytes and does not come back from the XML, so it is taken out before
    // the trees are compared.
    EXPECT_TRUE(VYKExif_RemovePropertyItem(&exif, {0, 272}, false));
    EXPECT_TRUE(loaded == exif);
    VYKImageInfo loadedInfo;
    ASSERT_TRUE(Load(VYKImageInfo_LoadXML, loadedInfo, text));
    EXPECT_TRUE(loadedInfo == info);
}

TEST(ExifXml, DescribesTheImageFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string image = folder.File("image.jpg");
    const std::string xml = folder.File("image.xml");
    VykTest::WriteFile(image, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(20, 10, 3)));
    VYKExifLocal exif;
    Set(exif, {0, 271}, 2, "Maker");
    ASSERT_TRUE(VYKExif_SaveXML(&exif, xml.c_str(), image.c_str()));
    // The image info is read from the JPEG itself: 20 by 10 pixels with three components.
    EXPECT_EQ(VykTest::ReadFile(xml),
              Vyk::WriteExifXml(exif, {20, 10, Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Planar}, image));

    // An image that cannot be read does not stop the writing. The XML then holds an empty size.
    ASSERT_TRUE(VYKExif_SaveXML(&exif, xml.c_str(), "/no/such/image"));
    VYKImageInfo info;
    EXPECT_TRUE(VYKImageInfo_LoadXML(&info, xml.c_str()));
    EXPECT_EQ(info.GetSize(), Vyk::Size());
    EXPECT_FALSE(VYKExif_SaveXML(&exif, "/no/such/folder/image.xml", image.c_str()));
    EXPECT_FALSE(VYKExif_SaveXML(nullptr, xml.c_str(), image.c_str()));
}

TEST(ExifXml, KeepsTheTagsOfCameras)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    for (const auto& [file, data] : VykTest::TiffSamples())
    {
        VYKExifLocal exif;
        VYKExifLocal loaded;
        VYKStreamBuffer stream(data.data(), data.size());
        ASSERT_TRUE(TiffParser(stream, exif).ParseTiff()) << file;
        ASSERT_TRUE(Load(VYKExif_LoadXML, loaded, Vyk::WriteExifXml(exif, VYKImageInfo(), file)));
        EXPECT_TRUE(loaded == exif) << file;
    }
}

TEST(ExifXml, StopsABlockAtADamagedTag)
{
    const VykTest::LogCapture log;
    // A damaged tag ends its own block: good, before it, is kept and next, after it, is lost. The
    // EXIF block that follows is still read, and 0:1 comes first only because the walk goes by
    // path.
    const std::string good = Tag("0:271", 1, "2", "0102");
    const std::string next = Tag("0:272", 1, "1", "03");
    // The count 2305843009213693953 is 2^61 + 1. Times 8 bytes for type 12 that is 2^64 + 8, which
    // wraps to 8 in 64 bits, just the size of the raw data, so the size check has to notice the
    // overflow. Repeating good, with the same path, type and count, ends the block as well.
    for (const std::string& bad :
         {Tag("0:300", 1, "1", "xy"), Tag("0:300", 1, "2000000000", "01"), Tag("0:300", 12, "-1", "01"),
          Tag("0:300", 12, "2305843009213693953", "0102030405060708"), Tag("0:300", 1, "1", "0102"),
          Tag("0:300", 99, "1", "01"), Tag("0:34853", 4, "2", "0102030405060708"), good, "<Tag></Tag>"s})
        EXPECT_THAT(LoadTags(Block("EXIF", good + bad + next) + Block("EXIF", Tag("0:1", 1, "1", "04"))),
                    ElementsAre("0:1=4", "0:271=12"))
            << bad;
    // A count of zero is no fault: the tag brings no value and the block goes on.
    EXPECT_THAT(LoadTags(Block("EXIF", good + Tag("0:300", 1, "0", "") + next)),
                ElementsAre("0:271=12", "0:272=3"));
}

TEST(ExifXml, CombinesTagsWithTheSamePath)
{
    // The count of the second tag decides. A longer one adds only what lies beyond the first, so 1
    // 2 and 7 8 9 give 1 2 9. A shorter one overwrites the start, so 7 over 1 2 gives 7 2. One
    // with the same count but another type changes nothing.
    const std::string first = Tag("0:300", 1, "2", "0102");
    EXPECT_THAT(LoadTags(Block("EXIF", first + Tag("0:300", 1, "3", "070809"))), ElementsAre("0:300=129"));
    EXPECT_THAT(LoadTags(Block("EXIF", first + Tag("0:300", 1, "1", "07"))), ElementsAre("0:300=72"));
    EXPECT_THAT(LoadTags(Block("EXIF", first + Tag("0:300", 3, "2", "07070707"))), ElementsAre("0:300=12"));
}

TEST(ExifXml, FindsTheBlocksOfATypeUpToAnEmptyOne)
{
    const std::string tag = Tag("0:300", 1, "1", "01");
    // Spaces around the equals sign and double quotes are accepted, and the Infos block before is
    // passed over.
    EXPECT_THAT(LoadTags(Block("Infos", Tag("0", 4, "1", "01000000")) + "<Metadata type = \"EXIF\">" + tag +
                         "</Metadata>"),
                ElementsAre("0:300=1"));
    // The type of a block is compared with regard to case.
    EXPECT_THAT(LoadTags(Block("exif", tag)), ElementsAre());
    // An empty block ends the search, so the full one after it is not reached.
    EXPECT_THAT(LoadTags(Block("EXIF", "") + Block("EXIF", tag)), ElementsAre());
    // A block that is never closed yields nothing.
    EXPECT_THAT(LoadTags("<Metadata type='EXIF'>" + tag), ElementsAre());
    // Elements whose names merely begin with Metadata or Tag must not be taken for them.
    EXPECT_THAT(LoadTags("<Metadatas/><Metadata type='EXIF'><Tags/>" + tag + "</Metadata>"),
                ElementsAre("0:300=1"));
}

TEST(ExifXml, LeavesTheTargetAloneWithoutAFile)
{
    const VykTest::LogCapture log;
    VYKExifLocal exif;
    Set(exif, {0, 271}, 2, "Maker");
    EXPECT_FALSE(VYKExif_LoadXML(&exif, "/no/such/file"));
    // An empty file fails like a missing one, and neither may clear the tree.
    EXPECT_FALSE(Load(VYKExif_LoadXML, exif, ""));
    EXPECT_TRUE(exif.HasTag({0, 271}));
    VYKImageInfo info(3, 2, Vyk::kSampleType8u, Vyk::kSampleLayoutY);
    // Unlike the EXIF loader, this one reports success without a file.
    EXPECT_TRUE(VYKImageInfo_LoadXML(&info, "/no/such/file"));
    EXPECT_TRUE(Load(VYKImageInfo_LoadXML, info,
                     Block("Infos", Tag("1", 4, "1", "000000ff") + Tag("0", 1, "1", "09"))));
    // Tag 0 has type 1 where 4 is needed, so the width stays 3. The bytes of tag 1 make
    // 0xFF000000, negative as a signed 32-bit number, and the height becomes 0.
    EXPECT_EQ(info.GetSize(), Vyk::Size(3, 0));
}
