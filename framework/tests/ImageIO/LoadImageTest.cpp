/*
 * Tests the loading functions that a host calls with a path: full image, info, preview and small
 * image, and also the joining of tile images and the recognition of formats. Files come from the
 * sample collection or are made in a temporary folder, often by changing a few bytes of a good
 * file. GetPixels and Summarize reduce a loaded image to numbers that can be compared with a
 * separate decoder or with another load. LogCapture is declared before the loads it watches, since
 * several tests judge the log as well as the returned status.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/CStyle/VYKSimpleTileImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Regions/Region.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/LoadedTileImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/MemoryLimit.h"
#include "Support/Samples.h"
#include "Support/StopAfter.h"
#include "Support/TemporaryFolder.h"
#include "Support/TiffFile.h"

#include <array>
#include <cstdlib>
#include <optional>

#include <gtest/gtest.h>
using namespace Vyk;
using VykTest::JpegPixels;

namespace
{

// Takes over the reference that LoadFullImage returns, which is why the first test expects a count
// of 1. After a failed load the pointer is empty.
SharedPtr<Image> LoadFull(const std::string& path, ImageStatus* status = nullptr,
                          Progress* progress = nullptr, const Dictionary& options = {})
{
    return SharedPtr(LoadFullImage(path, options, status, progress));
}

JpegPixels GetPixels(const Image& image)
{
    const int width = static_cast<int>(image.Width());
    const int height = static_cast<int>(image.Height());
    JpegPixels pixels{width, height, 3, std::vector<unsigned char>(std::size_t(width) * height * 3)};
    // The view writes straight into the vector, which must keep its size and place until the copy
    // is done. Rows follow each other without padding, at width * 3 bytes. Gray images come out
    // with three channels too.
    void* const samples = pixels.samples.data();
    PixelData view(PixelData::NoOwnerShipTag(), &samples, 1, kSampleType8u, kSampleLayoutRGB_Interlaced,
                   width, height, width * 3);
    EXPECT_TRUE(CopySubImageToPixelData(&image, Rect(0, 0, width, height), view));
    return pixels;
}

TEST(LoadImage, GivesPixelsMetadataAndProfile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const std::string path = VykTest::Sample("jpeg/orientation/landscape-6.jpg");
    ImageStatus status;
    Progress progress;
    const SharedPtr<Image> image = LoadFull(path, &status, &progress);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->GetRefCount(), 1);
    EXPECT_EQ(status.code, ImageStatusCode::NoError);
    EXPECT_NEAR(progress.ProgressValue(), 1, 1e-9);
    EXPECT_EQ(GetPixels(*image).samples, VykTest::DecodeJpeg(VykTest::ReadFile(path)).samples);
    // The pixels equal those of a plain decoder and the orientation is still 6, so a full load
    // does not turn the image. The info below gives the stored size as well, 1200 by 1800, though
    // the picture is a landscape when upright.
    EXPECT_EQ(image->GetExif()->GetValue(Exif::kMetaDataOrientationKey).AsInt(), 6);
    EXPECT_TRUE(image->GetColorSpace().IsSame(ColorSpace::sRGBColorSpace()));

    const SharedPtr<Image> info(LoadInfoImage(path, {}, &status, nullptr));
    ASSERT_TRUE(info);
    EXPECT_EQ(info->Size(), Size(1200, 1800));
    EXPECT_EQ(info->GetExif()->GetValue(Exif::kMetaDataOrientationKey).AsInt(), 6);
}

TEST(LoadImage, TellsWhyItFails)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(64, 64, 3));
    const std::string text = folder.File("text");
    const std::string cut = folder.File("cut.jpg");
    const std::string raw = folder.File("raw.nef");
    VykTest::WriteFile(text, "This is no image, as everybody can see.");
    const std::string big = folder.File("big.tif");
    // A little-endian TIFF starts with II and a version number. The plus sign is 43, the number of
    // BigTIFF, where a classic file has 42, an asterisk. The zero after it completes the 16-bit
    // number.
    VykTest::WriteFile(big, "II+" + std::string(100, '\0'));
    VykTest::WriteFile(cut, jpeg.substr(0, jpeg.size() / 2));
    // A good JPEG under the name of a raw file. The cases below expect it to fail, and with a
    // message other than that for an unknown format.
    VykTest::WriteFile(raw, jpeg);

    using Code = ImageStatusCode;
    // The four functions take different parameters. These wrappers give them one signature, and
    // since they capture nothing they convert to the function pointer in the table.
    const auto full = [](auto& path, auto* status) { return LoadFullImage(path, {}, status, nullptr); };
    const auto info = [](auto& path, auto* status) { return LoadInfoImage(path, {}, status, nullptr); };
    const auto preview = [](auto& path, auto* status) { return LoadPreviewImage(path, status, nullptr); };
    const auto small = [](auto& path, auto* status) { return LoadSmallImage(path, status, nullptr); };
    const struct
    {
        Image* (*load)(const std::string&, ImageStatus*);
        std::string path;
        Code code;
        const char* message;
    } cases[] = {
        {full, folder.File("missing.jpg"), Code::LoadImageError, "Unknown image format"},
        {full, text, Code::LoadImageError, "Unknown image format"},
        {full, cut, Code::LoadImageError, "Cannot load image data. File is damaged or not supported"},
        {full, raw, Code::LoadImageError, "Cannot load image data. File is damaged or not supported"},
        {info, folder.File("missing.jpg"), Code::LoadInfoError, "Cannot open file for reading"},
        {info, text, Code::LoadInfoError, "Cannot load image data"},
        {preview, text, Code::LoadPreviewError, "Unknown image format"},
        {preview, cut, Code::LoadPreviewError, "Cannot load image preview"},
        {small, text, Code::LoadThumbnailError, "Unknown image format"},
        {small, raw, Code::LoadThumbnailError, "Cannot load thumbnail"},
        {full, big, Code::LoadImageError, "BigTIFF files are not supported"},
        {info, big, Code::LoadInfoError, "BigTIFF files are not supported"},
        {preview, big, Code::LoadPreviewError, "BigTIFF files are not supported"},
    };
    for (const auto& [load, path, code, message] : cases)
    {
        ImageStatus status;
        EXPECT_EQ(load(path, &status), nullptr);
        EXPECT_EQ(status.code, code) << path;
        EXPECT_EQ(status.message, message) << path;
        EXPECT_NE(status.context.find(path), std::string::npos) << status.context;
        // The status is optional, so the same failure has to work without one.
        EXPECT_EQ(load(path, nullptr), nullptr) << path;
    }
}

/// What a host that shows a file and opens it asks for.
void LoadInEveryWay(const std::string& path)
{
    ImageStatus status;
    SharedPtr(LoadInfoImage(path, {}, &status, nullptr));
    SharedPtr(LoadSmallImage(path, &status, nullptr));
    SharedPtr(LoadPreviewImage(path, &status, nullptr));
    LoadFull(path, &status);
    // Reading metadata can succeed or fail on its own. The two results are dropped, as only what
    // the calls write to the log matters to the test below.
    if (const auto metadata = Metadata::Metadata::LoadMetadata(path, nullptr))
    {
        metadata->GetPhysicalSizeInMillimeters();
        metadata->GetEnginePresetSettings();
    }
}

TEST(LoadImage, LogsNoWarningsAboutSoundFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    // Declared before the capture and therefore destroyed after it, so the framework is there for
    // as long as the log is watched.
    const ScopedFramework framework;
    const VykTest::LogCapture log(LogLevel::Warning);
    std::vector<std::filesystem::path> paths = VykTest::SamplesIn("png", {".png"});
    for (const char* name :
         {"crw/canon-eos-d30.CRW", "dng/canon-eos-r5-crop-256x172.dng", "jpeg/gopro/hero6-black.jpg",
          "jpeg/kodak/z740.jpg", "jpeg/leica/x1.jpg", "nef/nikon-d1.NEF", "tiff/multipage.tiff"})
        paths.push_back(VykTest::Sample(name));
    for (const auto& path : paths)
        LoadInEveryWay(path);
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
}

TEST(LoadImage, LogsTheCauseAndTheOutcomeOfADamagedFile)
{
    const VykTest::TemporaryFolder folder;
    const std::string jpeg = VykTest::EncodeJpeg(VykTest::MakeJpegPixels(64, 64, 3));
    const std::string path = folder.File("cut.jpg");
    VykTest::WriteFile(path, jpeg.substr(0, jpeg.size() / 2));
    const VykTest::LogCapture log(LogLevel::Warning);
    ImageStatus status;
    EXPECT_FALSE(LoadFull(path, &status));
    const std::vector<std::string> lines = log.Lines();
    // Stops here on another count, since the lines are read by index. The decoder reports the
    // cause with the path first, then the loader reports the outcome in the words of the full
    // status message. A further line would mean that one failure is reported twice.
    ASSERT_EQ(lines.size(), 2u) << testing::PrintToString(lines);
    EXPECT_EQ(lines[0], "ERROR DecodeJpegImage: The file ends too early. [" + path + ']');
    EXPECT_EQ(lines[1], "ERROR LoadImageError: " + status.fullMessage);
}

TEST(LoadImage, CanBeCancelled)
{
    const VykTest::LogCapture log(LogLevel::Warning);
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a.jpg");
    VykTest::WriteFile(path, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(64, 64, 3)));
    // The different numbers let the cancellation set in at different points of the load. The same
    // progress then goes to LoadSmallImage, which has to give up as well. Cancelling does not
    // count as a failure: the capture at warning level must stay empty.
    for (const int questions : {0, 1, 3})
    {
        VykTest::StopAfter test(questions);
        Progress progress(&test);
        ImageStatus status;
        EXPECT_FALSE(LoadFull(path, &status, &progress));
        EXPECT_EQ(status.code, ImageStatusCode::LoadCancelled);
        EXPECT_EQ(status.message, "Image load cancelled");
        EXPECT_FALSE(LoadSmallImage(path, &status, &progress));
        EXPECT_EQ(status.message, "Thumbnail load cancelled");
    }
    EXPECT_EQ(log.Lines(), std::vector<std::string>());
}

TEST(LoadImage, DoesNotBlameTheFileWhenMemoryRunsOut)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "The sanitizer needs the memory.";
#endif
    VYK_SKIP_WITHOUT_SAMPLES();
    const auto load = [] {
        // 20 << 20 is 20 MiB, which must not suffice for the full image. The limit and the exit
        // concern the child process of the death test alone, so the other tests keep their memory.
        // The exit code carries the verdict to the parent: 0 if the load failed with InternalError
        // and the memory message, otherwise 1.
        VykTest::LimitMemory(20 << 20);
        ImageStatus status;
        std::exit(!LoadFull(VykTest::Sample("jpeg/apple/iphone-13-pro.JPG"), &status) &&
                          status.code == ImageStatusCode::InternalError &&
                          status.message == "Memory allocation error"
                      ? 0
                      : 1);
    };
    // In this style the child starts the test program anew and runs only this test, instead of
    // going on from a fork of a process that may have threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(load(), testing::ExitedWithCode(0), "");
}

TEST(LoadImage, TurnsGrayIntoColor)
{
    const ScopedFramework framework;
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("gray.jpg");
    std::vector<std::string> colorProfiles{""};
    // Without the sample collection the test still runs, with just the file that has no profile.
    if (const std::filesystem::path profile = VykTest::Sample("icc/sGrey-v2-micro.icc"); !profile.empty())
    {
        const std::string display = VykTest::ReadFile(profile);
        std::string printer = display, damaged = display;
        // Bytes 12 to 15 of an ICC header hold the device class, and prtr makes it an output
        // profile. The first kTRC stands in the tag table, so renaming it hides the gray curve
        // from a reader. Both replacements keep the length, as the table refers to its data by
        // offset.
        printer.replace(12, 4, "prtr");
        damaged.replace(damaged.find("kTRC"), 4, "none");
        colorProfiles.insert(colorProfiles.end(), {display, printer, damaged});
    }
    for (const std::string& colorProfile : colorProfiles)
    {
        const std::string file =
            VykTest::EncodeJpeg(VykTest::MakeJpegPixels(8, 8, 1), VykTest::JpegScans::One, colorProfile);
        VykTest::WriteFile(path, file);
        const SharedPtr<Image> image = LoadFull(path);
        ASSERT_TRUE(image);
        EXPECT_EQ(image->GetMetadata()->GetImageType(), Metadata::ImageType::Grayscale);
        EXPECT_TRUE(image->GetColorSpace().IsSame(ColorSpace::sRGBColorSpace()));
        const std::vector<unsigned char> gray = VykTest::DecodeJpeg(file).samples;
        const std::vector<unsigned char> colors = GetPixels(*image).samples;
        // Each gray sample must appear three times: colours 3, 4 and 5 belong to gray sample 1.
        // With a profile the conversion may round by one step, without one the values must be
        // equal.
        for (std::size_t i = 0; i < colors.size(); ++i)
            EXPECT_NEAR(colors[i], gray[i / 3], colorProfile.empty() ? 0 : 1) << i;
    }
}

TEST(LoadImage, ReadsTheSidecarWhenAsked)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a.jpg");
    VykTest::WriteFile(path, VykTest::EncodeJpeg(VykTest::MakeJpegPixels(8, 8, 3)));
    // The sidecar has the name of the image with another extension. The default options ignore it,
    // and only the full loading options bring in its XMP.
    VykTest::WriteFile(folder.File("a.xmp"),
                       R"(<x:xmpmeta xmlns:x="adobe:ns:meta/"><rdf:RDF
 xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""
 xmlns:xmp="http://ns.adobe.com/xap/1.0/" xmp:Rating="4"/></rdf:RDF></x:xmpmeta>)");
    const auto hasXmp = [](const Image& image) { return image.GetExif()->HasKey(Exif::kMetaDataXMPKey); };
    EXPECT_FALSE(hasXmp(*LoadFull(path)));
    EXPECT_TRUE(hasXmp(*LoadFull(path, nullptr, nullptr, ExifLoadingOptionsFull())));
}

TEST(LoadImage, GivesUprightThumbnails)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const ScopedFramework framework;
    const VykTest::LogCapture log;
    const std::string path = VykTest::Sample("jpeg/apple/iphone-13-pro.JPG");
    const SharedPtr upright(LoadSmallImage(path, nullptr, nullptr));
    const SharedPtr stored(LoadSmallImage(path, RotateThumbnail::No, nullptr, nullptr));
    ASSERT_TRUE(upright && stored);
    // Leaving out the RotateThumbnail argument turns the thumbnail, so 160 by 120 becomes 120 by
    // 160. The width in the metadata has to follow the turned pixels.
    EXPECT_EQ(stored->Size(), Size(160, 120));
    EXPECT_EQ(upright->Size(), Size(120, 160));
    EXPECT_EQ(upright->GetExif()->GetValue(Exif::kMetaDataVykImageWidthKey).AsInt(), 120);
    const SharedPtr info(LoadInfoImage(path, {}, nullptr, nullptr));
    for (const Image* const image : {upright.Get(), stored.Get(), info.Get()})
        EXPECT_EQ(image->GetColorSpace().GetDescription(), "Display P3");

    // Cameras set to Adobe RGB, whose thumbnails and previews do not tell it.
    const VykTest::TemporaryFolder folder;
    // Finds the EXIF entry for the colour space (tag 0xA001, type 3, count 1, value 1 for sRGB)
    // and sets its value, 8 bytes in, to 0xFFFF, uncalibrated. Then the interoperability index
    // goes from R98 to R03, which stands for Adobe RGB. Each replacement is as long as what it
    // replaces, so the offsets in the raw file stay valid. The explicit length of 10 is needed
    // because the pattern contains zeros.
    const auto makeAdobe = [&](const char* sample, const char* name) {
        std::string raw = VykTest::ReadFile(VykTest::Sample(sample));
        raw.replace(raw.find(std::string("\x01\xA0\x03\0\x01\0\0\0\x01\0", 10)) + 8, 2, "\xFF\xFF");
        raw.replace(raw.find("R98"), 3, "R03");
        VykTest::WriteFile(folder.File(name), raw);
        return folder.File(name);
    };
    const SharedPtr thumbnail(
        LoadSmallImage(makeAdobe("cr2/canon-eos-5d-head.CR2", "a.cr2"), nullptr, nullptr));
    const SharedPtr preview(
        LoadPreviewImage(makeAdobe("arw/sony-dslr-a200-head.ARW", "a.arw"), nullptr, nullptr));
    // Here a record tells it, which takes the place of another one and points to a 2.
    std::string crw = VykTest::ReadFile(VykTest::Sample("crw/canon-eos-d30.CRW"));
    // Ten bytes replace ten, so nothing behind the record moves. The position holds for this one
    // sample file.
    crw.replace(0x36CAA2, 10, std::string("\xB4\x10\x02\0\0\0\x40\0\0\0", 10));
    VykTest::WriteFile(folder.File("a.crw"), crw);
    const SharedPtr old(LoadSmallImage(folder.File("a.crw"), nullptr, nullptr));
    ASSERT_TRUE(thumbnail && preview && old);
    for (const Image* const image : {thumbnail.Get(), preview.Get(), old.Get()})
        EXPECT_EQ(image->GetColorSpace().GetDescription(), "Adobe RGB (1998)");
}

TEST(LoadImage, MarksTurnedThumbnailsAsUpright)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    std::string file = VykTest::ReadFile(VykTest::Sample("pef/pentax-k-3-ii-head.pef"));
    // The pattern is the little-endian entry of tag 0x0112, the orientation: type 3, count 1,
    // value 1. Its ninth byte is the low byte of the value, which changes from 1 to 6, a quarter
    // turn. Only the first such entry in the file is changed.
    file[file.find(std::string("\x12\x01\3\0\1\0\0\0\1", 9)) + 8] = 6;
    VykTest::WriteFile(folder.File("a.pef"), file);
    const SharedPtr upright(LoadSmallImage(folder.File("a.pef"), nullptr, nullptr));
    const SharedPtr stored(LoadSmallImage(folder.File("a.pef"), RotateThumbnail::No, nullptr, nullptr));
    ASSERT_TRUE(upright && stored);
    EXPECT_EQ(upright->Size(), stored->Size().Rotated());
    // A turned thumbnail that still said 6 would be turned again by whoever shows it.
    EXPECT_EQ(upright->GetExif()->GetValue(Exif::kMetaDataOrientationKey).AsInt(), 1);
    EXPECT_EQ(stored->GetExif()->GetValue(Exif::kMetaDataOrientationKey).AsInt(), 6);
}

/// The average brightness of each ninth of the image.
std::array<double, 9> Summarize(const Image& image)
{
    const JpegPixels pixels = GetPixels(image);
    std::array<double, 9> sums{};
    // The integer divisions give the row and column of the ninth. At 120 by 160, the pixel x = 50,
    // y = 100 has row 300 / 160 = 1 and column 150 / 120 = 1, so it adds to entry 1 * 3 + 1 = 4.
    // The factor 9 / (width * height) turns each sum into an average, exact when both sides divide
    // by 3. Only the first channel counts, which is enough to tell the parts of a picture apart.
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            sums[y * 3 / pixels.height * 3 + x * 3 / pixels.width] +=
                9.0 * pixels.samples[std::size_t(y * pixels.width + x) * 3] / (pixels.width * pixels.height);
    return sums;
}

/// These show the same picture, stored in each of the ways that EXIF knows.
TEST(LoadImage, TurnsAndMirrorsThumbnailsAsExifTells)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // The digits after the dash are the orientations to try, one file for each, such as
    // jpeg/orientation/landscape-6.jpg. Together the two names cover 1 to 8.
    for (const char* names : {"landscape-12468", "portrait-357"})
    {
        const std::string name = names;
        const std::size_t end = name.find('-') + 1;
        std::optional<std::array<double, 9>> expected;
        for (const char number : name.substr(end))
        {
            const std::string path = "jpeg/orientation/" + name.substr(0, end) + number + ".jpg";
            const SharedPtr image(LoadSmallImage(VykTest::Sample(path), nullptr, nullptr));
            ASSERT_TRUE(image);
            const std::array<double, 9> summary = Summarize(*image);
            // The first file of each group is the reference for the others. The portrait group
            // thus compares 5 and 7 with 3, not with an image stored upright.
            if (!expected) expected = summary;
            for (int i = 0; i < 9; ++i)
                EXPECT_NEAR(summary[i], expected->at(i), 4) << path;
        }
    }
}

/// A TIFF file without a thumbnail gives its image.
TEST(LoadImage, ReducesLargeThumbnails)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("large.tif");
    // The longer side is limited to 1000 and the other shrinks in proportion. 600 * 1000 / 1001 is
    // 599.4 and gives 599, and 3000 to 1000 takes 900 to 300. In the last case 2 / 3 of a pixel is
    // left, which must become 1, as an image cannot have a height of 0.
    for (const auto& [stored, reduced] : {std::pair(Size(1001, 600), Size(1000, 599)),
                                          {Size(900, 3000), Size(300, 1000)},
                                          {Size(3000, 2), Size(1000, 1)}})
    {
        VykTest::TiffFile file;
        file.width = stored.GetWidth();
        file.height = stored.GetHeight();
        file.channels = 3;
        file.photometric = PHOTOMETRIC_RGB;
        file.samples = VykTest::MakeJpegPixels(stored.GetWidth(), stored.GetHeight(), 3).samples;
        VykTest::WriteFile(path, VykTest::EncodeTiff(file));
        const SharedPtr small(LoadSmallImage(path, nullptr, nullptr));
        ASSERT_TRUE(small);
        EXPECT_EQ(small->Size(), reduced);
        EXPECT_EQ(small->GetExif()->GetValue(Exif::kMetaDataVykImageWidthKey).AsInt(), reduced.GetWidth());
        // An image one pixel high fills just the first three ninths, so the averages would mean
        // nothing.
        if (reduced.Min() < 3) continue;
        const std::array<double, 9> expected = Summarize(*LoadFull(path)), found = Summarize(*small);
        for (int i = 0; i < 9; ++i)
            EXPECT_NEAR(found[i], expected[i], 1) << stored;
    }
}

TEST(LoadedTileImage, JoinsImagesOfOneSize)
{
    const VykTest::LogCapture log;
    const auto exif = std::make_shared<const Exif>();
    const auto create = [](int width) {
        return std::unique_ptr<VYKTileImage>(VYKSimpleTileImage::CreateTileImage(
            width, 2, kSampleType8u, kSampleLayoutY, 128, VYKTileImage::FillBlack));
    };
    const auto first = create(4);
    const auto second = create(4);
    const auto wide = create(5);
    // Counted after the three images above exist, so that the joined images alone can change the
    // number.
    const int count = VYKTileImage::GetInstancesCount();
    {
        const auto image = CreateTileImageWithMetadata({first.get(), second.get()},
                                                       TileImageCreateType::NotOwned, {exif, exif});
        EXPECT_EQ(image->GetNumAdditionalImages(), 1);
        // With AllocateNew the joined image takes over what it is given, hence the release. The
        // result is dropped at once, and the count after the block shows that the part went with
        // it.
        CreateTileImageWithMetadata({create(1).release()}, TileImageCreateType::AllocateNew, {exif});
    }
    EXPECT_EQ(VYKTileImage::GetInstancesCount(), count);
    // The images passed here still belong to the unique pointers above. A call that throws must
    // therefore leave them alone even with AllocateNew, or they would be deleted twice at the end
    // of the test.
    const auto fails = [&](const std::vector<VYKTileImage*>& images, std::size_t exifCount) {
        EXPECT_THROW(CreateTileImageWithMetadata(images, TileImageCreateType::AllocateNew,
                                                 std::vector(exifCount, exif)),
                     std::runtime_error);
    };
    // In turn: no image, no metadata, one set of metadata for two images, widths of 4 and 5, and a
    // null image.
    fails({}, 1);
    fails({first.get()}, 0);
    fails({first.get(), second.get()}, 1);
    fails({first.get(), wide.get()}, 2);
    fails({first.get(), nullptr}, 2);
}

TEST(GetFileFormat, NamesTheFormatOfAFile)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    // The name has no extension, so the format has to come from the content.
    VykTest::WriteFile(folder.File("image"), VykTest::EncodeJpeg(VykTest::MakeJpegPixels(8, 8, 3)));
    EXPECT_EQ(GetFileFormat(folder.File("image")), FileFormat::Jpeg);
    EXPECT_EQ(GetFileFormat(folder.File("missing")), FileFormat::Unknown);
    EXPECT_EQ(GetFileFormat(""), FileFormat::Unknown);
}

}  // namespace
