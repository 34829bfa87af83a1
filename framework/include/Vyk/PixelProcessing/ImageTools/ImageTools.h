#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <memory>
#include <string>

namespace Vyk
{
class Rect;
}

struct ResizeWithROIPreparedData;

/// Operations on single planes of samples. The objects have no state, so threads may share one.
///
/// A plane is its first sample, its size, and the bytes from one row to the next; a step shorter than a row
/// means that the rows follow each other without gaps. The destination may be a source unless told otherwise.
/// Results keep to the range of their type. Without a buffer that it needs, an operation returns false.
class VYK_API ImageTools
{
public:
    enum class ImplementationType : std::int32_t
    {
        Portable = 0,
        IPP = 1,
    };

    enum class FilterType : std::int32_t
    {
        Min = 0,
        Max = 1,
        Mean = 2,
        Gradient = 3,  ///< the largest sample minus the smallest
        Opening = 4,
        Closing = 5,
        Median = 6,
    };

    enum class FlipType : std::int32_t
    {
        FlipNone = 0,
        FlipVertical = 1,
        FlipHorizontal = 2,
        FlipBoth = 3,
    };

    enum class InterpolationType : std::int32_t
    {
        Nearest = 1,
        Linear = 2,
        Cubic = 4,
    };

    enum class AntialiasingType : std::int32_t
    {
        None = 0,
        Antialiasing = 1,
    };

    ImageTools() = default;
    ImageTools(const ImageTools&) = default;
    ImageTools& operator=(const ImageTools&) = default;
    virtual ~ImageTools();

    /// The caller owns the result, which is null for an unknown type. The flag has no effect: the colour
    /// conversions need no tables.
    static const ImageTools* Create(ImplementationType type, const bool& prefillColourTables);

    static ImplementationType GetBestImplementationType();
    static ImplementationType GetDefaultImplementationType();
    static bool IsImplementationAvailable(ImplementationType type);

    // The second source shows through where alpha, 0 to 255, is low. Without alpha it is copied.

    virtual bool BlendFilter8u(const std::uint8_t* src1, const std::uint8_t* src2, const std::uint8_t* alpha,
                               std::uint8_t* dst, int width, int height, int src1Step, int src2Step,
                               int alphaStep, int dstStep) const;
    virtual bool BlendFilter16s(const std::int16_t* src1, const std::int16_t* src2, const std::uint8_t* alpha,
                                std::int16_t* dst, int width, int height, int src1Step, int src2Step,
                                int alphaStep, int dstStep) const;

    /// Adds two planes. All steps must be positive.
    virtual bool AddC1(const float* src1, int src1Step, const float* src2, int src2Step, float* dst,
                       int dstStep, int width, int height) const;

    virtual std::string GetVersion() const = 0;
    virtual std::string GetName() const = 0;
    virtual ImplementationType GetImplementationType() const = 0;
    virtual std::string GetLibraryType() const;

    // Filters over a square window, into another buffer. A window of even size reaches further to the right
    // and down, and its median is the upper one. Where the window leaves the plane the source is copied, and
    // the gradient is 0. The portable tools cut the fraction of a mean off; the others round it and take only
    // the sizes 3 and 5.

    virtual bool MeanFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const;
    virtual bool MeanFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                               int kernelSize, int srcStep, int dstStep) const;
    virtual bool MinFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             int kernelSize, int srcStep, int dstStep) const;
    virtual bool MinFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const;
    virtual bool MinFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                              int srcStep, int dstStep) const;
    virtual bool MaxFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             int kernelSize, int srcStep, int dstStep) const;
    virtual bool MaxFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              int kernelSize, int srcStep, int dstStep) const;
    virtual bool MaxFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                              int srcStep, int dstStep) const;
    virtual bool MeanFilter32f(const float* src, float* dst, int width, int height, int kernelSize,
                               int srcStep, int dstStep) const;
    virtual bool MedianFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                int kernelSize, int srcStep, int dstStep) const;
    virtual bool MedianFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                 int kernelSize, int srcStep, int dstStep) const;
    virtual bool GradientFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                  int kernelSize, int srcStep, int dstStep) const;
    virtual bool GradientFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                   int kernelSize, int srcStep, int dstStep) const;

    // Convolve into another buffer. The window begins anchorX columns to the left and anchorY rows above its
    // sample; an anchor outside the kernel means its centre. Where the window leaves the plane the source is
    // copied. A divisor of 0 counts as 1. Only the portable tools refuse a negative divisor and can do
    // without rounding.

    virtual bool ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                     const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                     int anchorX, int anchorY, int srcStep, int dstStep) const;
    virtual bool ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                                     const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                     int anchorY, int srcStep, int dstStep, bool rounding) const;
    virtual bool ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                      const int* kernel, int kernelWidth, int kernelHeight, int divisor,
                                      int anchorX, int anchorY, int srcStep, int dstStep) const;
    virtual bool ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                                      const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                                      int anchorY, int srcStep, int dstStep, bool rounding) const;

    // Colours lie in three planes.

    virtual bool RGB2YUVConversion8u(const std::uint8_t* src[3], std::uint8_t* dst[3], int width, int height,
                                     int srcStep, int dstStep) const;
    virtual bool YUV2RGBConversion8u(const std::uint8_t* src[3], std::uint8_t* dst[3], int width, int height,
                                     int srcStep, int dstStep) const;
    virtual bool RGB2YConversion8u(const std::uint8_t* src[3], std::uint8_t* dst, int width, int height,
                                   int srcStep, int dstStep) const;

    /// Bounds are inclusive. -1 when there are no samples to look at or no value lies between them.
    virtual int CountPixelsInRange8u(const std::uint8_t* src, int width, int height, int low, int high,
                                     int step) const;

    // 0 for an empty plane.

    virtual float MeanPixels8u(const std::uint8_t* src, int width, int height, int step) const;
    virtual float MeanPixels16s(const std::int16_t* src, int width, int height, int step) const;

    virtual bool MeanVariancePixels8u(const std::uint8_t* src, int width, int height, float& mean,
                                      float& variance, int step) const;
    virtual bool MeanVariancePixels16s(const std::int16_t* src, int width, int height, float& mean,
                                       float& variance, int step) const;
    virtual bool MeanVariancePixels32f(const float* src, int width, int height, float& mean, float& variance,
                                       int step) const;

    // Count the samples from 0 on in bins of equal width. The portable tools take powers of two from 4 on as
    // number of bins, and count negative samples in the first.

    virtual bool Histogram8u(const std::uint8_t* src, int width, int height, int binCount,
                             unsigned int* histogram, int step) const;
    virtual bool Histogram16s(const std::int16_t* src, int width, int height, int binCount,
                              unsigned int* histogram, int step) const;

    // Resize in parts: prepare once, ask which part of the input a part of the output needs, then make that
    // part. Buffers begin where pixel (0, 0) of the whole image is or would be; only the parts need memory.

    virtual bool PrepareResizeWithROI8u(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                        InterpolationType interpolation, AntialiasingType antialiasing,
                                        std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const;
    virtual bool ComputeResizeInputROI8u(const Vyk::Rect& outputROI,
                                         const ResizeWithROIPreparedData& prepared,
                                         Vyk::Rect& inputROI) const;
    virtual bool ResizeWithROI8u(const std::uint8_t* src, std::uint8_t* dst, int inputWidth, int inputHeight,
                                 int outputWidth, int outputHeight, const Vyk::Rect& inputROI,
                                 const Vyk::Rect& outputROI, InterpolationType interpolation,
                                 AntialiasingType antialiasing, int srcStep, int dstStep,
                                 const ResizeWithROIPreparedData* prepared) const;
    virtual bool PrepareResizeWithROI16s(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                         InterpolationType interpolation, AntialiasingType antialiasing,
                                         std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const;
    virtual bool ComputeResizeInputROI16s(const Vyk::Rect& outputROI,
                                          const ResizeWithROIPreparedData& prepared,
                                          Vyk::Rect& inputROI) const;
    virtual bool ResizeWithROI16s(const std::int16_t* src, std::int16_t* dst, int inputWidth, int inputHeight,
                                  int outputWidth, int outputHeight, const Vyk::Rect& inputROI,
                                  const Vyk::Rect& outputROI, InterpolationType interpolation,
                                  AntialiasingType antialiasing, int srcStep, int dstStep,
                                  const ResizeWithROIPreparedData* prepared) const;
    virtual bool PrepareResizeWithROI32f(int inputWidth, int inputHeight, int outputWidth, int outputHeight,
                                         InterpolationType interpolation, AntialiasingType antialiasing,
                                         std::shared_ptr<const ResizeWithROIPreparedData>& prepared) const;
    virtual bool ComputeResizeInputROI32f(const Vyk::Rect& outputROI,
                                          const ResizeWithROIPreparedData& prepared,
                                          Vyk::Rect& inputROI) const;
    virtual bool ResizeWithROI32f(const float* src, float* dst, int inputWidth, int inputHeight,
                                  int outputWidth, int outputHeight, const Vyk::Rect& inputROI,
                                  const Vyk::Rect& outputROI, InterpolationType interpolation,
                                  AntialiasingType antialiasing, int srcStep, int dstStep,
                                  const ResizeWithROIPreparedData* prepared) const;

    // Samples up to low become lowValue, those from high on highValue.

    virtual bool Saturate8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                            std::uint8_t low, std::uint8_t high, std::uint8_t lowValue,
                            std::uint8_t highValue, int srcStep, int dstStep) const;
    virtual bool Saturate16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                             std::int16_t low, std::int16_t high, std::int16_t lowValue,
                             std::int16_t highValue, int srcStep, int dstStep) const;
    virtual bool SaturateInPlace8u(std::uint8_t* srcDst, int width, int height, std::uint8_t low,
                                   std::uint8_t high, std::uint8_t lowValue, std::uint8_t highValue,
                                   int step) const;
    virtual bool SaturateInPlace16s(std::int16_t* srcDst, int width, int height, std::int16_t low,
                                    std::int16_t high, std::int16_t lowValue, std::int16_t highValue,
                                    int step) const;

    virtual bool Add16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst, int width,
                        int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Add16s(const std::int16_t* src, std::int16_t* srcDst, int width, int height, int srcStep,
                        int srcDstStep) const;

    virtual bool Convert8u32f(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                              int dstStep) const;
    virtual bool Convert32f8u(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                              int dstStep) const;
    virtual bool Convert32f16s(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                               int dstStep) const;

    virtual bool Max2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                               int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Max2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Min2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                               int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Min2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Min2Buffers32f(const float* src1, const float* src2, float* dst, int width, int height,
                                int src1Step, int src2Step, int dstStep) const;
    virtual bool MinMax2Buffers8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dstMin,
                                  std::uint8_t* dstMax, int width, int height, int src1Step, int src2Step,
                                  int dstMinStep, int dstMaxStep) const;
    virtual bool MinMax2Buffers16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dstMin,
                                   std::int16_t* dstMax, int width, int height, int src1Step, int src2Step,
                                   int dstMinStep, int dstMaxStep) const;

    /// The portable tools turn the image upside down for FlipVertical, the others for FlipHorizontal. The
    /// destination must be another buffer.
    virtual bool Flip8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                        const FlipType& type, int srcStep, int dstStep) const;

    virtual bool Add8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst, int width,
                       int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool AbsoluteDifference8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst,
                                      int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool AbsoluteDifference16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                                       int width, int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Substract8u(const std::uint8_t* src1, const std::uint8_t* src2, std::uint8_t* dst, int width,
                             int height, int src1Step, int src2Step, int dstStep) const;
    virtual bool Substract16s(const std::int16_t* src1, const std::int16_t* src2, std::int16_t* dst,
                              int width, int height, int src1Step, int src2Step, int dstStep) const;

    // The result is divided by 2 to the power of shift. The portable tools cut its fraction off and, in
    // place, divide the constant instead; the others round.

    virtual bool MultiplyConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                    unsigned int shift, int width, int height, int srcStep,
                                    int dstStep) const;
    virtual bool MultiplyConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                     unsigned int shift, int width, int height, int srcStep,
                                     int dstStep) const;
    virtual bool AddConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                               unsigned int shift, int width, int height, int srcStep, int dstStep) const;
    virtual bool AddConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                                unsigned int shift, int width, int height, int srcStep, int dstStep) const;
    virtual bool SubtractConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                                    unsigned int shift, int width, int height, int srcStep,
                                    int dstStep) const;
    virtual bool AddConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift, int width,
                                      int height, int step) const;
    virtual bool AddConstant16sInPlace(std::int16_t* srcDst, std::int16_t value, unsigned int shift,
                                       int width, int height, int step) const;
    virtual bool SubtractConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift,
                                           int width, int height, int step) const;

    // Each row of the matrix makes one plane. The addresses in the arrays move on by all rows. With a table,
    // results between low and high are replaced by its entries, of which the first stands for low.

    virtual bool ApplyMatrix8u(const std::uint8_t* src[3], std::uint8_t* dst[3], const int matrix[3][3],
                               unsigned int shift, int width, int height, int srcStep, int dstStep) const;
    virtual bool ApplyMatrix16s(const std::int16_t* src[3], std::int16_t* dst[3], const int matrix[3][3],
                                unsigned int shift, int width, int height, int srcStep, int dstStep) const;
    virtual bool ApplyMatrixLUT8u(const std::uint8_t* src[3], std::uint8_t* dst[3], const int matrix[3][3],
                                  unsigned int shift, const std::uint8_t* lut, std::uint8_t low,
                                  std::uint8_t high, int width, int height, int srcStep, int dstStep) const;
    virtual bool ApplyMatrixLUT16s(const std::int16_t* src[3], std::int16_t* dst[3], const int matrix[3][3],
                                   unsigned int shift, const std::int16_t* lut, std::int16_t low,
                                   std::int16_t high, int width, int height, int srcStep, int dstStep) const;
    virtual bool ApplyMatrix32f(const float* src[3], float* dst[3], const float matrix[3][3], int width,
                                int height, int srcStep, int dstStep) const;

    /// Paints with 255 what has the value of the seed and is joined to it by edges, and tells the inclusive
    /// bounds of that. The portable tools cannot.
    virtual bool FloodFill8u(std::uint8_t* image, int width, int height, int step, int seedX, int seedY,
                             int& left, int& top, int& right, int& bottom) const;

    // Each sample of another buffer gets the source at the position that the maps hold for it. It stays as it
    // is for a position beyond the outermost samples. The portable tools cannot.

    virtual bool ReMap8u(const std::uint8_t* src, const float* xMap, const float* yMap, std::uint8_t* dst,
                         int width, int height, const InterpolationType& interpolation, int srcStep,
                         int xMapStep, int yMapStep, int dstStep) const;
    virtual bool ReMap16u(const std::uint16_t* src, const float* xMap, const float* yMap, std::uint16_t* dst,
                          int width, int height, const InterpolationType& interpolation, int srcStep,
                          int xMapStep, int yMapStep, int dstStep) const;
    virtual bool ReMap32f(const float* src, const float* xMap, const float* yMap, float* dst, int width,
                          int height, const InterpolationType& interpolation, int srcStep, int xMapStep,
                          int yMapStep, int dstStep) const;

    /// Multiplies two planes. All steps must be positive.
    virtual bool MultiplyC1(const float* src1, int src1Step, const float* src2, int src2Step, float* dst,
                            int dstStep, int width, int height) const;

    // Between samples and floats, where 1 stands for 255 or 32767. A step is below 1 or holds a row. The
    // portable tools cut the fraction off, the others round.

    virtual bool Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                           int dstStep) const;
    virtual bool Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                           int dstStep) const;
    virtual bool NormalizeInverse(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                                  int dstStep) const;
    virtual bool NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                                  int dstStep) const;

    // The guided filter smooths the input but keeps the edges of the guide. Rows follow each other without
    // gaps. The input becomes working storage, except for the filter that is guided by its input.

    virtual void GuidedFilter32f(float* input, const float* guide, float* output, int width, int height,
                                 int radius, float epsilon) const;
    virtual void SelfGuidedFilter32f(const float* input, float* output, int width, int height, int radius,
                                     float epsilon) const;
    virtual void SelfGuidedFilterComputeMeans32f(const float* input, float* meanA, float* meanB, int width,
                                                 int height, int radius, float epsilon) const;
    virtual void GuidedFilterComputeMeans32f(float* input, const float* guide, float* meanA, float* meanB,
                                             int width, int height, int radius, float epsilon) const;

    /// Leaves the margin of the output as it is.
    virtual void GuidedFilterApplyMeans32f(const float* guide, const float* meanA, const float* meanB,
                                           int width, int height, int margin, float* output) const;

    // Floats have no gradient and no median.

    bool ApplyFilter8u(FilterType type, const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                       int kernelSize, int srcStep, int dstStep) const;
    bool ApplyFilter16s(FilterType type, const std::int16_t* src, std::int16_t* dst, int width, int height,
                        int kernelSize, int srcStep, int dstStep) const;
    bool ApplyFilter32f(FilterType type, const float* src, float* dst, int width, int height, int kernelSize,
                        int srcStep, int dstStep) const;

    // An opening is the minimum filter and then the maximum filter, a closing the reverse. The buffer for
    // what lies between them may be null.

    bool OpeningFilter8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t* tmp, int width, int height,
                         int kernelSize, int srcStep, int dstStep, int tmpStep) const;
    bool OpeningFilter16s(const std::int16_t* src, std::int16_t* dst, std::int16_t* tmp, int width,
                          int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const;
    bool OpeningFilter32f(const float* src, float* dst, float* tmp, int width, int height, int kernelSize,
                          int srcStep, int dstStep, int tmpStep) const;
    bool ClosingFilter8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t* tmp, int width, int height,
                         int kernelSize, int srcStep, int dstStep, int tmpStep) const;
    bool ClosingFilter16s(const std::int16_t* src, std::int16_t* dst, std::int16_t* tmp, int width,
                          int height, int kernelSize, int srcStep, int dstStep, int tmpStep) const;
    bool ClosingFilter32f(const float* src, float* dst, float* tmp, int width, int height, int kernelSize,
                          int srcStep, int dstStep, int tmpStep) const;

    static std::string GetFilterName(FilterType type);

    /// 0 when CountPixelsInRange8u finds no range.
    float PercentagePixelsInRange8u(const std::uint8_t* src, int width, int height, int low, int high,
                                    int step) const;
};

/// The caller owns the result. Every type but the portable one gives the IPP tools.
VYK_API const ImageTools* CreateImageTools(ImageTools::ImplementationType type, bool prefillColourTables,
                                           bool downgrade);

/// The tools that the whole process shares.
VYK_API const ImageTools* GetImageToolsInstance();

/// Deletes the shared tools, which nobody may be using. The next call for them makes new ones.
VYK_API void ReleaseImageToolsInstance();
