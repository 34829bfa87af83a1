#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>
#include <Vyk/PixelProcessing/Operations/PixelFill.h>

#include "../hosting/Example.h"

namespace
{

using namespace Vyk::Metadata;

/// With a caption and a position. A gray TIFF file of this camera is a raw file once it is named so.
void MakeRawFile(const char* path)
{
    Vyk::PixelData mosaic(Vyk::kSampleType16s, Vyk::kSampleLayoutY, kWidth, kHeight, "mosaic");
    REQUIRE(FillPixelData(mosaic, 9000));
    Vyk::Exif exif;
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataMakerKey, "OLYMPUS CORPORATION"));
    REQUIRE(exif.SetValue(Vyk::Exif::kMetaDataModelKey, "E-M1"));
    const Vyk::SharedPtr image(Vyk::CreateImageFromPixelData(mosaic, exif));
    REQUIRE(image);
    const GPSLatitudeAndLongitude home{{48, 51, 29.5, 'N'}, {2, 17, 40.2, 'E'}};
    const auto metadata = Metadata::CreateUpdatedMetadata(
        *image->GetMetadata(), {}, {}, {{TagId::GPSDegrees, home}, {TagId::ContentDescription, "At home"}});
    REQUIRE(metadata && image->SaveAsTIFF("raw.tif", *metadata, {.compression = TiffCompression::None},
                                          nullptr, nullptr));
    std::filesystem::rename("raw.tif", path);
}

void Host()
{
    MakeRawFile("photo.orf");
    REQUIRE(VYKMetadataUpdate()
                .RemoveTag(TagId::GPSDegrees)
                .UpdateTag(TagId::ContentDescription, "A harbour")
                .Apply("photo.orf") == MetadataUpdateStatus::Success);
    for (const std::string output : {"photo.jpg", "photo.tif"})
    {
        REQUIRE(std::system(("vyk_convert photo.orf " + output).c_str()) == 0);
        const auto exported = Metadata::LoadMetadata(output, nullptr);
        REQUIRE(exported && exported->GetTagItem(TagId::ContentDescription));
        for (const Location place : Metadata::kAllLocations)
        {
            REQUIRE(!exported->GetTagItemFromLocation(place, TagId::GPSDegrees));
            const auto caption = exported->GetTagItemFromLocation(place, TagId::ContentDescription);
            REQUIRE(!caption || caption == TagValue("A harbour"));
        }
    }
}

}  // namespace

/// Edits a raw file and lets vyk_convert export it: no place may still hold what the user changed or removed.
int main() { return Run(Host); }
