/*
 * Sorts colour rendering types by number ranges and asks the maker note for the camera's own
 * rendering.
 */
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/MakerNotes/ColorRendering.h>
#include <Vyk/Metadata/Model/Metadata.h>

#include "Metadata/MakerNotes/AskMakerNote.h"

#include <algorithm>
#include <utility>

std::optional<ColorRenderingType> GetNativeCameraRendering(const Vyk::Metadata::Metadata& metadata)
{
    return Vyk::AskMakerNote(*metadata.GetExifRepresentation()->GetInternalExif(),
                             &VYKExifProcessor::GetNativeCameraRendering);
}

bool IsBlackAndWhite(ColorRenderingType type)
{
    // Both ends belong to a range. Type 1869 falls between two of them and counts only as
    // monochromatic, while 4100 to 4102 are Vyk looks as well.
    constexpr std::pair<int, int> ranges[] = {{5, 5},       {1750, 1790}, {1861, 1868},
                                              {1870, 1872}, {1890, 1892}, {4100, 4102}};
    return std::ranges::any_of(
        ranges, [=](const auto& range) { return type >= range.first && type <= range.second; });
}

bool IsMonochromatic(ColorRenderingType type) { return type == 1869 || IsBlackAndWhite(type); }

bool IsVykLook(ColorRenderingType type) { return type >= 4000 && type <= 4102; }
