/*
 * Answers questions about an image from its metadata: where it comes from, how large it is in
 * pixels or on paper, whether its data is compressed, and which engine settings it carries. Most
 * answers combine a few EXIF tags with the camera body type, and a missing tag leads to a cautious
 * default or an empty result. The engine settings build on the pixel size, which is added to edits
 * that lack it. For raw files that size comes from the camera body if the framework is running and
 * knows it.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueJson.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/Metadata/Query/ImageIfd.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

#include <nlohmann/json.hpp>

namespace Vyk::Metadata
{

namespace
{

// The value that TIFF gives to uncompressed data in its Compression tag.
constexpr std::uint16_t kUncompressed = 1;

// Serves both as text to search for and as the key in the parsed settings.
constexpr const char* kEdits = "VykNonDestructiveData";

// Case matters, which is why the list of editors has two spellings of one name.
bool Contains(const std::string& text, const char* part) { return text.find(part) != text.npos; }

bool IsWrittenByEditor(const std::string& software)
{
    static constexpr const char* kEditors[] = {"ACD System", "Adobe", "Capture", "GIMP", "Vyk", "VYK"};
    return std::ranges::any_of(kEditors, [&](const char* editor) { return Contains(software, editor); });
}

// Both misses fall through to the empty return at the end. The test is written as !(resolution >
// 0) so that NaN is refused too; callers can divide by the result.
std::optional<float> GetResolution(const VYKExif& exif, const VYKPropertyID& path)
{
    float resolution = 0;
    if (!exif.GetTagValueAs(path, &resolution))
        MissFmt("{}: Error when getting {} tag value", VYK_FUNCTION, path.ToString());
    else if (!(resolution > 0))
        MissFmt("{}: {} must be strictly positive: {}", VYK_FUNCTION, path.ToString(), resolution);
    else
        return resolution;
    return {};
}

// TIFF numbers the units 1 for none, 2 for inch and 3 for centimetre. A missing tag gives no unit,
// although TIFF has inches as its default.
std::optional<float> GetMillimetersPerUnit(const VYKExif& exif)
{
    constexpr float kInch = 25.4f;
    constexpr float kCentimeter = 10;
    int unit = 0;
    if (!exif.GetTagValueAs(Tags::kResolutionUnit, &unit))
    {
        MissFmt("{}: Error when getting ResolutionUnit tag value", VYK_FUNCTION);
        return {};
    }
    switch (unit)
    {
        case 1: LogInfoFmt("{}: ResolutionUnit None, consider as Inches", VYK_FUNCTION); return kInch;
        case 2: return kInch;
        case 3: return kCentimeter;
        default: LogInfoFmt("{}: Unexpected ResolutionUnit tag value {}.", VYK_FUNCTION, unit); return {};
    }
}

}  // namespace

bool Metadata::IsNightMode() const
{
    // An absent tag is an empty optional, which differs from any value and so gives false.
    return GetTagItem(TagId::ExposureProgram) == TagValue(ExposureProgram::NightScene);
}

bool Metadata::IsGrayscale() const { return imageType_ == ImageType::Grayscale; }

bool Metadata::IsRavlen() const { return GetBodyType(exif_->GetInternalExif()) == 17001; }

// A focal length is required. Beyond that one source for the sensor size is enough: a known body
// type, the 35 mm equivalent, or the focal plane resolution with its unit in both directions.
bool Metadata::IsFieldOfViewWellEstimated() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    // Only a place for the queries to write to: their return values decide, and the number is
    // overwritten by the next one.
    float value = 0;
    std::uint16_t unit = 0;
    if (!GetFocaleMM(exif, value)) return false;
    return GetBodyType(&exif) != 0 || GetFocalLengthIn35mmFormat(exif, value) ||
           (GetFocalPlaneResolutionUnit(exif, unit) && GetFocalePlaneYResolution(exif, value) &&
            GetFocalePlaneXResolution(exif, value));
}

bool Metadata::IsOriginalFromCamera() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    // Comes first because an edited file can still hold the camera's maker note.
    if (IsWrittenByEditor(exif.GetTagValue(Tags::kSoftware).AsString())) return false;
    // With raw data or a maker note, the body type alone decides, and the make below is not
    // consulted.
    if (VYKExif_IsRaw(exif) || exif.HasTag(kMakerNoteDirectory)) return GetBodyType(&exif) != 0;
    const std::string make = exif.GetTagValue(Tags::kMake).AsString();
    // The phones and action cameras that leave out the maker note.
    return Contains(make, "Apple") ||
           (Contains(make, "GoPro") && Contains(exif.GetTagValue(Tags::kModel).AsString(), "YHDC5170"));
}

bool Metadata::IsTiffMainImageCompressed() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    // A failed search for the main image is only logged, and the compression is still looked up. A
    // directory without that tag counts as uncompressed.
    VYKPropertyID directory = kMainDirectory;
    if (!GetMainImageIFD(exif, directory))
        LogDebugFmt("{}::{} : Failed to get main image IFD.", VYK_FUNCTION, __LINE__);
    return exif.GetTagValueIfPresent<std::uint16_t>(directory + TagNumber::kCompression)
               .value_or(kUncompressed) != kUncompressed;
}

// 3000 pixels at 300 per inch give 3000 / 300 * 25.4 = 254 millimetres. Each direction has its own
// resolution, while the unit is shared.
std::optional<FloatingSize> Metadata::GetPhysicalSizeInMillimeters() const
{
    const FileLogScope log;
    const VYKExif& exif = *exif_->GetInternalExif();
    // All three are read before the test, so that each missing one can leave its own message.
    const std::optional<float> xResolution = GetResolution(exif, Tags::kXResolution);
    const std::optional<float> yResolution = GetResolution(exif, Tags::kYResolution);
    const std::optional<float> unit = GetMillimetersPerUnit(exif);
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    if (xResolution && yResolution && unit && GetOriginalImageWidth(&exif, width) &&
        GetOriginalImageHeight(&exif, height))
        return FloatingSize{static_cast<float>(width) / *xResolution * *unit,
                            static_cast<float>(height) / *yResolution * *unit};
    return FailFmt<std::nullopt>("{}: Error when calculating the physical size of the image", VYK_FUNCTION);
}

// The tags give the size only if both are there. For raw files the body then gets the chance to
// compute the developed size from it.
Size Metadata::GetRGBImageSize() const
{
    const VYKExif& exif = *exif_->GetInternalExif();
    const std::optional<int> width = exif.GetTagValueIfPresent<int>(Tags::kVykImageWidth);
    const std::optional<int> height = exif.GetTagValueIfPresent<int>(Tags::kVykImageHeight);
    Size size;
    if (width && height)
        size = {*width, *height};
    else
        LogErrorFmt("{}:{}: Could not get info about image size, returning 0", VYK_FUNCTION, __LINE__);

    ScopedFramework* const framework = ScopedFramework::GetInstance();
    if (!framework || !VYKExif_IsRaw(exif)) return size;
    const ICameraBody* const body = framework->GetCameraBodyProvider().GetCameraBody(exif);
    Size developed;
    // A body that is not found or cannot tell the size leaves the one from the tags.
    return body && body->GetRGBImageSize(size, developed, &exif) ? developed : size;
}

// Returns the stored settings as JSON text, with an ImageSize in each edit that is an object. An
// absent value, a text without the key's name or invalid JSON gives none.
std::optional<std::string> Metadata::GetEnginePresetSettings() const
{
    const std::optional<TagValue> value = GetTagItem(TagId::EnginePresetSettings);
    if (!value)
    {
        MissFmt("{}:{}: Could not get info about image engine preset settings", VYK_FUNCTION, __LINE__);
        return {};
    }
    const std::string& text = std::get<std::string>(*value);
    if (!Contains(text, kEdits))
        return FailFmt<std::nullopt>(
            "{}:{}: Could not find VykNonDestructiveData valued in image engine preset settings",
            VYK_FUNCTION, __LINE__);
    // Must come before the parser below, which throws on invalid text.
    if (!ValueFromJson(text).IsValid())
        return FailFmt<std::nullopt>(
            "{}:{}: Could not parse VykNonDestructiveData from image engine preset settings", VYK_FUNCTION,
            __LINE__);
    // Not as a Value, which would round the host's numbers.
    nlohmann::json settings = nlohmann::json::parse(text);
    if (!settings.is_object()) return text;
    // The index operator adds a null entry if the key is missing, for instance where the name
    // stands deeper in the text; the next line turns that into an empty array.
    nlohmann::json& edits = settings[kEdits];
    if (!edits.is_array()) edits = nlohmann::json::array();
    for (nlohmann::json& edit : edits)
    {
        // A size that is already an object is kept, even if it differs from the current one. Any
        // other ImageSize is replaced.
        if (!edit.is_object() || (edit.contains("ImageSize") && edit["ImageSize"].is_object())) continue;
        const Size size = GetRGBImageSize();
        edit["ImageSize"] = {{"width", size.GetWidth()}, {"height", size.GetHeight()}};
    }
    // The text is written anew, so spacing and the order of keys can differ from what was stored
    // even when no size was added.
    return settings.dump();
}

}  // namespace Vyk::Metadata
