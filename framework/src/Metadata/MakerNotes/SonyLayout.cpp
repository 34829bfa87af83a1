#include "Metadata/MakerNotes/SonyLayout.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <string_view>

bool SonyMakerNoteHasTrailingData(BodyType body)
{
    static constexpr BodyType kBodies[] = {SonyA350, SonyA700, SonyA900, SonyA300, SonyA200, SonyA850,
                                           SonyA230, SonyA330, SonyA380, SonyA290, SonyA390};
    return std::ranges::find(kBodies, body) != std::end(kBodies);
}

bool SonySubIFDHasNoTiffStructure(BodyType body, const VYKExif& exif)
{
    if (body != SonyA100) return false;
    const Vyk::Value software = exif.GetTagValue(Tags::kSoftware);
    return std::string_view(software.AsCStr()).find("DSLR-A100") != std::string_view::npos;
}
