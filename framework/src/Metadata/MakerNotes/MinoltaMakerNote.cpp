#include "Metadata/MakerNotes/MinoltaMakerNote.h"

#include <Vyk/Foundation/Values/ValueArray.h>

#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"

std::span<const VYKMakerNoteCodec_Movable::Preview> VYKMakerNoteCodec_Minolta::GetPreviews() const
{
    static constexpr Preview kPreviews[] = {{Vyk::kMakerNoteDirectory + 136, Vyk::kMakerNoteDirectory + 137}};
    return kPreviews;
}

bool VYKExifProcessor_Minolta::VykCommonTags_WhiteBalanceScales()
{
    constexpr VYKPropertyID kScales{9, 20};
    constexpr VYKPropertyID kRawLevels{11, 1};
    std::array<Vyk::Rational_T<unsigned int>, 4> levels;
    for (int i = 0; i < 4; ++i)
        if (!source_.GetTagValueAs(kRawLevels + i, &levels[static_cast<std::size_t>(i)])) return true;
    Vyk::ValueArray scales;
    for (const auto& scale : MinoltaLevelsToWhiteBalanceScales(levels, body_))
        scales.Append(scale);
    return SetTag(kScales, scales);
}
