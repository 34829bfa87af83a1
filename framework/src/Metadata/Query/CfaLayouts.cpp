#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <algorithm>

namespace
{

using Pattern = std::array<std::uint8_t, 36>;

constexpr int kCell = 6;

/// Each layout names the site of this pattern that lies at the top left of the image.
constexpr Pattern kReferencePattern = {
    1, 0, 2, 1, 2, 0,  //
    2, 1, 1, 0, 1, 1,  //
    0, 1, 1, 2, 1, 1,  //
    1, 2, 0, 1, 0, 2,  //
    0, 1, 1, 2, 1, 1,  //
    2, 1, 1, 0, 1, 1,
};

bool StartsAt(const Pattern& pattern, int row, int column)
{
    for (int y = 0; y < kCell; ++y)
        for (int x = 0; x < kCell; ++x)
            if (pattern[y * kCell + x] != kReferencePattern[(y + row) % kCell * kCell + (x + column) % kCell])
                return false;
    return true;
}

}  // namespace

bool GetBayerLayout(const VYKExif& exif, Vyk::BayerLayout& layout)
{
    // The layout that starts with a phase has its number.
    unsigned int phase = 0;
    if (!exif.GetTagValueAs(Tags::kVykBayerPhase, &phase) || phase > 3)
    {
        Vyk::LogDebugFmt("{}: cannot get bayer type", VYK_FUNCTION);
        return false;
    }
    layout = static_cast<Vyk::BayerLayout>(phase);
    return true;
}

bool SetBayerInfoByGrid(VYKExif& exif, std::uint32_t grid)
{
    const auto fail = [](const char* message) {
        return Vyk::FailFmt("{}: {}", "SetBayerInfoByGrid", message);
    };
    if (!exif.SetTagValue(Tags::kVykBayerGrid, grid)) return fail("failed to set BayerGrid tag.");
    Vyk::BayerPhase phase{};
    if (!Vyk::BayerGridToBayerPhase(grid, phase)) return fail("Failed to convert BayerGrid to BayerPhase.");
    if (!exif.SetTagValue(Tags::kVykBayerPhase, static_cast<unsigned int>(phase)))
        return fail("failed to set BayerPhase tag.");
    return true;
}

bool GetXtransLayout(const VYKExif& exif, Vyk::XtransLayout& layout)
{
    if (VYKExif_IsRawXtrans(exif)) return ReadXtransLayoutTag(exif, Tags::kVykXtransPattern, layout);
    Vyk::LogDebugFmt("{}: only support X-trans image", VYK_FUNCTION);
    return false;
}

bool ReadXtransLayoutTag(const VYKExif& exif, const VYKPropertyID& tag, Vyk::XtransLayout& layout)
{
    Pattern pattern;
    if (!GetXtransPattern(exif, tag, pattern))
        return Vyk::FailFmt("{}: cannot get X-Trans pattern from the Exif data", VYK_FUNCTION);
    for (int start = 0; start < kCell * kCell; ++start)
        if (StartsAt(pattern, start / kCell, start % kCell))
        {
            layout = static_cast<Vyk::XtransLayout>(start);
            return true;
        }
    return Vyk::FailFmt("{}: cannot get X-Trans layout from the pattern", VYK_FUNCTION);
}

bool GetXtransPattern(const VYKExif& exif, const VYKPropertyID& tag, std::array<std::uint8_t, 36>& pattern)
{
    const Vyk::Value value = exif.GetTagValue(tag);
    if (!value.IsValid()) return Vyk::FailFmt("{}: failed to find tag {}.", VYK_FUNCTION, tag.ToString());
    const Vyk::ByteArray& bytes = value.AsByteArray();
    if (bytes.Count() != static_cast<int>(pattern.size()))
        return Vyk::FailFmt("{}: the size of tag {} is wrong({}).", VYK_FUNCTION, tag.ToString(),
                            bytes.Count());
    std::ranges::copy(bytes, pattern.begin());
    return true;
}
