/*
 * Loads sample files and compares what the loaders store with the values that each folder's
 * expected.json states. LoadSample picks the format by the file's extension and fills a store;
 * ExpectMetadata then compares the fields, the size, the position and the rating with one JSON
 * object. The first test runs this over whole folders, the second calls a loader directly, and the
 * third looks up single values that sit in unusual places of a file. Each test begins with the
 * skip macro, because they read from the samples folder.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Iptc/IptcValues.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Model/Gps.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Metadata/Xmp/XmpHelpers.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <array>
#include <cmath>
#include <span>

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace
{

using nlohmann::json;

/// What the samples' expected metadata is called there, and where the loaders put it.
struct Field
{
    const char* name;
    const char* key;
};

// Several names may lead to one key: a CRW file states its make as CanonRaw:Make and other files
// as IFD0:Make, but both are looked up at 0:271. A name that the expected data lacks is passed
// over, so a new entry here affects just the files that state it.
constexpr Field kFields[] = {
    {"IFD0:Make", "0:271"},
    {"IFD0:Model", "0:272"},
    {"IFD0:ModifyDate", "0:306"},
    {"IFD0:Orientation", "0:274"},
    {"ExifIFD:DateTimeOriginal", "E:36867"},
    {"ExifIFD:CreateDate", "E:36868"},
    {"ExifIFD:ExposureTime", "E:33434"},
    {"ExifIFD:FNumber", "E:33437"},
    {"ExifIFD:ISO", "E:34855"},
    {"ExifIFD:ExposureCompensation", "E:37380"},
    {"ExifIFD:FocalLength", "E:37386"},
    {"ExifIFD:FocalLengthIn35mmFormat", "E:41989"},
    {"ExifIFD:LensModel", "E:42036"},
    {"CanonRaw:Make", "0:271"},
    {"CanonRaw:Model", "0:272"},
    {"CanonRaw:DateTimeOriginal", "E:36867"},
};

constexpr const char* kFolders[] = {"jpeg", "extended-xmp", "iptc", "text", "tiff", "png"};

/// What may state the size of the main image, the surest first.
constexpr const char* kSizes[] = {"File:Image", "PNG:Image", "IFD0:Image"};

/// The folders of raw files. Only some say how large their mosaic is.
constexpr struct
{
    const char* name;
    // Places without a name are null pointers, so "3fr" holds one name and one null, and "raf" and
    // "rw2" hold two nulls. GetExtent has to skip them.
    std::array<const char*, 2> sizes;
} kRawFolders[] = {
    {"3fr", {"SubIFD:Image"}},
    {"arw", {"SubIFD:Image", "ExifIFD:ExifImage"}},
    {"cr2", {"Canon:Sensor"}},
    {"cr3", {"Canon:Sensor"}},
    {"crw", {"Canon:Sensor"}},
    {"dng", {"IFD0:Image"}},
    {"mrw", {"IFD0:Image"}},
    {"nef", {"SubIFD:Image"}},
    {"pef", {"IFD0:Image"}},
    {"raf", {}},
    {"rw2", {}},
};

// Gives the first size that the expected data states, in the order of the names: with kSizes and
// "Width" it tries File:ImageWidth, then PNG:ImageWidth, then IFD0:ImageWidth. Without a match the
// result is empty, which the caller takes as "nothing to compare".
std::optional<int> GetExtent(const json& expected, std::span<const char* const> names, const char* direction)
{
    for (const char* name : names)
        if (name && expected.contains(name + std::string(direction)))
            return expected[name + std::string(direction)];
    return std::nullopt;
}

bool IsEqual(const json& expected, Vyk::Value actual)
{
    // Of an array, just the first element is compared.
    if (actual.Type() == Vyk::ValueType::ValueArray) actual = actual.AsValueArray()[0];
    // The tolerance is relative, so an expected 0 demands exactly 0, and an expected 200 allows a
    // difference of 0.0002. A stored number never equals an expected string.
    if (actual.Type() != Vyk::ValueType::String)
        return expected.is_number() && std::abs(actual.AsDouble() - expected.get<double>()) <=
                                           1e-6 * std::abs(expected.get<double>());
    // Blanks at the ends don't count, as cameras pad their texts. A JSON number is compared by its
    // printed form, so a stored text "100" equals an expected 100.
    const std::string text = Vyk::Trim(actual.AsCStr(), " ");
    return text == (expected.is_string() ? Vyk::Trim(expected.get<std::string>(), " ") : expected.dump());
}

// Combines the three parts into one signed number; south and west become negative, so 30 degrees S
// gives -30, as the expected composite values have it.
double InDegrees(const Vyk::Metadata::GPSDegreeItem& item)
{
    const double degrees = item.degrees + item.minutes / 60 + item.seconds / 3600;
    return item.reference == 'S' || item.reference == 'W' ? -degrees : degrees;
}

void ExpectPosition(const json& expected, const VYKExif& exif)
{
    // Files without an expected latitude aren't checked at all. One that states a latitude must
    // state a longitude too, because operator[] on a const json object requires the key to exist.
    if (!expected.contains("Composite:GPSLatitude")) return;
    const auto position = Vyk::Metadata::LoadGPSDegreesFromExif(exif);
    // Stops this function before an empty position is dereferenced; the caller carries on with its
    // other checks.
    ASSERT_TRUE(position);
    EXPECT_NEAR(InDegrees(position->latitude), expected["Composite:GPSLatitude"], 1e-9);
    EXPECT_NEAR(InDegrees(position->longitude), expected["Composite:GPSLongitude"], 1e-9);
}

// Returns false both for an extension without a known format and for a file that the loader
// refuses, which lets the caller expect either as "not supported". The path must have an
// extension: substr(1) drops its dot and would throw on an empty text.
bool LoadSample(const std::filesystem::path& path, VYKExif& exif)
{
    VYKStreamFile stream(path.wstring(), VYKStreamFile::kRead);
    const auto format = VYKImageFormatsToVYKExifFormats(
        VYKImage_GetFileFormatFromExtensionOnly(path.extension().wstring().substr(1)));
    return format && VYKExif_PartialLoad(&exif, &stream, *format, LoadMakernote::Yes, nullptr);
}

void ExpectMetadata(const json& expected, const Vyk::Exif& exif, std::span<const char* const> sizes)
{
    for (const auto& [name, key] : kFields)
        EXPECT_TRUE(!expected.contains(name) || IsEqual(expected[name], exif.GetValue(key)))
            << name << " is " << exif.GetValue(key);

    const int width = exif.GetValue("D:63").AsInt();
    const int height = exif.GetValue("D:64").AsInt();
    // Without an expected size the value is compared with itself and passes, so that for "raf" and
    // "rw2" the check of the product below is what remains.
    EXPECT_EQ(width, GetExtent(expected, sizes, "Width").value_or(width));
    EXPECT_EQ(height, GetExtent(expected, sizes, "Height").value_or(height));
    EXPECT_GT(width * height, 0);
    ExpectPosition(expected, *exif.GetInternalExif());
    const auto xmp = Vyk::XmpMeta::CreateFromExifOrEmpty(*exif.GetInternalExif());
    // A file whose expected data has no rating must yield 0.
    EXPECT_EQ(Vyk::XmpHelpers::GetRating(*xmp), expected.value("XMP-xmp:Rating", 0));
}

TEST(SampleMetadata, IsWhatOtherReadersFind)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // Each expected.json is an array with one object per file, whose SourceFile is relative to the
    // folder. The objects are taken by non-const reference so that one of them can be corrected
    // before the comparison.
    const auto check = [](const char* folder, std::span<const char* const> sizes) {
        const std::filesystem::path path = VykTest::SamplesFolder() / folder;
        for (json& expected : json::parse(VykTest::ReadFile(path / "expected.json")))
        {
            const std::string file = expected["SourceFile"];
            // Its directory tells 8 rows fewer than are coded.
            if (file.ends_with("a200-head.ARW")) expected["SubIFD:ImageHeight"] = 2608;
            SCOPED_TRACE(file);
            Vyk::Exif exif;
            // BTF files and THM files must be refused. The result of LoadSample is compared with
            // this flag, so a loader that starts to accept them fails the test as well.
            const bool isSupported = expected["File:FileType"] != "BTF" && !file.ends_with(".THM");
            EXPECT_EQ(LoadSample(path / file, *exif.GetInternalExif()), isSupported);
            if (isSupported) ExpectMetadata(expected, exif, sizes);
        }
    };
    for (const char* folder : kFolders)
        check(folder, kSizes);
    for (const auto& [folder, sizes] : kRawFolders)
        check(folder, sizes);
}

std::string GetXmp(const VYKExif& exif, const Vyk::URI& ns, const std::string& path)
{
    Vyk::Value value;
    Vyk::XmpMeta::CreateFromExifOrEmpty(exif)->GetProperty(ns, path, Vyk::ValueType::String, value);
    return value.AsCStr();
}

TEST(SampleMetadata, FillsAStoreThatHadNoProperties)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    VYKStreamFile stream(VykTest::Sample("png/basn2c08.png").wstring(), VYKStreamFile::kRead);
    VYKExif exif;
    // Takes the loader by its format instead of going through VYKExif_PartialLoad, and hands it a
    // store that nothing has touched.
    EXPECT_TRUE(GetVYKExifLoaderInstance(VYK_EXIF_FORMAT_PNG)
                    ->LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr));
    EXPECT_EQ(exif.GetTagValue({9, 63}), Vyk::Value(32u));
}

TEST(SampleMetadata, ComesFromAllPartsOfAFile)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const VykTest::LogCapture log;
    // Returns the store by value, so each expectation below can read from a temporary that lives
    // until the end of its statement. A failed load is reported with the file's name, and the test
    // goes on.
    const auto load = [](const char* file) {
        Vyk::Exif exif;
        EXPECT_TRUE(LoadSample(VykTest::Sample(file), *exif.GetInternalExif())) << file;
        return exif;
    };
    // The shared pointer takes the profile copy. A file without a profile gives an empty text, so
    // the comparison fails instead of a null pointer being used.
    const auto profileOf = [&](const char* file) {
        const Vyk::SharedPtr<const Vyk::ColorSpace> colorSpace(load(file).GetICCProfileCopy());
        return colorSpace ? colorSpace->GetDescription() : std::string();
    };
    EXPECT_EQ(profileOf("jpeg/apple/iphone-13-pro.JPG"), "Display P3");
    EXPECT_EQ(profileOf("tiff/icc-profile.tif"), "sRGB IEC61966-2.1");

    // The portions of the extended packet stand in the wrong order.
    EXPECT_EQ(GetXmp(*load("extended-xmp/extended-xmp.jpg").GetInternalExif(), "http://ns.adobe.com/pdf/1.3/",
                     "Title"),
              "PDF Title");
    // The packet stands behind the pixels.
    EXPECT_EQ(GetXmp(*load("png/text-xmp.png").GetInternalExif(), Vyk::XmpNamespace::kDc, "creator[1]"),
              "Phil Harvey");

    // What raw files keep beside the metadata of all cameras.
    EXPECT_EQ(load("mrw/konica-minolta-dimage-a2-header.mrw").GetValue("11:0:1"),
              Vyk::Value(Vyk::ValueArray().Append(3272u).Append(2456u)));
    // 800 / 256 is 3.125, which a double holds exactly, so comparing for equality is fine here.
    EXPECT_EQ(load("arw/sony-dslr-a200-head.ARW").GetValue("11:1:3").AsDouble(), 800.0 / 256);
    EXPECT_EQ(load("raf/fujifilm-finepix-s5pro-header.raf").GetValue("13:256").AsByteArray().Count(), 4);
    EXPECT_EQ(load("crw/canon-eos-d30.CRW").GetValue("M:224").AsValueArray()[1], Vyk::Value(2224u));
    EXPECT_EQ(load("cr3/canon-eos-m50-header.cr3").GetValue("M:16385").AsValueArray().Count(), 1820);
    EXPECT_TRUE(load("rw2/panasonic-dmc-lx3-header.rw2").GetValue("E:37500").IsValid());

    // Loaded once and asked three times, so the byline, the 8096 bytes of resource 1036 and the
    // number at 12:2 must come out of the same load.
    const Vyk::Exif severalBlocks = load("iptc/iptc-several-app13.jpg");
    EXPECT_TRUE(GetIptcTagValue(*severalBlocks.GetInternalExif(), IPTCTag::Byline).IsValid());
    EXPECT_EQ(severalBlocks.GetValue("0:34377:1036").AsByteArray().Count(), 8096);
    EXPECT_EQ(severalBlocks.GetValue("12:2"), Vyk::Value(72u));
}

}  // namespace
