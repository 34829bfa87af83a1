#include "Color/LcmsRow.h"

#include "PixelProcessing/SampleConversion.h"

namespace
{

template <class Pixels>
auto* RowAddress(Pixels& image, int plane, int y)
{
    using Byte = std::conditional_t<std::is_const_v<Pixels>, const std::byte, std::byte>;
    return static_cast<Byte*>(image.Buffer(plane)) + std::ptrdiff_t{y} * image.RowStride();
}

Vyk::SampleType IntegerType(const Vyk::PixelData& image)
{
    return image.NumBitsPerSample() == 8 ? Vyk::kSampleType8u : Vyk::kSampleType16u;
}

int SamplesPerLine(const Vyk::PixelData& image)
{
    return image.Width() * (image.IsPlanar() ? 1 : image.NumChannels());
}

}  // namespace

bool LcmsRow::NeedsCopy(const Vyk::PixelData& image)
{
    return image.NumBuffers() > 1 || image.SampleType() != IntegerType(image);
}

LcmsRow::LcmsRow(const Vyk::PixelData& image, bool copies)
    : isPlanar_(image.IsPlanar()),
      sampleBytes_(image.NumBitsPerSample() / 8),
      step_(image.PixelStride()),
      lineBytes_(step_ * image.Width())
{
    if (copies) copy_.assign(lineBytes_ * image.NumBuffers(), std::byte{0xFF});
}

const std::byte* LcmsRow::Read(const Vyk::PixelData& image, int y)
{
    if (copy_.empty()) return RowAddress(image, 0, y);
    const Vyk::SampleConverter convert = Vyk::GetSampleConverter(image.SampleType(), IntegerType(image));
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        convert(RowAddress(image, plane, y), copy_.data() + plane * lineBytes_, SamplesPerLine(image));
    return copy_.data();
}

std::byte* LcmsRow::Begin(Vyk::PixelData& image, int y)
{
    return copy_.empty() ? RowAddress(image, 0, y) : copy_.data();
}

void LcmsRow::Write(Vyk::PixelData& image, int y) const
{
    if (copy_.empty()) return;
    const Vyk::SampleConverter convert = Vyk::GetSampleConverter(IntegerType(image), image.SampleType());
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        convert(copy_.data() + plane * lineBytes_, RowAddress(image, plane, y), SamplesPerLine(image));
}
