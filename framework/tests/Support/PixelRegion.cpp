/*
 * Provides test images that lie inside a larger buffer and notice writes outside their bounds. The
 * constructor fills the whole buffer with noise that depends only on seed, position and sample
 * type, and the destructor computes it again to check the margin. In between, tests fill, read and
 * compare only the inner pixels. Samples of all supported types pass through as double, which
 * holds each of them exactly.
 */
#include "Support/PixelRegion.h"

#include <algorithm>
#include <stdexcept>

#include <gtest/gtest.h>

using namespace Vyk;

namespace VykTest
{

namespace
{

// Margins in pixels. A 10 x 10 image lies in a 15 x 13 buffer, with its first pixel at (3, 1).
constexpr int kLeft = 3, kRight = 2, kTop = 1, kBottom = 2;

/// Calls function(reference to the sample), whatever its type.
template <class Function>
auto VisitSample(const PixelData& pixels, int x, int y, int plane, Function&& function)
{
    auto* row = static_cast<std::byte*>(const_cast<void*>(pixels.Buffer(plane))) +
                std::ptrdiff_t{y} * pixels.RowStride();
    switch (pixels.SampleType())
    {
        case kSampleType8u: return function(reinterpret_cast<std::uint8_t*>(row)[x]);
        case kSampleType16s: return function(reinterpret_cast<std::int16_t*>(row)[x]);
        case kSampleType16u: return function(reinterpret_cast<std::uint16_t*>(row)[x]);
        case kSampleType32s: return function(reinterpret_cast<std::int32_t*>(row)[x]);
        case kSampleType32f: return function(reinterpret_cast<float*>(row)[x]);
        default: throw std::logic_error("no test for this type");
    }
}

double GetSample(const PixelData& pixels, int x, int y, int plane)
{
    return VisitSample(pixels, x, y, plane, [](auto sample) { return static_cast<double>(sample); });
}

void SetSample(const PixelData& pixels, int x, int y, int plane, double value)
{
    // The cast drops the fraction for integer types, and the value must lie within the type's
    // range.
    VisitSample(pixels, x, y, plane,
                [&]<class T>(T& sample) { sample = static_cast<std::remove_reference_t<T>>(value); });
}

void ForEachPixel(const PixelData& pixels, const std::function<void(int x, int y, int plane)>& function)
{
    for (int plane = 0; plane < pixels.NumBuffers(); ++plane)
        for (int y = 0; y < pixels.Height(); ++y)
            for (int x = 0; x < pixels.Width(); ++x)
                function(x, y, plane);
}

/// Steps until the index lies inside, as the modes are defined.
int MoveInside(int index, int count, BordersManagementMode mode)
{
    using enum BordersManagementMode;
    if (mode == replicateEdgesBorder) return std::clamp(index, 0, count - 1);
    // One step may not be enough for an index far outside. With a count of 4, mirroring takes -1
    // to 0 and 4 to 3, but 9 first to -2 and then to 1. Wrapping takes -1 to 3. The count must be
    // above 0.
    while (index < 0 || index >= count)
        if (mode == mirrorBorder)
            index = index < 0 ? -1 - index : 2 * count - 1 - index;
        else
            index += index < 0 ? count : -count;
    return index;
}

}  // namespace

// Members are initialised in the order of their declaration, so whole_ has to be declared before
// pixels_, which is cut from it.
PixelRegion::PixelRegion(SampleType type, SampleLayout layout, int width, int height, unsigned seed)
    : seed_(seed),
      whole_(new PixelData(type, layout, width + kLeft + kRight, height + kTop + kBottom, "")),
      pixels_(whole_->GetSubBuffer(Rect(kLeft, kTop, width, height)))
{
    ForEachPixel(*whole_,
                 [&](int x, int y, int plane) { SetSample(*whole_, x, y, plane, Noise(x, y, plane)); });
}

PixelRegion::PixelRegion(SampleType type, SampleLayout layout, int width, int height, const Formula& value)
    : PixelRegion(type, layout, width, height)
{
    // Only the inner pixels are replaced; the margin keeps its noise for the destructor to check.
    Fill(value);
}

PixelRegion::~PixelRegion()
{
    int changed = 0;
    ForEachPixel(*whole_, [&](int x, int y, int plane) {
        const bool isInside =
            x >= kLeft && x < whole_->Width() - kRight && y >= kTop && y < whole_->Height() - kBottom;
        // No copy of the margin is needed, as Noise gives the same value again. A write that
        // happens to store that very value goes unnoticed.
        changed += !isInside && GetSample(*whole_, x, y, plane) != Noise(x, y, plane);
    });
    EXPECT_EQ(changed, 0) << "pixels around the image were written";
}

double PixelRegion::Noise(int x, int y, int plane) const
{
    // Unsigned arithmetic wraps modulo 2^32, which mixes the position into all bits without
    // overflow.
    std::uint32_t bits = seed_ * 2654435761u + x * 2246822519u + y * 3266489917u + plane * 668265263u;
    bits = (bits ^ bits >> 15) * 2246822519u;
    bits = (bits ^ bits >> 13) * 3266489917u;
    const int value = static_cast<int>(bits >> 16 & 0x1FFF);
    // The 13 bits give 0 to 8191, fitted to each type: 0 to 255 for 8 bits, -4096 to 4095 for
    // signed integers, and quarters from -64 to 63.75 for float. Each is stored exactly, so the
    // destructor can compare with !=.
    switch (whole_->SampleType())
    {
        case kSampleType8u: return value & 0xFF;
        case kSampleType16u: return value;
        case kSampleType32f: return ((value & 0x1FF) - 256) / 4.0;
        default: return value - 4096;
    }
}

double PixelRegion::Get(int x, int y, int plane) const { return GetSample(*pixels_, x, y, plane); }

double PixelRegion::Get(int x, int y, int plane, BordersManagementMode mode) const
{
    const int width = pixels_->Width(), height = pixels_->Height();
    // Zero padding is decided here because it has no source pixel that MoveInside could point to.
    if (mode == BordersManagementMode::zeroPadding)
        return x < 0 || x >= width || y < 0 || y >= height ? 0 : Get(x, y, plane);
    return Get(MoveInside(x, width, mode), MoveInside(y, height, mode), plane);
}

void PixelRegion::Fill(const Formula& value)
{
    ForEachPixel(*pixels_,
                 [&](int x, int y, int plane) { SetSample(*pixels_, x, y, plane, value(x, y, plane)); });
}

void PixelRegion::Expect(const Formula& value, double tolerance) const
{
    int wrong = 0;
    ForEachPixel(*pixels_, [&](int x, int y, int plane) {
        const double actual = Get(x, y, plane), expected = value(x, y, plane);
        // A NaN fails this comparison and so counts as wrong, whatever the tolerance.
        if (std::abs(actual - expected) <= tolerance) return;
        // Only the first wrong pixel is described, so a broken image does not flood the output;
        // the total follows at the end.
        if (++wrong == 1)
            ADD_FAILURE() << "(" << x << ", " << y << ") of plane " << plane << " is " << actual << ", not "
                          << expected;
    });
    EXPECT_EQ(wrong, 0) << "pixels differ";
}

}  // namespace VykTest
