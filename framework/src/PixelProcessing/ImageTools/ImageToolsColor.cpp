/*
 * Mixes the three colour planes of an image, blends two planes by a third and flips a plane.
 * Matrices and the conversions between RGB and YUV run through TransformColors, which copies a row
 * of all three sources before it writes, so an image can be converted in place. The matrix methods
 * also move the caller's plane addresses past the rows they processed; the conversions leave them
 * alone. Sums are formed in fixed point, except for the float matrix, and shifted back at the end.
 */
#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

#include "PixelProcessing/SamplePlane.h"

#include <array>
#include <functional>
#include <vector>

using namespace Vyk;

namespace
{

/// Writes operations[i](a, b, c) into plane i. The planes may be their own sources.
template <class T, class Operation>
bool TransformColors(const T* const src[3], T* const dst[3], int width, int height, int srcStep, int dstStep,
                     const std::array<Operation, 3>& operations)
{
    if (!src || !dst || !src[0] || !src[1] || !src[2] || !dst[0] || !dst[1] || !dst[2]) return false;
    // Compares each target with each source; i = 5 stands for target 1 and source 2. The copied
    // row protects only itself, so with a shifted overlap the writes could reach source rows that
    // have not been read yet.
    for (int i = 0; i < 9; ++i)
        if (GetPlacement(SamplePlane<T>{dst[i / 3], dstStep}.GetExtent(width, height),
                         SamplePlane<const T>{src[i % 3], srcStep}.GetExtent(width, height)) ==
            Placement::Shifted)
            return false;
    // All three rows are copied before a target is written: when target 0 is also source 0, planes
    // 1 and 2 still need its old samples.
    std::array<std::vector<T>, 3> colors;
    // Without columns or rows nothing is written and the result is still true.
    for (int y = 0; width > 0 && y < height; ++y)
    {
        for (int i = 0; i < 3; ++i)
        {
            const T* const row = SamplePlane<const T>{src[i], srcStep}.GetRow(y, width);
            colors[i].assign(row, row + width);
        }
        for (int i = 0; i < 3; ++i)
            ApplyToRow(
                width, [operation = operations[i]](T a, T b, T c, T& result) { result = operation(a, b, c); },
                colors[0].data(), colors[1].data(), colors[2].data(),
                SamplePlane<T>{dst[i], dstStep}.GetRow(y, width));
    }
    return true;
}

/// Writes finish(sum) for each row of the matrix, then moves the addresses on.
template <class T, class Coefficient, class Finish>
bool ApplyMatrix(const T* src[3], T* dst[3], const Coefficient matrix[3][3], int width, int height,
                 int srcStep, int dstStep, const Finish& finish)
{
    // One lambda yields the three closures, so they share a type and fit into one std::array.
    // Integer products are added in int before finish shifts them, so the coefficients must be
    // small enough for that sum.
    const auto makeOperation = [&](int i) {
        return [finish, x = matrix[i][0], y = matrix[i][1], z = matrix[i][2]](T a, T b, T c) {
            return finish(x * a + y * b + z * c);
        };
    };
    if (!TransformColors(src, dst, width, height, srcStep, dstStep,
                         std::array{makeOperation(0), makeOperation(1), makeOperation(2)}))
        return false;
    // Reached only on success, so a failed call leaves the addresses as they were. Each one now
    // points to the row after the last, which lets a caller continue with the next strip; whoever
    // needs the old addresses must keep a copy. A negative height moves nothing.
    for (int i = 0; i < 3; ++i)
    {
        src[i] = SamplePlane<const T>{src[i], srcStep}.GetRow(std::max(height, 0), width);
        dst[i] = SamplePlane<T>{dst[i], dstStep}.GetRow(std::max(height, 0), width);
    }
    return true;
}

// The coefficients carry the scale that the shift removes: a row of 77, 150 and 29 adds up to 256,
// so with a shift of 8 a grey of 100 stays 100.
template <class T>
bool ApplyIntegerMatrix(const T* src[3], T* dst[3], const int matrix[3][3], unsigned int shift, int width,
                        int height, int srcStep, int dstStep)
{
    return ApplyMatrix(src, dst, matrix, width, height, srcStep, dstStep,
                       [bits = shift % 32](int sum) { return Saturate<T>(sum >> bits); });
}

template <class T>
bool ApplyMatrixAndTable(const T* src[3], T* dst[3], const int matrix[3][3], unsigned int shift, const T* lut,
                         T low, T high, int width, int height, int srcStep, int dstStep)
{
    // std::clamp needs ordered limits, and the table is read for every sample.
    if (!lut || low > high) return false;
    return ApplyMatrix(src, dst, matrix, width, height, srcStep, dstStep, [=, bits = shift % 32](int sum) {
        // The table starts at low and must hold high - low + 1 entries. With limits 16 and 235 a
        // shifted sum of 300 is held at 235 and reads entry 219, the last.
        return lut[std::clamp<int>(sum >> bits, low, high) - low];
    });
}

constexpr int kFractionBits = 20;

/// The product with that many fraction bits, rounded by itself: the sums of colours rely on it.
[[gnu::always_inline]] inline int Multiply(int sample, float coefficient)
{
    // A byte shifted by 20 bits stays below 2 to the power of 28 and is exact in a float, as it
    // has only eight significant bits.
    const float product = static_cast<float>(sample << kFractionBits) * coefficient;
    return static_cast<int>(product + (product < 0 ? -0.5f : 0.5f));
}

// The offset is added after the shift and puts colourless samples at 128. Pure red of 255 times
// -0.147 is -37.485, which the shift rounds down to -38, giving 90; times 0.615 it gives 156 + 128
// = 284, which is why Saturate is needed.
struct FromRGB
{
    float r, g, b;
    int offset;

    std::uint8_t operator()(int red, int green, int blue) const
    {
        const int sum = Multiply(red, r) + Multiply(green, g) + Multiply(blue, b);
        return Saturate<std::uint8_t>((sum >> kFractionBits) + offset);
    }
};

// Takes the offset of 128 off both colour samples before weighting them. A luma of 100 and a
// redness of 138 at 1.14 add 11.4, rounded down, and give 111; a redness of 118 gives 88.
struct FromYUV
{
    float u, v;

    std::uint8_t operator()(int luma, int blueness, int redness) const
    {
        const int sum = Multiply(blueness - 128, u) + Multiply(redness - 128, v);
        return Saturate<std::uint8_t>(luma + (sum >> kFractionBits));
    }
};

// A higher alpha favours src1, and without an alpha plane the target becomes a copy of src2. src1
// is required even then.
template <class T>
bool Blend(const T* src1, const T* src2, const std::uint8_t* alpha, T* dst, int width, int height,
           int src1Step, int src2Step, int alphaStep, int dstStep)
{
    if (!src1) return false;
    if (!alpha) return TransformPlane(src2, dst, width, height, src2Step, dstStep, [](T b) { return b; });
    return ForEachSample(
        width, height,
        [](T a, T b, std::uint8_t weight, T& result) {
            // 128 rounds the division by 256. For samples 200 and 100 a weight of 128 gives 150,
            // and a weight of 0 leaves b unchanged. The result lies between a and b, so the cast
            // loses nothing.
            result = static_cast<T>(b + (((a - b) * weight + 128) >> 8));
        },
        SamplePlane<const T>{src1, src1Step}, SamplePlane<const T>{src2, src2Step},
        SamplePlane<const std::uint8_t>{alpha, alphaStep}, SamplePlane<T>{dst, dstStep});
}

}  // namespace

bool ImageTools::ApplyMatrix8u(const std::uint8_t* src[3], std::uint8_t* dst[3], const int matrix[3][3],
                               unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return ApplyIntegerMatrix(src, dst, matrix, shift, width, height, srcStep, dstStep);
}

bool ImageTools::ApplyMatrix16s(const std::int16_t* src[3], std::int16_t* dst[3], const int matrix[3][3],
                                unsigned int shift, int width, int height, int srcStep, int dstStep) const
{
    return ApplyIntegerMatrix(src, dst, matrix, shift, width, height, srcStep, dstStep);
}

bool ImageTools::ApplyMatrixLUT8u(const std::uint8_t* src[3], std::uint8_t* dst[3], const int matrix[3][3],
                                  unsigned int shift, const std::uint8_t* lut, std::uint8_t low,
                                  std::uint8_t high, int width, int height, int srcStep, int dstStep) const
{
    return ApplyMatrixAndTable(src, dst, matrix, shift, lut, low, high, width, height, srcStep, dstStep);
}

bool ImageTools::ApplyMatrixLUT16s(const std::int16_t* src[3], std::int16_t* dst[3], const int matrix[3][3],
                                   unsigned int shift, const std::int16_t* lut, std::int16_t low,
                                   std::int16_t high, int width, int height, int srcStep, int dstStep) const
{
    return ApplyMatrixAndTable(src, dst, matrix, shift, lut, low, high, width, height, srcStep, dstStep);
}

bool ImageTools::ApplyMatrix32f(const float* src[3], float* dst[3], const float matrix[3][3], int width,
                                int height, int srcStep, int dstStep) const
{
    return ApplyMatrix(src, dst, matrix, width, height, srcStep, dstStep, [](float sum) { return sum; });
}

bool ImageTools::RGB2YUVConversion8u(const std::uint8_t* src[3], std::uint8_t* dst[3], int width, int height,
                                     int srcStep, int dstStep) const
{
    return TransformColors(
        src, dst, width, height, srcStep, dstStep,
        std::array{FromRGB{0.299f, 0.587f, 0.114f, 0}, FromRGB{-0.147f, -0.289f, 0.436f, 128},
                   FromRGB{0.615f, -0.515f, -0.100f, 128}});
}

bool ImageTools::YUV2RGBConversion8u(const std::uint8_t* src[3], std::uint8_t* dst[3], int width, int height,
                                     int srcStep, int dstStep) const
{
    return TransformColors(src, dst, width, height, srcStep, dstStep,
                           std::array{FromYUV{0, 1.14f}, FromYUV{-0.394f, -0.581f}, FromYUV{2.032f, 0}});
}

bool ImageTools::RGB2YConversion8u(const std::uint8_t* src[3], std::uint8_t* dst, int width, int height,
                                   int srcStep, int dstStep) const
{
    using Source = SamplePlane<const std::uint8_t>;
    // Only the array is tested here, because its entries are read to build the planes.
    return src && ForEachSample(
                      width, height,
                      [](int r, int g, int b, std::uint8_t& y) {
                          // The weights add up to 255, so the sum stays below 65536 and the
                          // shifted value fits a byte; white gives 254.
                          y = static_cast<std::uint8_t>((76 * r + 150 * g + 29 * b) >> 8);
                      },
                      Source{src[0], srcStep}, Source{src[1], srcStep}, Source{src[2], srcStep},
                      SamplePlane<std::uint8_t>{dst, dstStep});
}

bool ImageTools::BlendFilter8u(const std::uint8_t* src1, const std::uint8_t* src2, const std::uint8_t* alpha,
                               std::uint8_t* dst, int width, int height, int src1Step, int src2Step,
                               int alphaStep, int dstStep) const
{
    return Blend(src1, src2, alpha, dst, width, height, src1Step, src2Step, alphaStep, dstStep);
}

bool ImageTools::BlendFilter16s(const std::int16_t* src1, const std::int16_t* src2, const std::uint8_t* alpha,
                                std::int16_t* dst, int width, int height, int src1Step, int src2Step,
                                int alphaStep, int dstStep) const
{
    return Blend(src1, src2, alpha, dst, width, height, src1Step, src2Step, alphaStep, dstStep);
}

bool ImageTools::Flip8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                        const FlipType& type, int srcStep, int dstStep) const
{
    if (type == FlipType::FlipNone)
        return TransformPlane(src, dst, width, height, srcStep, dstStep, std::identity());
    const SamplePlane<const std::uint8_t> from{src, srcStep};
    const SamplePlane<std::uint8_t> to{dst, dstStep};
    // Rows and samples change places, so writing into the source would destroy samples still to be
    // read. A plain copy has left the method before this test.
    if (!src || !dst || type < FlipType::FlipNone || type > FlipType::FlipBoth || width < 1 || height < 1 ||
        !AreApart(to.GetExtent(width, height), from.GetExtent(width, height)))
        return false;
    const bool upsideDown = type == FlipType::FlipVertical || type == FlipType::FlipBoth;
    const bool mirrored = type == FlipType::FlipHorizontal || type == FlipType::FlipBoth;
    for (int y = 0; y < height; ++y)
    {
        const std::uint8_t* row = from.GetRow(y, width);
        // With four rows the first source row goes to row 3 and the last to row 0.
        std::uint8_t* target = to.GetRow(upsideDown ? height - 1 - y : y, width);
        if (mirrored)
            std::reverse_copy(row, row + width, target);
        else
            std::copy_n(row, width, target);
    }
    return true;
}
