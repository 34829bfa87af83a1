/*
 * Changes ratings, texts, dates and XMP properties of an image in a temporary folder and checks
 * what lands in its XMP sidecar, what stays in the image and what a reader then sees. The fixture
 * writes a small TIFF before each test; the tests call UpdateXmpSidecar or VYKMetadataUpdate and
 * read the result back from disk, either from the sidecar alone or through LoadMetadata, which
 * combines image and sidecar. Tests for raw files use the same photo.tif and just pass
 * FileFormat::Cr2. The last test works on an XmpMeta in memory.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/SidecarUpdate.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Metadata/Iptc/IptcBytes.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

using namespace std::string_literals;
using namespace Vyk::Metadata;
using Vyk::FileFormat;
using Vyk::XmpMeta;
using Vyk::XmpNamespace::kDc;
using Vyk::XmpNamespace::kExif;
using Vyk::XmpNamespace::kPhotoshop;
using Vyk::XmpNamespace::kXmp;
using VykTest::ReadFile;
using VykTest::WriteFile;

namespace
{

/// Where the host changes a rating.
constexpr const auto& kEverywhere = Metadata::kAllLocations;

class SidecarUpdate : public testing::Test
{
protected:
    // The table ends at byte 26: 8 for the header, 2 for the entry count, 12 for one entry and 4
    // for the next offset. The text follows there, so an added entry moves this offset by 12.
    SidecarUpdate() { WriteFile(image_, VykTest::TiffBytes().Table({{271, 2, 6, 26}}).Text("maker\0"s)); }

    // The owner goes to SidecarForExtension, which decides whether the file counts as the image's
    // sidecar. A failed ASSERT_TRUE leaves only this helper, and the calling test runs on.
    void WriteSidecar(const std::string& name, const char* owner)
    {
        XmpMeta xmp;
        xmp.SetProperty(kPhotoshop, "SidecarForExtension", owner);
        xmp.SetProperty(kXmp, "Label", "Red");
        ASSERT_TRUE(xmp.SaveToXMPFile(folder_.File(name)));
    }

    // Gives an empty string when the property is missing, and the result of loading is not
    // checked. An expected "" therefore cannot tell a missing property from an empty one.
    std::string Read(const std::string& name, const Vyk::URI& ns, const std::string& property) const
    {
        XmpMeta xmp;
        xmp.LoadFromXMPFile(folder_.File(name), nullptr);
        Vyk::Value value = "";
        return xmp.GetProperty(ns, property, value) ? value.AsString() : std::string();
    }

    MetadataUpdateStatus Rate(std::span<const Location> locations = kEverywhere)
    {
        return UpdateXmpSidecar({{TagId::Rating, 4}}, {}, locations, {}, {}, image_, FileFormat::Tiff,
                                DcSubjectType::LastLevels);
    }

    const VykTest::LogCapture log_;
    const VykTest::TemporaryFolder folder_;
    // Must be declared after folder_, because its initializer asks folder_ for the path.
    const std::string image_ = folder_.File("photo.tif");
};

}  // namespace

TEST_F(SidecarUpdate, MakesAFileThatTellsItsImage)
{
    EXPECT_EQ(Rate(), MetadataUpdateStatus::Success);
    EXPECT_EQ(Read("photo.xmp", kXmp, "Rating"), "4");
    EXPECT_EQ(Read("photo.xmp", kPhotoshop, "SidecarForExtension"), "tif");
    EXPECT_EQ(Read("photo.xmp", kDc, "format"), "image/tiff");
    EXPECT_TRUE(IsXmpSidecarUpdateNeededForEditableImage(image_));
}

TEST_F(SidecarUpdate, KeepsWhatTheFileHas)
{
    // The extension of the file and the owner are both in capitals, unlike photo.tif, and the file
    // must still be taken as the image's own. The label that survives shows that the rating was
    // merged into it.
    WriteSidecar("photo.XMP", "TIF");
    EXPECT_EQ(Rate(), MetadataUpdateStatus::Success);
    EXPECT_EQ(Read("photo.XMP", kXmp, "Rating"), "4");
    EXPECT_EQ(Read("photo.XMP", kXmp, "Label"), "Red");
}

TEST_F(SidecarUpdate, LeavesOtherFilesAlone)
{
    // The owner CR3 does not match tif, so photo.XMP does not count for this image and the update
    // moves on to photo.tif.xmp. The answer on whether a sidecar update is needed turns from false
    // to true once that file exists.
    WriteSidecar("photo.XMP", "CR3");
    const std::string other = ReadFile(folder_.File("photo.XMP"));
    EXPECT_FALSE(IsXmpSidecarUpdateNeededForEditableImage(image_));
    EXPECT_EQ(Rate(), MetadataUpdateStatus::Success);
    EXPECT_EQ(ReadFile(folder_.File("photo.XMP")), other);
    EXPECT_EQ(Read("photo.tif.xmp", kXmp, "Rating"), "4");
    EXPECT_TRUE(IsXmpSidecarUpdateNeededForEditableImage(image_));

    // Somebody may still save them.
    for (const char* name : {"photo.XMP", "photo.tif.xmp"})
        WriteFile(folder_.File(name), "<x:xmpmeta damaged");
    // Both possible names are taken by files that cannot be parsed, so the update must fail
    // instead of replacing them with a fresh sidecar.
    EXPECT_EQ(Rate(), MetadataUpdateStatus::Error);
    EXPECT_EQ(ReadFile(folder_.File("photo.tif.xmp")), "<x:xmpmeta damaged");
    EXPECT_TRUE(log_.Contains("failed to save XMP for image: " + image_));
}

TEST_F(SidecarUpdate, HidesWhatARawFileHoldsItself)
{
    // A creator and a Photoshop tag with a caption.
    const std::string caption = VykTest::Resource(1028, VykTest::Dataset(2, 120, "a harbour"));
    // Two entries end the table at 8 + 2 + 24 + 4 = 38. The creator takes 6 bytes there, which
    // puts the Photoshop tag at 44.
    WriteFile(image_,
              VykTest::TiffBytes()
                  .Table({{315, 2, 6, 38}, {34377, 1, static_cast<std::uint32_t>(caption.size()), 44}})
                  .Text("Annie\0"s)
                  .Text(caption));
    const auto update = [this](const TagValues& values, const TagIds& tags,
                               std::span<const Location> places) {
        return UpdateXmpSidecar(values, tags, places, {}, {}, image_, FileFormat::Cr2,
                                DcSubjectType::LastLevels);
    };
    const auto read = [this](TagId tag) { return Metadata::LoadMetadata(image_, nullptr)->GetTagItem(tag); };
    const std::string file = ReadFile(image_);
    ASSERT_TRUE(read(TagId::ContactCreator) && read(TagId::ContentDescription));

    // A removal limited to these two places leaves the image's own creator in view; it takes the
    // removal everywhere, further down, to hide it.
    const Location xmp[] = {Location::XMP, Location::XMPIPTC};
    EXPECT_EQ(update({}, {TagId::ContactCreator}, xmp), MetadataUpdateStatus::Success);
    EXPECT_TRUE(read(TagId::ContactCreator));

    EXPECT_EQ(update({{TagId::Rating, 4}}, {TagId::ContactCreator, TagId::ContentDescription}, kEverywhere),
              MetadataUpdateStatus::Success);
    EXPECT_FALSE(read(TagId::ContactCreator) || read(TagId::ContentDescription));
    EXPECT_EQ(read(TagId::Rating), TagValue(4));

    // The old texts stay hidden, and reach no new file.
    EXPECT_EQ(update({{TagId::ContentDescription, "a boat"}}, {}, kEverywhere),
              MetadataUpdateStatus::Success);
    EXPECT_EQ(read(TagId::ContentDescription), TagValue("a boat"));
    const auto metadata = Metadata::LoadMetadata(image_, nullptr);
    const VYKExif& exif = *metadata->GetExifRepresentation()->GetInternalExif();
    // The bytes of both tags are still in the file, as the next check shows, so they must be
    // dropped from the Exif data while it is loaded.
    EXPECT_FALSE(exif.HasTag({0, 315}) || exif.HasTag({0, 34377}));
    EXPECT_EQ(ReadFile(image_), file);
}

TEST_F(SidecarUpdate, HidesOldListsAndPercentagesOfARawFile)
{
    const std::string keyword = VykTest::Dataset(2, 25, "harbour") + '\0';
    // Four entries end the table at 8 + 2 + 48 + 4 = 62, and 6 bytes of creator put the keyword at
    // 68. The numbers 5 and 99 are short enough to stand in their entries.
    WriteFile(image_, VykTest::TiffBytes()
                          .Table({{315, 2, 6, 62},
                                  {18246, 3, 1, 5},
                                  {18249, 3, 1, 99},
                                  {33723, 7, static_cast<std::uint32_t>(keyword.size()), 68}})
                          .Text("Annie\0"s)
                          .Text(keyword));
    const auto update = [this](const TagValues& values, std::span<const Location> places) {
        return UpdateXmpSidecar(values, {}, places, {}, {}, image_, FileFormat::Cr2,
                                DcSubjectType::LastLevels);
    };
    const auto read = [this](TagId tag) { return Metadata::LoadMetadata(image_, nullptr)->GetTagItem(tag); };
    // Without this, the later checks for hidden tags would also pass on an image that never showed
    // them.
    ASSERT_TRUE(read(TagId::ContactCreator) && read(TagId::Keywords) && read(TagId::RatingPercent));

    const Location exif[] = {Location::Exif};
    EXPECT_EQ(update({{TagId::Rating, 1}}, exif), MetadataUpdateStatus::Skipped);
    // These places take the title but not the rating. The call succeeds, yet the old percentage
    // must stay, because it may be hidden only when a new rating reaches the sidecar.
    const Location withoutRating[] = {Location::Exif, Location::XMPIPTC};
    EXPECT_EQ(update({{TagId::Rating, 1}, {TagId::StatusTitle, "Pier"}}, withoutRating),
              MetadataUpdateStatus::Success);
    EXPECT_EQ(read(TagId::RatingPercent), TagValue(99));
    EXPECT_EQ(update({{TagId::Rating, 1}}, kEverywhere), MetadataUpdateStatus::Success);
    EXPECT_EQ(read(TagId::RatingPercent), std::nullopt);
    EXPECT_TRUE(read(TagId::ContactCreator) && read(TagId::Keywords));

    // An empty list as the new value works like a removal: it has to hide the image's own list, or
    // the old creator and keywords would show again.
    EXPECT_EQ(update({{TagId::ContactCreator, std::vector<std::string>()},
                      {TagId::Keywords, Vyk::HierarchicalKeywords()}},
                     kEverywhere),
              MetadataUpdateStatus::Success);
    EXPECT_FALSE(read(TagId::ContactCreator) || read(TagId::Keywords));
    EXPECT_EQ(read(TagId::Rating), TagValue(1));
}

TEST_F(SidecarUpdate, KeepsAMidnightOfTheDayThatARawFileTells)
{
    WriteFile(image_, VykTest::TiffBytes()
                          .Table({{34665, 4, 1, 26}})
                          .Table({{36867, 2, 20, 44}})
                          .Text("2021:06:15 10:20:30\0"s));
    // The image tells 10:20:30 on June 15. Midnight of that same day must come back as midnight
    // and not be filled up with the image's time; the other two dates differ from it in the day or
    // the hour.
    for (const DateTime& date : {DateTime{2021, 6, 15}, DateTime{2021, 6, 14}, DateTime{2021, 6, 15, 8}})
    {
        EXPECT_EQ(UpdateXmpSidecar({{TagId::ShotDateTime, date}}, {}, kEverywhere, {}, {}, image_,
                                   FileFormat::Cr2, DcSubjectType::LastLevels),
                  MetadataUpdateStatus::Success);
        EXPECT_EQ(Metadata::LoadMetadata(image_, nullptr)->GetTagItem(TagId::ShotDateTime), TagValue(date));
    }
    EXPECT_EQ(Read("photo.xmp", kExif, "DateTimeOriginal"), "2021-06-15T08:00");
}

// Image and sidecar disagree on purpose: the title is "Dusk" in the image and "Night" in the
// sidecar, the caption "a boat" in the image and "Bob's boat" in the sidecar. Writing back the
// values just read must not count as a change, so the texts that lost stay where they are. Only a
// really new caption clears the old one in the sidecar.
TEST_F(SidecarUpdate, AFormWrittenBackKeepsTheTextsOfImageAndSidecar)
{
    constexpr Vyk::URI kAcdSee = "http://ns.acdsee.com/iptc/1.0/";
    // A caption and a title for Windows.
    WriteFile(image_, VykTest::TiffBytes()
                          .Table({{270, 2, 7, 38}, {40091, 1, 10, 46}})
                          .Text("a boat\0\0"s)
                          .Text("D\0u\0s\0k\0\0\0"s));
    constexpr std::string_view kPacket =
        R"(<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
             xmlns:a="http://ns.acdsee.com/iptc/1.0/" a:caption="Bob's boat"/></rdf:RDF>)";
    XmpMeta xmp;
    xmp.LoadFromBuffer(kPacket.data(), kPacket.size(), nullptr);
    xmp.SetProperty(kPhotoshop, "SidecarForExtension", "tif");
    xmp.SetProperty(kPhotoshop, "Title", "Night");
    const auto readForm = [this] {
        return Metadata::LoadMetadata(image_, nullptr)->GetAllWritableTagItems();
    };
    const auto readCaption = [&] { return Read("photo.xmp", kAcdSee, "caption"); };
    // Cr2 has to come first: its update goes to the sidecar, which is saved anew for each round.
    // Apply changes the image itself, after which a further round would no longer read "a boat".
    for (const FileFormat format : {FileFormat::Cr2, FileFormat::Tiff})
    {
        ASSERT_TRUE(xmp.SaveToXMPFile(folder_.File("photo.xmp")));
        TagValues form = readForm();
        ASSERT_EQ(form.at(TagId::StatusTitle), TagValue("Night"));
        ASSERT_EQ(form.at(TagId::ContentDescription), TagValue("a boat"));
        const auto update = [&](const TagValues& values) {
            return format == FileFormat::Tiff
                       ? VYKMetadataUpdate().UpdateTags(values).Apply(image_)
                       : UpdateXmpSidecar(values, {}, kEverywhere, {}, {}, image_, format, {});
        };
        form.emplace(TagId::StatusSource, "");
        EXPECT_EQ(update(form), MetadataUpdateStatus::Success);
        EXPECT_EQ(readCaption(), "Bob's boat");
        // Read gives an empty string when the list has no first item, so this expects that nothing
        // was noted as removed.
        EXPECT_EQ(Read("photo.xmp", Vyk::XmpNamespace::kVyk, "RemovedProperties[1]"), "");
        const auto metadata = Metadata::LoadMetadata(image_, nullptr);
        EXPECT_TRUE(metadata->GetExifRepresentation()->GetInternalExif()->HasTag({0, 40091}));

        form[TagId::ContentDescription] = "a ship";
        EXPECT_EQ(update(form), MetadataUpdateStatus::Success);
        EXPECT_EQ(readCaption(), "");
    }
}

TEST_F(SidecarUpdate, SkipsChangesThatDoNotReachXmp)
{
    const Location places[] = {Location::Exif, Location::BinaryIPTC};
    EXPECT_EQ(Rate(places), MetadataUpdateStatus::Skipped);
    EXPECT_FALSE(std::filesystem::exists(folder_.File("photo.xmp")));
    EXPECT_EQ(IsXmpUpdateNeeded({}, {TagId::Rating}, places, {}, {}), IsUpdateRequired::No);
    EXPECT_EQ(IsXmpUpdateNeeded({}, {TagId::Rating}, kEverywhere, {}, {}), IsUpdateRequired::Yes);
    // A property named directly needs an update even though the list of locations is empty.
    EXPECT_EQ(IsXmpUpdateNeeded({}, {}, {}, {}, {{kXmp, "Label"}}), IsUpdateRequired::Yes);
}

TEST_F(SidecarUpdate, AnImageIsChangedWithItsSidecar)
{
    WriteSidecar("photo.xmp", "tif");
    // This change is none of the sidecar's.
    EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 2).SetLocations({Location::Exif}).Apply(image_),
              MetadataUpdateStatus::Success);
    EXPECT_EQ(Read("photo.xmp", kXmp, "Rating"), "");
    EXPECT_EQ(Metadata::LoadMetadata(image_, nullptr)->GetTagItem(TagId::Rating), TagValue(2));

    EXPECT_EQ(VYKMetadataUpdate().UpdateXmpTag({kXmp, "Nickname"}, "cat").Apply(image_),
              MetadataUpdateStatus::Success);
    EXPECT_EQ(Read("photo.xmp", kXmp, "Nickname"), "cat");
    // With the sidecar gone the value can come only from the image, which proves that Apply wrote
    // it to both.
    std::filesystem::remove(folder_.File("photo.xmp"));
    EXPECT_EQ(Metadata::LoadMetadata(image_, nullptr)->GetXmpTagValue(kXmp, "Nickname"), "cat");
}

TEST(UpdateXmpMeta, ChangesOnlyPropertiesAtTheTopOfANamespace)
{
    const VykTest::LogCapture log;
    XmpMeta xmp;
    EXPECT_TRUE(IsXmpMetaEmpty(xmp));
    // Label is set and removed in the same call and ends up absent, so a removal wins over a new
    // value.
    EXPECT_TRUE(UpdateXmpMeta(xmp, {{{kXmp, "Rating"}, "3"}, {{kXmp, "Label"}, "Red"}}, {{kXmp, "Label"}}));
    EXPECT_FALSE(IsXmpMetaEmpty(xmp));
    EXPECT_FALSE(xmp.DoesPropertyExist(kXmp, "Label"));
    // A prefix, a path step and an array index: each is refused for setting and for removing, and
    // Rating survives the attempts.
    for (const char* name : {"xmp:Rating", "Rating/x", "Rating[1]"})
    {
        EXPECT_FALSE(UpdateXmpMeta(xmp, {{{kXmp, name}, "4"}}, {}));
        EXPECT_FALSE(UpdateXmpMeta(xmp, {}, {{kXmp, name}}));
    }
    EXPECT_TRUE(xmp.DoesPropertyExist(kXmp, "Rating"));
    EXPECT_TRUE(log.Contains("UpdateXmpMeta: tag Rating/x updating is not allowed"));
    EXPECT_TRUE(log.Contains("UpdateXmpMeta: tag Rating/x removing is not allowed"));
}
