/*
 * Replaces metadata segments of small JPEG files built in memory and compares the new header byte
 * by byte. Read collects the segments and leaves the stream at the scan, SetMultipleMarkerData
 * exchanges contents, and Serialize returns the start marker and segments without the scan. Moving
 * segments also changes the sizes and distances in a multi-picture index, which have to follow.
 */
#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Jpeg/JpegMarkerUpdate.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using testing::ElementsAre;

namespace
{

std::string Segment(int marker, const std::string& data)
{
    // The length counts its own two bytes but not the marker: "comment" has 7 bytes and gets the
    // length 9.
    return "\xFF"s + static_cast<char>(marker) + VykTest::BigEndian(data.size() + 2, 2) + data;
}

/// The list of two images, the second so far away.
std::string MultiPictureIndex(std::uint32_t size, std::uint32_t offset)
{
    // Each image takes 16 bytes, four numbers with the size second and the offset third. The 32
    // bytes start at 26, after the 8-byte header and a table of 2 + 12 + 4 bytes.
    return Segment(0xE2,
                   "MPF\0"s + std::string(VykTest::TiffBytes()
                                              .Table({{45058, 7, 32, 26}})
                                              .Numbers<std::uint32_t>({0, size, 0, 0, 0, 9, offset, 0})));
}

bool Read(const std::string& file, JpegMarkerUpdate& markers)
{
    VYKStreamBuffer stream(file.data(), file.size());
    return markers.Read(stream);
}

const std::string kStart = "\xFF\xD8";
const std::string kScan = "\xFF\xDA pixels \xFF\xD9 more";
const std::string kJfif = Segment(0xE0, "JFIF\0"s);
const std::string kComment = Segment(0xFE, "comment");
const std::string kExif = Segment(0xE1, "Exif\0\0old"s);

}  // namespace

TEST(JpegMarkerUpdate, PutsTheMetadataFirstAndKeepsTheRest)
{
    // The two extra 0xFF are fill bytes, which JPEG allows before a marker. They are not written
    // again.
    const std::string file =
        kStart + kComment + "\xFF\xFF"s + kExif + MultiPictureIndex(1000, 500) + kJfif + kScan;
    VYKStreamBuffer stream(file.data(), file.size());
    JpegMarkerUpdate markers;
    ASSERT_TRUE(markers.Read(stream));
    std::uint64_t position = 0;
    ASSERT_TRUE(stream.Tell(position));
    EXPECT_EQ(file.substr(position), kScan);
    // Contents are read without their signature, but have to be set with it, as below.
    EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Exif), ElementsAre("old"));
    EXPECT_THAT(markers.GetMultipleMarkerData(JpegMarkerId::Photoshop), ElementsAre());
    EXPECT_EQ(GetJpegSegmentContent(JpegMarkerId::Xmp, 0xFFE1, "XMP\0://ns.adobe.com/xap/1.0/\0packet"s),
              "packet");

    markers.SetMultipleMarkerData(JpegMarkerId::Exif, {"Exif\0\0longer"s});
    markers.SetMultipleMarkerData(JpegMarkerId::Photoshop, {"Photoshop 3.0\0new"s});
    const std::string longer = Segment(0xE1, "Exif\0\0longer"s);
    const std::string photoshop = Segment(0xED, "Photoshop 3.0\0new"s);
    // The first image is longer, and the JFIF segment no longer stands between the list and the second one.
    const auto growth = static_cast<std::uint32_t>(longer.size() + photoshop.size() - kExif.size() - 2);
    EXPECT_EQ(markers.Serialize(),
              kStart + kJfif + longer + photoshop + kComment +
                  MultiPictureIndex(1000 + growth, 500 - static_cast<std::uint32_t>(kJfif.size())));
}

TEST(JpegMarkerUpdate, RefusesWhatIsNoWholeJpeg)
{
    const VykTest::LogCapture log;
    JpegMarkerUpdate markers;
    // Among them are files that end before a scan, a length of 1, less than the length field
    // itself, and a length beyond the end.
    for (const std::string& file : {""s, "II*\0"s, kStart, kStart + kExif, kStart + "\xFF\xE1\0\1"s + kScan,
                                    kStart + "\xFF\xE1\xFF\xFFshort"s, kStart + std::string(1000, 'x')})
        EXPECT_FALSE(Read(file, markers)) << testing::PrintToString(file);
    EXPECT_TRUE(Read(kStart + kScan, markers));
    // The same object was used for the refused files, and none of their segments may remain.
    EXPECT_EQ(markers.Serialize(), kStart);
}

TEST(JpegMarkerUpdate, KeepsAMultiPictureIndexWithoutATable)
{
    const VykTest::LogCapture log;
    // The offset of the first table is zero, so there is nothing to adjust and the segment stays
    // as it is.
    const std::string index = Segment(0xE2, "MPF\0II*\0\0\0\0\0"s);
    JpegMarkerUpdate markers;
    ASSERT_TRUE(Read(kStart + index + kScan, markers));
    EXPECT_EQ(markers.Serialize(), kStart + index);
}
