/*
 * Describes images and pixel data as dictionaries for recordings. The public functions share one
 * Describe for size, sample type, layout, file type and color space, and then add what only they
 * know, such as the identity or whether the image was loaded.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/TileImage.h>
#include <Vyk/Diagnostics/Recording/ImageScenario.h>
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>
#include <Vyk/Foundation/Text/TextFormat.h>
#include <Vyk/Metadata/Exif/Exif.h>

namespace Vyk
{

namespace
{

// Exif and color space may be null; their keys are then still present, with an empty text.
Dictionary Describe(const Value& width, const Value& height, SampleType type, SampleLayout layout,
                    const Exif* exif, const ColorSpace* colorSpace)
{
    return {{kScenarioKeyWidth, width},
            {kScenarioKeyHeight, height},
            {kScenarioKeySampleType, ToString(type)},
            {kScenarioKeySampleLayout, ToString(layout)},
            {kScenarioKeyImageFileType,
             exif ? exif->GetDescriptionForKey(Exif::kMetaDataVykImageFileTypeKey) : std::string()},
            {kScenarioKeyColorSpace, colorSpace ? colorSpace->GetDescription() : std::string()}};
}

Dictionary Describe(const Image& image)
{
    return Describe(image.Width(), image.Height(), image.GetSampleType(), image.GetSampleLayout(),
                    image.GetExif().get(), &image.GetColorSpace());
}

}  // namespace

Dictionary ImageScenario(const Image& image, bool isLoaded)
{
    Dictionary description = Describe(image);
    // The address serves as the identity, in the same format that RecordScenarioTrace uses for its
    // instance. It tells images apart only while they live, as a later one may get the same
    // address.
    description.SetValueForKey(kScenarioKeyImageId, Format("%p", static_cast<const void*>(&image)));
    description.SetValueForKey(kScenarioKeyIsLoaded, isLoaded);
    return description;
}

Dictionary PixelDataScenario(const PixelData& pixels, const Exif& exif, bool isLoaded)
{
    // Holds the profile copy until the description has been made, since Describe gets just a bare
    // pointer. There is no image here, so the result has no image id.
    const SharedPtr<const ColorSpace> colorSpace(exif.GetICCProfileCopy());
    Dictionary description = Describe(pixels.Width(), pixels.Height(), pixels.SampleType(),
                                      pixels.SampleLayout(), &exif, colorSpace.get());
    description.SetValueForKey(kScenarioKeyIsLoaded, isLoaded);
    return description;
}

// Gives neither an image id nor a loaded mark, unlike ImageScenario.
Dictionary TileImageScenario(const TileImage& image) { return Describe(image); }

}  // namespace Vyk
