#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/MakerNotes/ColorRendering.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>
#include <utility>

std::optional<ColorRenderingType> GetNativeCameraRendering(const Vyk::Metadata::Metadata& metadata)
{
    Vyk::ScopedFramework* const framework = Vyk::ScopedFramework::GetInstance();
    if (!framework) return {};
    const VYKExif& exif = *metadata.GetExifRepresentation()->GetInternalExif();
    VYKExifLocal privateTags;
    const auto processor = framework->GetMakerNoteParserProvider().GetProcessor(
        Vyk::MakerNoteIdentifier(exif), GetBodyType(&exif), exif, privateTags, std::nullopt);
    return processor ? processor->GetNativeCameraRendering() : std::nullopt;
}

bool IsBlackAndWhite(ColorRenderingType type)
{
    constexpr std::pair<int, int> ranges[] = {{5, 5},       {1750, 1790}, {1861, 1868},
                                              {1870, 1872}, {1890, 1892}, {4100, 4102}};
    return std::ranges::any_of(
        ranges, [=](const auto& range) { return type >= range.first && type <= range.second; });
}

bool IsMonochromatic(ColorRenderingType type) { return type == 1869 || IsBlackAndWhite(type); }

bool IsVykLook(ColorRenderingType type) { return type >= 4000 && type <= 4102; }
