/*
 * Feeds damaged, oversized or deliberately slow files to the image, metadata, calibration and
 * script loaders, and checks that each call ends soon, within a memory limit, and with a clear
 * refusal where no result is possible. Plain tests build their input byte by byte in a temporary
 * folder, so they run everywhere. Tests on the HostileFiles fixture read prepared samples and are
 * skipped without them. Loads that may grow go through ExpectBounded, and ExpectImageOrStatus adds
 * the rule that image and status must agree. Refusals are often checked through the captured log,
 * which has to be cleared between cases.
 */
#include <Vyk/Color/Math/Polynomial.h>
#include <Vyk/Color/Math/PolynomialFiles.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Calibration/CafSelection.h>
#include <Vyk/Core/Calibration/CalibrationModule.h>
#include <Vyk/Core/Calibration/CalibrationModuleDatabase.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Correction/Serialization/Streams.h>
#include <Vyk/Diagnostics/Replay/ScenarioManager.h>
#include <Vyk/Foundation/Files/NpyArray.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Exif/ExifXml.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/PixelProcessing/Buffers/VYKConvolutionKernel.h>

#include "Core/Calibration/SQLite.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Jpeg/JpegMarkerUpdate.h"
#include "Metadata/Tiff/TiffBytes.h"
#include "Support/LinearTime.h"
#include "Support/LogCapture.h"
#include "Support/PeakMemory.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <iterator>
#include <set>

#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace Vyk;
namespace fs = std::filesystem;

namespace
{

#ifdef __SANITIZE_ADDRESS__
// Multiplies the limit of 512 MiB in ExpectBounded. Address sanitizer pads allocations and holds
// back freed blocks, so its builds may use 2 GiB.
constexpr int kAllowance = 4;
#else
constexpr int kAllowance = 1;
#endif

/// These files once took gigabytes, and so many minutes that the program would now exceed its time limit.
template <class Load>
void ExpectBounded(const char* name, const Load& load)
{
    // The suffix on the last factor matters: 4 * 512 * 1024 still fits an int, but the full
    // product for the sanitizer is 2^31, one more than a 32-bit int can hold.
    EXPECT_LT(VykTest::MeasurePeakMemory(load), kAllowance * 512 * 1024 * 1024L) << name;
}

// Either an image comes back with NoError, or none comes back with another code; a null image
// without an error fails here, and so does an image with one. InternalError is refused as well,
// since a bad file must get a specific status. The image is released inside the measured call, so
// results do not add up from one load to the next.
template <class Load>
void ExpectImageOrStatus(const char* name, const Load& load)
{
    ExpectBounded(name, [&] {
        ImageStatus status;
        const SharedPtr image(load(&status));
        EXPECT_EQ(static_cast<bool>(image), status.code == ImageStatusCode::NoError) << name << status;
        EXPECT_NE(status.code, ImageStatusCode::InternalError) << name << status;
    });
}

// Shares the samples, an error log, a framework and a scratch folder among the tests that need
// prepared files. GoogleTest makes a new fixture for each test, so neither log lines nor written
// files carry over.
class HostileFiles : public testing::Test
{
protected:
    // An empty path means that the samples are missing. Skipping here keeps the test bodies from
    // running, so they may use cases_ unchecked.
    void SetUp() override
    {
        if (cases_.empty()) GTEST_SKIP() << "The hostile files are not present.";
    }

    // For tests that look only at the image or the log: it passes no status and no canceller. The
    // returned pointer owns the image, and is null when the file is refused.
    static SharedPtr<Image> Load(const fs::path& path)
    {
        return SharedPtr(LoadFullImage(path, {}, nullptr, nullptr));
    }

    const fs::path cases_ = VykTest::Sample("../cases");
    // Members are destroyed in reverse order, so declaring the log before the framework keeps it
    // capturing until the framework has shut down.
    VykTest::LogCapture log_{LogLevel::Error};
    const ScopedFramework framework_;
    const VykTest::TemporaryFolder folder_;
};

}  // namespace

// Opening a named pipe for reading normally blocks until someone opens it for writing. Nobody does
// so here, so a reader that opens the path like a regular file would hang the test instead of
// failing it.
TEST(PipesInPlaceOfFiles, AreNotWaitedFor)
{
    const VykTest::LogCapture log;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("pipe.lua");
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    EXPECT_FALSE(InputFileStream(path).IsUsable());
    EXPECT_FALSE(SQLite(path, SQLite::OpenMode::ReadOnly).Execute({"PRAGMA user_version", {}}));
    EXPECT_FALSE(ScenarioManager().LoadFromFile(path));
    VYKExifLocal exif;
    EXPECT_FALSE(VYKExif_LoadXML(&exif, path.c_str()));
    VYKConvolutionKernel kernel;
    EXPECT_FALSE(VYKConvolutionKernel_Load(&kernel, path.c_str()));
    std::unique_ptr<CPolynome_nd> polynomial;
    EXPECT_FALSE(CPolynome_nd_Load(polynomial, path, false));
    NPYElementType type;
    // This reader reports failure by exception, unlike the others above, which return a false
    // value.
    EXPECT_THROW(ReadNPYArray_throws(path, type), std::runtime_error);
}

TEST(UnusableFiles, AreNamedInTheLog)
{
    using Load = bool (*)(const std::string&);
    // Pairs a name for failure messages with a loader reduced to "did it succeed". The lambdas
    // capture nothing, which is what lets them convert to the plain function pointer type.
    const std::pair<const char*, Load> loads[] = {
        {"LoadCafFile", [](const std::string& path) { return LoadCafFile(path) != nullptr; }},
        {"LoadCalDataStore",
         [](const std::string& path) { return LoadCalDataStore(path.c_str()) != nullptr; }},
        {"CreateModule",
         [](const std::string& path) { return vykCorrection::CreateModule(path) != nullptr; }},
        {"CalibrationModuleDatabase",
         [](const std::string& path) { return CalibrationModuleDatabase().Load(path); }},
        {"VYKImage_Load",
         [](const std::string& path) {
             VYKImageLocal image;
             return VYKImage_Load(image, path, nullptr, nullptr);
         }},
        {"VYKExif_LoadXML",
         [](const std::string& path) {
             VYKExifLocal exif;
             return VYKExif_LoadXML(&exif, path.c_str());
         }},
        {"VYKConvolutionKernel_Load",
         [](const std::string& path) {
             VYKConvolutionKernel kernel;
             return VYKConvolutionKernel_Load(&kernel, path.c_str());
         }},
    };
    VykTest::LogCapture log(LogLevel::Error);
    const ScopedFramework framework;
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("empty.jpg"), "");
    for (const auto& [name, load] : loads)
        for (const std::string& path : {folder.File("missing.jpg"), folder.File("empty.jpg")})
        {
            // Both paths go through every loader, so without this a line left by an earlier loader
            // would satisfy the check for the current one.
            log.Clear();
            EXPECT_FALSE(load(path)) << name;
            EXPECT_TRUE(log.Contains(path)) << name << testing::PrintToString(log.Lines());
        }
}

TEST(JpegFilesOfManySegments, AreReadSoon)
{
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a.jpg");
    VykTest::ExpectLinearTime(150'000, [&](int count) {
        std::string file = "\xFF\xD8";
        // Each segment is four bytes: the marker and a length of 2, which counts only itself, so
        // there is no payload. The explicit size of 4 is needed because the literal contains a
        // zero byte. With 150,000 segments the file is only about 600 KB, so the cost lies in the
        // number of segments.
        for (int i = 0; i < count; ++i)
            file.append("\xFF\xE1\0\2", 4);
        VykTest::WriteFile(path, file);
        ExpectBounded("metadata", [&] { EXPECT_FALSE(Metadata::Metadata::LoadMetadata(path, nullptr)); });
    });
}

TEST(JpegFilesOfManyExifSegments, AreWrittenSoon)
{
    VykTest::ExpectLinearTime(300'000, [](int count) {
        // The first segment has a length of octal 14, that is 12: two length bytes, six for the
        // Exif signature and four of TIFF data. With the two markers before it, that makes 16
        // bytes. The segments added below carry the same signature and one byte each: a length of
        // octal 11 is 2 + 6 + 1 = 9, or 11 bytes with the marker.
        std::string file("\xFF\xD8\xFF\xE1\0\14Exif\0\0II*\0", 16);
        for (int i = 0; i < count; ++i)
            file.append("\xFF\xE1\0\11Exif\0\0x", 11);
        file += "\xFF\xDA";
        VYKStreamBuffer stream(file.data(), file.size());
        ExpectBounded("segments", [&] {
            JpegMarkerUpdate markers;
            EXPECT_TRUE(markers.Read(stream));
            // For n added segments the file has 16 + 11n + 2 bytes and the output must have 16 +
            // 11n, so a lost or doubled segment shows up in the size.
            EXPECT_EQ(markers.Serialize().size() + 2, file.size());
        });
    });
}

// Every entry of the first table points to one shared Exif table, and every entry of that table
// points to one shared maker note. A reader that followed each path would visit the note count *
// count times, 160,000 times for 400 entries, although the file grows only linearly.
TEST(TiffFilesOfManyMakerNotes, AreReadSoon)
{
    const VykTest::LogCapture log;
    const ScopedFramework framework;
    const VykTest::TemporaryFolder folder;
    const std::string path = folder.File("a.tif");
    VykTest::ExpectLinearTime(400, [&](int count) {
        // A table takes 2 bytes for its count, 12 for each entry and 4 for the offset of the next
        // table; the first follows the 8-byte header. For 400 entries tableSize is 4806, so exif
        // is 4814 and note is 9620. These offsets must match the order in which the tables are
        // written below.
        const std::uint32_t tableSize = 6 + 12 * count, exif = 8 + tableSize, note = exif + tableSize;
        constexpr std::uint32_t kNoteSize = 6 + 12 * 3;
        // The note's three entries hold two 4-byte numbers each. Eight bytes do not fit into an
        // entry, so each stores an offset into the 24 bytes of text behind the note: value, value
        // + 8 and value + 16.
        const std::uint32_t value = note + kNoteSize;
        VykTest::WriteFile(path, VykTest::TiffBytes()
                                     .Table(std::vector<TiffField>(count, {34665, 4, 1, exif}))
                                     .Table(std::vector<TiffField>(count, {37500, 7, kNoteSize, note}))
                                     .Table({{1, 4, 2, value}, {2, 4, 2, value + 8}, {3, 4, 2, value + 16}})
                                     .Text(std::string(24, 'x')));
        ExpectBounded("metadata", [&] { Metadata::Metadata::LoadMetadata(path, nullptr); });
    });
}

TEST_F(HostileFiles, LoadOrAreRefusedSoon)
{
    // These files skip only the small and full loads below; metadata, info and preview must still
    // stay within the limit. The names are compared without their folder.
    const std::set<std::string> reallyLarge{"jpeg-arithmetic.jpg", "tiff-narrow.tif",
                                            "same-image-listed-often.vykmultiimages"};
    std::vector<fs::path> paths = VykTest::SamplesIn("../cases/hostile");
    std::ranges::copy(VykTest::SamplesIn("../cases/stalling"), std::back_inserter(paths));
    for (const char* name : {"lost-numbers-sub.tif", "lost-numbers-sub.jpg", "iptc-repeats-in-maker-note.nef",
                             "progressive-499-empty-scans.jpg"})
        paths.push_back(cases_ / "waiting" / name);
    for (const fs::path& path : paths)
    {
        SCOPED_TRACE(path.filename());
        // The result is ignored on purpose: metadata may be found or not, as long as the call
        // stays bounded.
        ExpectBounded("metadata", [&] { Metadata::Metadata::LoadMetadata(path, nullptr); });
        if (path.extension() == ".vykbayer") continue;  // each load would wait for the same time limit
        ExpectImageOrStatus("info", [&](auto status) { return LoadInfoImage(path, {}, status, nullptr); });
        ExpectImageOrStatus("preview", [&](auto status) { return LoadPreviewImage(path, status, nullptr); });
        if (reallyLarge.contains(path.filename())) continue;
        ExpectImageOrStatus("small", [&](auto status) { return LoadSmallImage(path, status, nullptr); });
        ExpectImageOrStatus("full", [&](auto status) { return LoadFullImage(path, {}, status, nullptr); });
    }
}

// The calibration files themselves must load; it is the later evaluation that has to give up. Both
// ways to evaluate them are tried, the focus range of the loaded module and the validation of a
// module created from the same path.
TEST_F(HostileFiles, OfCalibrationsAnswerSoon)
{
    const Exif exif;
    for (const char* name : {"caf-nested-calls.caf", "caf-nested-calls-repeated.caf"})
    {
        const SharedPtr module(LoadCafFile(cases_ / "stalling" / name));
        ASSERT_TRUE(module) << name;
        std::vector<float> range;
        ExpectBounded(name, [&] { EXPECT_FALSE(module->GetFocusRange(exif, range)); });
        const vykCorrection::OwnedModule data(vykCorrection::CreateModule(module->GetPath()));
        ExpectBounded(name, [&] {
            EXPECT_FALSE(vykCorrection::Validate(data.get(), *exif.GetInternalExif(), 60, 40));
        });
    }
    // The database fails on loading, and a query on the index after that must also report failure
    // rather than an empty success.
    for (const char* name : {"module-index-computed-column.db", "module-index-long-texts.db"})
        ExpectBounded(name, [&] {
            CalibrationModuleDatabase index;
            std::vector<std::string> ids;
            EXPECT_FALSE(index.Load(cases_ / "stalling" / name));
            EXPECT_FALSE(index.GetAvailableModules(&ids));
        });
}

// A refusal alone could come from an unrelated check or a missing file, so each case also names a
// part of the message that its own check writes.
TEST_F(HostileFiles, AreRefusedForTheirReasons)
{
    const std::pair<const char*, const char*> cases[] = {
        {"hostile/png-wide-row-1gb.png", "Invalid IHDR data"},
        {"hostile/dng-tiles-wider-than-image.dng", "far larger than its image"},
        {"hostile/tiff-tiles-wider-than-image.tif", "far larger than the image"},
        {"hostile/jpeg-data-ends-at-other-marker.jpg", "The file ends too early."},
        {"odd/palette-16-bit.tif", "of 16 bits is not supported"},
        {"odd/old-jpeg-strips.tif", "Old-style JPEG data in separate strips"},
        {"stalling/cr3-tile-size-beyond-data.cr3", "Failed to set codestream."},
        {"stalling/raf-cut-short.raf", "lie outside of the file"},
    };
    for (const auto& [name, reason] : cases)
    {
        log_.Clear();
        EXPECT_FALSE(Load(cases_ / name)) << name;
        EXPECT_TRUE(log_.Contains(reason)) << name << testing::PrintToString(log_.Lines());
    }
}

TEST_F(HostileFiles, AreCountedWithAllTheirMemory)
{
    // Rows are counted with their padding to multiples of 32 bytes. One planar pixel takes 1 byte
    // but counts as 32, in three planes; 11 interlaced pixels take 33 bytes and count as 64.
    EXPECT_EQ(GetImageMemorySize(1, 1000, kSampleType8u, kSampleLayoutRGB_Planar), 3 * 32 * 1000);
    EXPECT_EQ(GetImageMemorySize(11, 1000, kSampleType8u, kSampleLayoutRGB_Interlaced), 64 * 1000);

    fs::copy(cases_ / "hostile/dot.png", folder_.Path());
    // Rounding the quotient down and adding one makes count * 4,000,000 exceed the limit. With a
    // limit of 1,000,000,000 the list would have 251 entries, or 1,004,000,000 bytes. The list
    // names one small file again and again, so the total has to be refused before the images are
    // all held in memory.
    const std::string count = std::to_string(LargestAcceptableMemorySize() / (2000 * 2000) + 1);
    VykTest::WriteFile(folder_.File("a.vykmultiimages"),
                       "images={} for i=1," + count + " do images[i]='dot.png' end");
    ExpectBounded("list", [&] { EXPECT_FALSE(Load(folder_.File("a.vykmultiimages"))); });
    EXPECT_TRUE(log_.Contains("too much for the memory"));
}

// The update works on a copy, so the samples stay intact, and a refused update must leave that
// copy the same byte for byte.
TEST_F(HostileFiles, WithTwoValuesForThePixelsAreNotUpdated)
{
    for (const char* name : {"update-keeps-second-of-two-tags.dng", "update-keeps-second-of-two-tags.tif"})
    {
        const std::string old = VykTest::ReadFile(cases_ / "hostile" / name);
        VykTest::WriteFile(folder_.File(name), old);
        EXPECT_EQ(
            Metadata::VYKMetadataUpdate().UpdateTag(Metadata::TagId::Rating, 4).Apply(folder_.File(name)),
            Metadata::MetadataUpdateStatus::Error);
        EXPECT_EQ(VykTest::ReadFile(folder_.File(name)), old);
    }
}

TEST_F(HostileFiles, GiveNoSenselessDensity)
{
    const fs::path path = cases_ / "hostile/resolution-not-a-number.tif";
    const std::string saved = folder_.File("saved.jpg");
    ASSERT_TRUE(Load(path)->SaveAsJPEG(saved, *Metadata::Metadata::LoadMetadata(path, nullptr), {}, nullptr,
                                       nullptr));
    const std::string file = VykTest::ReadFile(saved);
    // Behind "JFIF" come a zero byte, two bytes of version and one for the unit, so the horizontal
    // density starts 4 + 1 + 2 + 1 = 8 bytes after the start of the name. It is stored with the
    // high byte first; the expected value is 1. The length of 2 keeps the leading zero in the
    // string.
    EXPECT_EQ(file.substr(file.find("JFIF") + 8, 2), std::string("\0\1", 2));
}
