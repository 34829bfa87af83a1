/*
 * Loads sample images from real cameras and compares what the framework reads from them with known
 * values. The fixture skips every test when the samples are absent; otherwise it keeps a framework
 * running and captures the log. Tests load a file, then read single values by keys such as D:20,
 * or build a CameraBodyInfo to get colour information and the crop. Expected values stand in
 * tables in each test, so a new camera usually needs just one more row.
 */
#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/MakerNotes/PanasonicRawTags.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"

#include <map>

#include <gtest/gtest.h>

namespace
{

// Both are relative to the samples folder and lead out of it to a folder beside it.
constexpr const char* kBodies = "../cases/bodies/";
constexpr const char* kOddFiles = "../cases/odd/";

class RealCameraFiles : public testing::Test
{
protected:
    // Skipping here keeps the test body from running. The first check comes before any sample is
    // looked up, and the second covers a samples folder that lacks these two sets.
    void SetUp() override
    {
        VYK_SKIP_WITHOUT_SAMPLES();
        if (VykTest::Sample(kBodies).empty() || VykTest::Sample(kOddFiles).empty())
            GTEST_SKIP() << "The files of the camera bodies are not present.";
    }

    // A failed load is reported but doesn't stop the test, because gtest's ASSERT macros can't be
    // used in a function that returns a value. The caller gets the object either way.
    static std::shared_ptr<Vyk::Exif> Load(const std::filesystem::path& file)
    {
        auto exif = std::make_shared<Vyk::Exif>();
        EXPECT_TRUE(
            exif->Load((VykTest::SamplesFolder() / file).string(), Vyk::Dictionary(), nullptr, nullptr))
            << file;
        return exif;
    }

    // Declared before the framework, so it is built first and destroyed last, and is there while
    // the framework starts and shuts down.
    VykTest::LogCapture log_;
    Vyk::ScopedFramework framework_{1, ""};
};

// Returns a path that callers may extend with +=, which appends text without a separator:
// Body("nikon/Nikon") += "D40X.jpg" ends in nikon/NikonD40X.jpg.
std::filesystem::path Body(const char* file) { return std::filesystem::path(kBodies) / file; }

// The result is empty for a key the file doesn't have. The tests depend on this to tell an absent
// value from zeros.
std::vector<double> GetNumbers(const Vyk::Exif& exif, const char* key)
{
    const Vyk::Value value = exif.GetValue(key);
    std::vector<double> numbers;
    for (const Vyk::Value& number : value.AsValueArray())
        numbers.push_back(number.AsDouble());
    return numbers;
}

}  // namespace

// Each sample whose body is recognised must yield colour information as shot. The files listed as
// incomplete may fail, but only with the exact message given.
TEST_F(RealCameraFiles, ReachTheirBodies)
{
    // What these files lack was cut off or never written.
    const std::map<std::string, std::string> incomplete = {
        {"canon-eos-r6-pruned.CR3", "We must have asShotColorInfo for RAW images"},
    };
    int count = 0;
    for (const char* folder :
         {"arw", "cr2", "cr3", "crw", "dng", "jpeg", "mrw", "nef", "pef", "raf", "rw2", kBodies})
        for (const auto& file : VykTest::SamplesIn(folder, {".arw", ".cr2", ".cr3", ".crw", ".dng", ".jpg",
                                                            ".mrw", ".nef", ".pef", ".raf", ".rw2"}))
        {
            const auto exif = Load(file);
            // Files of bodies the provider doesn't know are passed over and not counted.
            if (!framework_.GetCameraBodyProvider().GetCameraBody(*exif->GetInternalExif())) continue;
            ++count;
            try
            {
                EXPECT_TRUE(CameraBodyInfo::Create(exif)->asShotColorInfo) << file;
            }
            catch (const std::runtime_error& error)
            {
                const auto known = incomplete.find(file.filename().string());
                // For a file not listed the expected message is empty, so any exception fails the
                // test and its text shows up in the output.
                EXPECT_EQ(error.what(), known == incomplete.end() ? "" : known->second) << file;
            }
        }
    // Without this the test would pass when folders are empty or bodies are no longer recognised,
    // since the loop would then check nothing.
    EXPECT_GT(count, 120);
}

TEST_F(RealCameraFiles, TellWhatExifToolReads)
{
    const struct
    {
        std::filesystem::path file;
        int mode;
        // Written as the camera's multipliers, whereas D:20 holds their inverse. For the first
        // case red is 1024 / 1380, about 0.742, and blue 1024 / 3200 = 0.32, both relative to
        // green.
        double red, green, blue;    // gains; 0 where the file has none
        std::vector<double> black;  // red, green, blue, green
        int iso;
    } cases[] = {
        {"arw/sony-dslr-a200-head.ARW", 0, 1380, 1024, 3200, {4, 4, 4, 4}, 800},
        {"arw/sony-zv-e10-head.arw", 0, 2760, 1024, 1960, {512, 512, 512, 512}, 100},
        {"jpeg/sony/ilce-7r.jpg", 1, 585, 256, 540, {}, 400},
        {"jpeg/sony/slt-a57.JPG", 0, 667, 256, 377, {}, 100},
        {Body("sony/SonyDSC-RX1R.jpg"), 5, 363, 255, 738, {}, 50},
        {Body("sony/SonyDSC-QX100.jpg"), 1, 705, 256, 509, {}, 160},
        {Body("sony/SonySLT-A77V.jpg"), 0, 649, 256, 367, {}, 100},
        {Body("sony/SonyDSLR-A900.jpg"), 8, 0, 0, 0, {}, 200},
        {"nef/nikon-d1.NEF", 0, 506, 256, 330, {}, 200},
        {"jpeg/nikon/d70.jpg", 0, 597, 256, 361, {}, 200},
        {"jpeg/nikon/d4s.jpg", 8, 579, 256, 303, {}, 100},
        {Body("nikon/NikonD100.jpg"), 0, 550, 256, 458, {}, 400},
        {Body("nikon/NikonD2H.jpg"), 0, 665, 256, 352, {}, 1000},
        {Body("nikon/NikonD300.jpg"), 0, 271, 256, 509, {}, 6400},
        {Body("nikon/NikonD300S.jpg"), 11, 382, 256, 349, {}, 2000},
        {"jpeg/olympus/e-p3.jpg", 0, 466, 256, 492, {67, 67, 67, 67}, 1600},
        {"rw2/panasonic-dmc-lx3-header.rw2", 0, 570, 263, 438, {15, 15, 15, 15}, 80},
        {"pef/pentax-k-3-ii-head.pef", 0, 19200, 8192, 11584, {1, 1, 1, 1}, 100},
        {Body("pentax/PentaxK-r.jpg"), 0, 15584, 8192, 12000, {7, 104, 6, 106}, 25600},
        {Body("pentax/PentaxMX-1.jpg"), 0, 445, 256, 542, {}, 100},
        {Body("samsung/SamsungGX20.jpg"), 0, 10816, 8192, 13824, {0, 0, 0, 0}, 800},
        {Body("samsung/SamsungNX11.jpg"), 0, 0, 0, 0, {}, 200},
        {"jpeg/leica/m9.jpg", 0, 2.16943, 1, 1.30487, {}, 160},
        {"jpeg/leica/x1.jpg", 1, 1.929688, 1, 1.382813, {}, 100},
        {"jpeg/leica/v-lux-40-gps.jpg", 1, 1766, 1060, 1840, {}, 100},
        {"jpeg/minolta/dynax-7d.jpg", 0, 0, 0, 0, {}, 100},  // once it is told to mend the offsets
    };
    for (const auto& test : cases)
    {
        SCOPED_TRACE(test.file);
        const auto exif = Load(test.file);
        // The whole value is compared, hence the cast to unsigned int.
        EXPECT_EQ(exif->GetValue("D:19"), Vyk::Value(static_cast<unsigned int>(test.mode)));
        EXPECT_EQ(exif->GetValue("D:53").AsInt(), test.iso);
        EXPECT_EQ(GetNumbers(*exif, "D:47"), test.black);
        const std::vector<double> scales = GetNumbers(*exif, "D:20");
        // Three scales, or none at all where the table has zeros for gains. This has to be settled
        // before the scales are indexed.
        ASSERT_EQ(scales.size(), test.green > 0 ? 3U : 0U);
        if (scales.empty()) continue;
        // Dividing by the green scale removes any common factor, so only the proportions between
        // the channels count.
        EXPECT_NEAR(scales[0] / scales[1], test.green / test.red, 1e-5);
        EXPECT_NEAR(scales[2] / scales[1], test.green / test.blue, 1e-5);
    }
}

// These cameras store the white balance twice, once in plain form in M:12 and once enciphered.
// Removing the plain copy forces the reader to use the other, and both must agree exactly.
TEST_F(RealCameraFiles, OfNikonHoldTheSameWhiteBalanceEnciphered)
{
    for (const char* model :
         {"D2Xs", "D40X", "D300", "D300S", "D3S", "D5000", "D7000", "D4", "D600", "D800", "D3200"})
    {
        const auto exif = Load(Body("nikon/Nikon") += std::string(model) + ".jpg");
        // Read before M:12 is removed, as the reference for the second reading.
        const std::vector<double> plain = GetNumbers(*exif, "D:20");
        ASSERT_EQ(plain.size(), 3U) << model;
        exif->RemoveValue("M:12");
        // An empty target ensures that D:20 comes from this pass over the maker note. The loaded
        // image still holds the D:20 from its first reading and would prove nothing.
        Vyk::Exif tags;
        const VYKExif& source = *exif->GetInternalExif();
        VYKMakerNote_SetTags(source, GetBodyType(&source), *tags.GetInternalExif(), std::nullopt);
        EXPECT_EQ(GetNumbers(tags, "D:20"), plain) << model;
    }
}

// Each crop is the left and top offset followed by width and height. The offsets skip the border
// of the sensor that isn't part of the photograph.
TEST_F(RealCameraFiles, AreCroppedToThePhotograph)
{
    const std::pair<const char*, Vyk::Rect> cases[] = {
        {"cr3/canon-eos-m50-header.cr3", {276, 48, 6000, 4000}},
        {"cr2/canon-eos-5d-head.CR2", {100, 39, 4368, 2912}},
        {"crw/canon-digital-rebel-header.crw", {72, 16, 3072, 2048}},
        {"arw/sony-dslr-a200-head.ARW", {4, 4, 3872, 2592}},
        {"dng/canon-kiss-x4-magic-lantern.dng", {152, 26, 1734, 1156}},
    };
    for (const auto& [file, crop] : cases)
        EXPECT_EQ(CameraBodyInfo::Create(Load(file))->jpegCrop, crop) << file;
}

TEST_F(RealCameraFiles, TellTheirDistance)
{
    EXPECT_NEAR(Load("jpeg/nikon/d4s.jpg")->GetValue("D:23").AsDouble(), 3.981, 1e-3);
    EXPECT_NEAR(Load("jpeg/nikon/d70.jpg")->GetValue("D:23").AsDouble(), 0.631, 1e-3);
    EXPECT_NEAR(Load("jpeg/leica/x1.jpg")->GetValue("D:23").AsDouble(), 5.5, 1e-3);
    const auto compact = Load(std::string(kOddFiles) + "canon-powershot-g2.jpg");
    EXPECT_NEAR(compact->GetValue("E:37382").AsDouble(), 15.211, 1e-3);
    // The distance of this compact equals its standard Exif subject distance, tag 37382, so D:23
    // and E:37382 have to agree.
    EXPECT_NEAR(compact->GetValue("D:23").AsDouble(), 15.211, 1e-3);
}

// Sony's models keep the focus position in different places, so the cases cover several
// generations to within a millimetre.
TEST_F(RealCameraFiles, OfSonyTellTheirDistanceInEveryLayout)
{
    const std::pair<const char*, double> cases[] = {
        {"DSLR-A200", 2.82}, {"DSLR-A900", 1.19}, {"DSLR-A550", 3.196}, {"NEX-5", 5.067},
        {"SLT-A33", 2.38},   {"SLT-A58", 4.857},  {"ILCE-5000", 1.384},
    };
    const auto load = [](const char* model) {
        return Load(Body("sony/Sony") += std::string(model) + ".jpg");
    };
    for (const auto& [model, metres] : cases)
        EXPECT_NEAR(load(model)->GetValue("D:23").AsDouble(), metres, 1e-3) << model;
    // Two at infinity, and two that record no position.
    for (const char* model : {"DSLR-A380", "NEX-C3", "SLT-A77V", "DSC-RX100"})
        EXPECT_FALSE(load(model)->HasKey("D:23")) << model;
}

// A value of 0 is a setting the camera recorded, and differs from a key that is absent, which the
// check after the loop covers.
TEST_F(RealCameraFiles, TellTheirSettings)
{
    const std::tuple<std::filesystem::path, const char*, Vyk::Value> cases[] = {
        {"arw/sony-dslr-a200-head.ARW", "D:45", 3},
        {"arw/sony-dslr-a200-head.ARW", "D:46", 0},
        {Body("sony/SonyDSLR-A700.jpg"), "D:45", 2},
        {"jpeg/minolta/dynax-7d.jpg", "D:45", 2},
        {Body("minolta/KonicaMinoltaAlphaSweet.jpg"), "D:45", 2},
        {Body("minolta/KonicaMinoltaA2.jpg"), "D:46", 0},
        {Body("samsung/SamsungNX11.jpg"), "D:46", 0},
        {"jpeg/sigma/sd15.jpg", "D:46", 0},
    };
    for (const auto& [file, key, value] : cases)
        EXPECT_EQ(Load(file)->GetValue(key), value) << file << ' ' << key;
    EXPECT_FALSE(Load("jpeg/samsung/nx300.jpg")->HasKey("D:46"));  // its record is empty
}

TEST_F(RealCameraFiles, KeepTheMakerNoteBehindALostDirectory)
{
    const auto exif = Load(std::string(kOddFiles) + "nikon-d5300-preview-outside-note.jpg");
    EXPECT_TRUE(exif->HasKey("D:22") && exif->HasKey("M:29"));
    // Loaded only for what it may log, so the result is dropped. The log is captured for the whole
    // test, and the check below covers both files.
    Load("jpeg/panasonic/dmc-fz5.jpg");  // it names no lens
    EXPECT_FALSE(log_.Contains("failed to"));
}
