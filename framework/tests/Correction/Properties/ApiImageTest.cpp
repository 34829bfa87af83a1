/*
 * Checks the image type of the interface, its properties, and the loaders that fill both from
 * files. The helpers at the top build properties from plain values and turn results into
 * optionals, so a refusal can sit in a table beside a number. The tests go from single properties
 * over copies of images to files: JPEG streams are put together byte by byte to place comments,
 * tables and false sizes, and real photographs are read only where samples are present.
 */
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Metadata/Exif/ExifXml.h>

#include "Support/JpegFile.h"
#include "Support/LogCapture.h"
#include "Support/PeakMemory.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestImage.h"

#include <cfenv>
#include <cmath>

#include <gmock/gmock.h>

using namespace VykTest;

namespace
{

constexpr VYKPropertyID kAnyTag{0, 50000};
constexpr VYKPropertyID kArtist{0, 315};
// The path leads from the main directory through the Exif directory, 34665, to the f-number,
// 33437.
constexpr VYKPropertyID kFNumber{0, 34665, 33437};

// The size is given in bytes and the type is not checked against T, so a table can pair a type
// with too few bytes, such as one 16-bit value as a long.
template <class T>
VYKImageProperty Make(unsigned short type, const std::vector<T>& values, const VYKPropertyID& id = kAnyTag)
{
    return {id, type, static_cast<unsigned int>(values.size() * sizeof(T)), values.data(), false};
}

VYKImageProperty Text(const VYKPropertyID& id, const std::string& text, bool isPrivate = false)
{
    // The size includes the closing zero.
    return {id, kPropertyTypeAscii, static_cast<unsigned int>(text.size() + 1), text.c_str(), isPrivate};
}

// An empty optional means that the property refused to give a number, which 0 could not express.
std::optional<float> NumberOf(const VYKImageProperty& property)
{
    float number = 0;
    return property.GetValueAsNumeric(number) ? std::optional(number) : std::nullopt;
}

VYKImageProperty Get(const VYKImageBase& image, const VYKPropertyID& id)
{
    VYKImageProperty property;
    // The result is ignored: callers compare the property itself, and a missing tag shows up as a
    // mismatch.
    image.GetProperty(id, property);
    return property;
}

// Takes ownership of the loaded image and checks that the returned flag and the pointer agree,
// also when loading fails.
APIImagePtr Load(bool (*load)(VYKImageBase**, const char*), const std::string& path)
{
    VYKImageBase* image = nullptr;
    const bool isLoaded = load(&image, path.c_str());
    EXPECT_EQ(isLoaded, image != nullptr);
    return APIImagePtr(image);
}

std::string JpegWithComments(const std::vector<std::string>& comments)
{
    std::string segments;
    // A comment segment is the marker FF FE, a length in two bytes, high byte first, and the text.
    // The length counts its own two bytes, so "first" gives 7. The high byte is fixed at 0, which
    // limits a comment to 253 characters.
    for (const std::string& comment : comments)
        segments += std::string("\xFF\xFE\0", 3) + static_cast<char>(comment.size() + 2) + comment;
    // Position 2 is just behind the marker that opens the file, where segments may begin.
    return EncodeJpeg(MakeJpegPixels(24, 16, 3), JpegScans::One, "").insert(2, segments);
}

TEST(ImageProperty, GivesItsFirstValueAsANumber)
{
    // An f-number is rounded to one decimal: 17/3 gives 5.7, and -1/4 is a tie that goes to the
    // even digit, -0.2. Other rationals keep their precision. The refused rows have a zero or
    // missing denominator, too few bytes, a type without a number, or no data.
    const std::pair<VYKImageProperty, std::optional<float>> cases[] = {
        {Make<std::uint8_t>(kPropertyTypeByte, {200}), 200},
        {Make<std::int8_t>(kPropertyTypeSByte, {-3}), -3},
        {Make<std::uint16_t>(kPropertyTypeShort, {60000, 1}), 60000},
        {Make<std::int16_t>(kPropertyTypeSShort, {-300}), -300},
        {Make<std::uint32_t>(kPropertyTypeIfd, {0x80000000}), 2147483648.0f},
        {Make<int>(kPropertyTypeSLong, {-70000}), -70000},
        {Make<double>(kPropertyTypeDouble, {1e300}), INFINITY},
        {Make<int>(kPropertyTypeRational, {1, 3}), 1.0f / 3},
        {Make<int>(kPropertyTypeRational, {17, 3}, kFNumber), 5.7f},
        {Make<int>(kPropertyTypeSRational, {-1, 4}, kFNumber), -0.2f},
        {Make<int>(kPropertyTypeRational, {1, 0}), std::nullopt},
        {Make<int>(kPropertyTypeRational, {1}), std::nullopt},
        {Make<std::uint16_t>(kPropertyTypeLong, {1}), std::nullopt},
        {Make<int>(kPropertyTypeUndefined, {1}), std::nullopt},
        {Make<int>(14, {1}), std::nullopt},
        {{kAnyTag, kPropertyTypeLong, 4, nullptr, false}, std::nullopt},
    };
    // The caller's rounding mode must neither change the results nor be changed. Towards zero, for
    // instance, a plain conversion of 1e300 would end at the largest float and not at infinity.
    // The usual mode comes last, so the tests that follow run with it.
    for (const int mode : {FE_UPWARD, FE_TOWARDZERO, FE_TONEAREST})
    {
        std::fesetround(mode);
        for (const auto& test : cases)
            EXPECT_EQ(NumberOf(test.first), test.second) << &test - cases << " in mode " << mode;
        EXPECT_EQ(RoundToDigits(2.5, 0), 2);
        EXPECT_EQ(std::fegetround(), mode);
    }
}

TEST(ImageProperty, OnlyTextsAndBytesGiveAText)
{
    std::string text;
    // The text ends at the first zero, so the x behind it is dropped. The refused call after it
    // leaves the text as it was.
    EXPECT_TRUE(Make<char>(kPropertyTypeUndefined, {'0', '2', ',', 0, 'x'}).GetValueAsString(text));
    EXPECT_FALSE(Make<int>(kPropertyTypeLong, {1}).GetValueAsString(text));
    EXPECT_EQ(text, "02,");
    EXPECT_NE(Text(kArtist, "a"), Text(kArtist, "a", true));
    // A rational takes two numbers, so four integers count as two values.
    EXPECT_EQ(Make<int>(kPropertyTypeRational, {1, 2, 3, 4}).GetCount(), 2u);
}

TEST(ApiImage, CopiesAreIndependent)
{
    Image8u pixels(Vyk::kSampleType8u, Vyk::kSampleLayoutRGB_Planar, 2, 2, {7});
    const APIImagePtr image(CreateAPIImage(pixels));
    // This image has a size but no pixels. CopyImage has nothing to copy and gives null, while
    // Clone still carries over size and tags.
    const APIImagePtr bare(CreateAPIImage(VYKImage(5, 4, Vyk::kSampleType32f, Vyk::kSampleLayoutY)));
    image->SetProperty(Text(kArtist, "one"));
    bare->SetProperty(Text(kArtist, "two"));

    const APIImagePtr copy(CopyAPIImage(image.get())), bareCopy(bare->Clone());
    EXPECT_EQ(bare->CopyImage(), nullptr);
    ASSERT_TRUE(copy && bareCopy);
    EXPECT_FALSE(ShareSameBuffers(*copy->GetVYKImagePointer(), pixels));
    // Channel 2 is the last of the three planes, so the copy reached beyond the first one.
    EXPECT_EQ(*static_cast<std::uint8_t*>(copy->GetVYKImagePointer()->GetChannelBufferAddress(2)), 7);
    EXPECT_EQ(bareCopy->GetWidth(), 5);
    EXPECT_EQ(bareCopy->GetVYKImageType(), kImageTypeUnknown);

    // Both hold one tag, which must not pass for the same tags.
    EXPECT_TRUE(CopyAPIImageProperties(bare.get(), image.get()));
    // The source changes after the copies were made. Each copy must keep the text from its own
    // moment: "one" from before this line, and "two" from before the properties of bare were
    // replaced.
    image->SetProperty(Text(kArtist, "three"));
    EXPECT_EQ(Get(*bare, kArtist), Text(kArtist, "one"));
    EXPECT_EQ(Get(*copy, kArtist), Text(kArtist, "one"));
    EXPECT_EQ(Get(*bareCopy, kArtist), Text(kArtist, "two"));
}

TEST(ApiImage, ListsPrivatePropertiesTooAndRefusesBrokenOnes)
{
    const LogCapture log;
    const APIImagePtr image(CreateAPIImage(VYKImage()));
    const std::vector properties = {Text(kArtist, "a"), Text({9, 1}, "b", true)};
    for (const VYKImageProperty& property : properties)
        EXPECT_TRUE(image->SetProperty(property));
    // A long needs four bytes and gets one, so the property is refused and its tag is named in the
    // log.
    EXPECT_FALSE(image->SetProperty(Make<char>(kPropertyTypeLong, {1})));
    EXPECT_TRUE(log.Contains("ERROR VYKImageBaseImpl::SetProperty: failed to set tag 0:50000."));

    EXPECT_EQ(image->GetPropertyCount(true), 1u);
    // The caller provides the room: GetAllProperties fills an array that must hold as many
    // properties as GetPropertyCount(false) reports, private ones included.
    std::vector<VYKImageProperty> all(image->GetPropertyCount(false));
    EXPECT_TRUE(image->GetAllProperties(all.data()));
    EXPECT_THAT(all, testing::IsSupersetOf(properties));  // their directories are listed too
    EXPECT_FALSE(image->GetAllProperties(nullptr));
}

TEST(ApiImageFiles, LoadersRecordSizeAndLastComment)
{
    const TemporaryFolder folder;
    // The empty comment at the end does not count, so "last" is the one recorded. Tag 9:1 holds it
    // as a private property, and tag 9:0 the size of the file in bytes.
    const std::string file = JpegWithComments({"first", "last", ""});
    WriteFile(folder.File("a.jpg"), file);
    for (const auto load : {LoadAPIImage, LoadAPIImageWithoutPixel})
    {
        const APIImagePtr image = Load(load, folder.File("a.jpg"));
        ASSERT_TRUE(image);
        EXPECT_EQ(std::tuple(image->GetWidth(), image->GetHeight(), image->GetChannelCount()),
                  std::tuple(24, 16, 3u));
        EXPECT_EQ(image->GetVYKImagePointer()->HasMemoryBuffers(), load == LoadAPIImage);
        EXPECT_EQ(NumberOf(Get(*image, {9, 0})), file.size());
        EXPECT_EQ(Get(*image, {9, 1}), Text({9, 1}, "last", true));
    }

    const LogCapture log;
    // The content is a sound JPEG; only the extension keeps it from being loaded.
    WriteFile(folder.File("a.unknown"), file);
    EXPECT_FALSE(Load(LoadAPIImageWithoutPixel, folder.File("a.unknown")));
    for (const auto load : {LoadAPIImage, LoadAPIImageWithoutPixel, LoadAPIImageFromXML})
        EXPECT_FALSE(Load(load, folder.File("missing.jpg")));
}

TEST(ApiImageFiles, ReadsQuantizationTablesAndSurvivesCutFiles)
{
    const LogCapture log;
    std::string file = JpegWithComments({"text"});
    // Opens just the first size bytes as a stream, which imitates a file cut at that point. The
    // two readers may run in either order, so neither can rely on the position where the other
    // stops.
    const auto read = [&](std::size_t size, std::array<std::uint16_t, 4 * 65>& tables) {
        std::FILE* const stream = fmemopen(file.data(), size, "rb");
        const std::pair result(ReadJpegQuantizationTables(stream, tables.data()), ReadJpegComment(stream));
        std::fclose(stream);
        return result;
    };
    std::array<std::uint16_t, 4 * 65> tables;
    // The array has room for four tables of 65 numbers. The file has two, so everything from index
    // 130 on must be overwritten with 0, and a number left from the fill would show.
    tables.fill(0xFFFF);
    EXPECT_EQ(read(file.size(), tables), std::pair(2, std::optional<std::string>("text")));
    // Marker, length and table number take five bytes, so the first value follows at offset 5. The
    // second table starts at index 65 and comes from the last table marker before the frame
    // header.
    EXPECT_EQ(tables[0], file[file.find("\xFF\xDB") + 5]);
    EXPECT_EQ(tables[65], file[file.rfind("\xFF\xDB", file.find("\xFF\xC0")) + 5]);
    EXPECT_THAT(std::span(tables).subspan(130), testing::Each(0));
    // Cut anywhere before the scan begins, the file gives neither tables nor comment, even if both
    // lie whole in the part that is left.
    for (std::size_t size = 1; size < file.find("\xFF\xDA"); ++size)
        EXPECT_EQ(read(size, tables), std::pair(0, std::optional<std::string>())) << size;
}

TEST(ApiImageFiles, ReadsTablesBetweenScansWithoutMemoryForPixels)
{
    const LogCapture log;
    std::string file = EncodeJpeg(MakeJpegPixels(16, 16, 3), JpegScans::Progressive);
    // Offset 5 of the frame header holds height and width. Both become 0x9C40, 40,000, while the
    // data still belongs to 16 × 16 pixels. Buffers for three channels of that size would take 4.8
    // billion bytes, far above the limit checked below.
    file.replace(file.find("\xFF\xC2") + 5, 4, "\x9C\x40\x9C\x40");
    // Adds a table just before the two bytes that close the file. Its length is 0x43 = 67: two
    // bytes for itself, one for the table number 0 and 64 values. It replaces the earlier table 0,
    // so the reader must go on past the scans to find the sevens.
    file.insert(file.size() - 2, std::string("\xFF\xDB\0\x43\0", 5) + std::string(64, '\7'));
    std::array<std::uint16_t, 4 * 65> tables;
    std::FILE* const stream = fmemopen(file.data(), file.size(), "rb");
    const long peak =
        MeasurePeakMemory([&] { EXPECT_EQ(ReadJpegQuantizationTables(stream, tables.data()), 2); });
    std::fclose(stream);
    EXPECT_LT(peak, 100'000'000);
    EXPECT_THAT(std::span(tables).first(64), testing::Each(7));
    EXPECT_NE(tables[65], 0);
}

TEST(ApiImageFiles, APhotographKeepsProfileAndPropertiesThroughFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const TemporaryFolder folder;
    const std::string path = Sample("jpeg/apple/iphone-13-pro.JPG");
    const APIImagePtr image = Load(LoadAPIImage, path);
    ASSERT_TRUE(image);
    EXPECT_EQ(NumberOf(Get(*image, kFNumber)), 1.5f);
    EXPECT_FALSE(image->IsRaw());

    // The colour profile must survive saving. Then the saved JPEG and the XML file are read back,
    // and either path must give the same width and f-number as the photograph.
    ASSERT_TRUE(SaveAPIImage(image.get(), folder.File("saved.jpg").c_str()));
    EXPECT_THAT(ReadFile(folder.File("saved.jpg")), testing::HasSubstr(std::string("ICC_PROFILE")));
    ASSERT_TRUE(
        VYKExif_SaveXML(&image->GetVYKImagePointer()->GetExif(), folder.File("a.xml").c_str(), path.c_str()));
    for (const APIImagePtr& again : {Load(LoadAPIImageWithoutPixel, folder.File("saved.jpg")),
                                     Load(LoadAPIImageFromXML, folder.File("a.xml"))})
    {
        ASSERT_TRUE(again);
        EXPECT_EQ(again->GetWidth(), image->GetWidth());
        EXPECT_EQ(NumberOf(Get(*again, kFNumber)), 1.5f);
    }
}

TEST(ApiImageFiles, KnowsRawFilesAndTheirMakerNotes)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const LogCapture log;
    // Whether a file is raw and has maker notes must be known without decoding its pixels.
    const APIImagePtr image = Load(LoadAPIImageWithoutPixel, Sample("cr2/canon-eos-350d-header.cr2"));
    ASSERT_TRUE(image);
    EXPECT_TRUE(image->IsRaw());
    EXPECT_TRUE(image->IsMakerNoteLoaded());
}

}  // namespace
