/*
 * Brings single rows into interlaced unsigned integers and back. Read merges planes and then
 * converts samples; Write takes the opposite way. Whether there is a copy is decided once, in the
 * constructor, and an empty copy_ tells the other methods to use the memory of the image directly.
 */
#include "Color/Transforms/LcmsRow.h"

#include "PixelProcessing/Conversion/PixelShuffles.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <array>

namespace
{

/// The row in each plane.
template <class Byte, class Pixels>
std::array<Byte*, 4> RowsOf(Pixels& image, int y)
{
    std::array<Byte*, 4> rows{};
    // The offset is computed in ptrdiff_t, since row 50000 with a stride of 60000 bytes lies
    // beyond the range of int.
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        rows[plane] = static_cast<Byte*>(image.Buffer(plane)) + std::ptrdiff_t{y} * image.RowStride();
    return rows;
}

Vyk::SampleType IntegerType(const Vyk::PixelData& image)
{
    return image.NumBitsPerSample() == 8 ? Vyk::kSampleType8u : Vyk::kSampleType16u;
}

}  // namespace

bool LcmsRow::NeedsCopy(const Vyk::PixelData& image)
{
    return image.NumBuffers() > 1 || image.SampleType() != IntegerType(image);
}

LcmsRow::LcmsRow(const Vyk::PixelData& image, bool copies)
{
    // A row of 100 RGBA pixels of 16 bits takes 100 * 4 * 2 = 800 bytes.
    if (copies)
        copy_.assign(std::size_t(image.Width()) * image.NumChannels() * (image.NumBitsPerSample() / 8),
                     std::byte{0xFF});
}

const std::byte* LcmsRow::Read(const Vyk::PixelData& image, int y)
{
    const auto rows = RowsOf<const std::byte>(image, y);
    if (copy_.empty()) return rows[0];
    const std::byte* from = rows[0];
    if (image.NumBuffers() > 1)
    {
        Vyk::GetMergeFunction(image.NumBitsPerSample() / 8, image.NumChannels())(rows.data(), copy_.data(),
                                                                                 image.Width());
        if (image.SampleType() == IntegerType(image)) return copy_.data();
        // The merged row is converted in place, which works because both types have the same size.
        from = copy_.data();
    }
    Vyk::GetSampleConverter(image.SampleType(), IntegerType(image))(from, copy_.data(),
                                                                    image.Width() * image.NumChannels());
    return copy_.data();
}

std::byte* LcmsRow::Begin(Vyk::PixelData& image, int y)
{
    return copy_.empty() ? RowsOf<std::byte>(image, y)[0] : copy_.data();
}

void LcmsRow::Write(Vyk::PixelData& image, int y) const
{
    if (copy_.empty()) return;
    const auto rows = RowsOf<std::byte>(image, y);
    const Vyk::SampleConverter convert = Vyk::GetSampleConverter(IntegerType(image), image.SampleType());
    // A copy made only for alpha or for growing pixels also comes this way, with the same type on
    // both sides.
    if (image.NumBuffers() == 1) return convert(copy_.data(), rows[0], image.Width() * image.NumChannels());

    Vyk::GetSplitFunction(image.NumBitsPerSample() / 8, image.NumChannels())(copy_.data(), rows.data(),
                                                                             image.Width());
    if (image.SampleType() == IntegerType(image)) return;
    // Conversion happens in the planes after the split, not in copy_. So the opaque alpha there is
    // intact for the next row.
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        convert(rows[plane], rows[plane], image.Width());
}
