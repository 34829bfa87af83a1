/*
 * Declares a set of ImageTools whose overrides replace part of the operations, while others, such
 * as MeanPixels8u, CountPixelsInRange8u and the ResizeWithROI methods, stay with the base class.
 * The class has no data members and its methods are const, so an object carries no state from one
 * call to the next. Images are passed as a pointer to the first sample, a size in samples and a
 * step in bytes from row to row. The bool result has to be checked, since a failed call can leave
 * its outputs unwritten.
 */
#pragma once

#include <Vyk/PixelProcessing/ImageTools/ImageTools.h>

/// The tools that the process shares by default. They differ from the portable ones in how they round and in
/// what they call a vertical flip, and they can fill regions and remap.
class ImageToolsIPP : public ImageTools
{
public:
    std::string GetVersion() const override;
    std::string GetName() const override;
    // Lets a caller that holds only an ImageTools reference find out which set of rules applies,
    // for example for rounding.
    ImplementationType GetImplementationType() const override;
    bool MeanFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, int kernelSize,
                      int srcStep, int dstStep) const override;
    bool MeanFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height, int kernelSize,
                       int srcStep, int dstStep) const override;
    bool MeanFilter32f(const float* src, float* dst, int width, int height, int kernelSize, int srcStep,
                       int dstStep) const override;
    bool GradientFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, int kernelSize,
                          int srcStep, int dstStep) const override;
    bool GradientFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height, int kernelSize,
                           int srcStep, int dstStep) const override;
    bool ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             const int* kernel, int kernelWidth, int kernelHeight, int divisor, int anchorX,
                             int anchorY, int srcStep, int dstStep) const override;
    bool ConvolutionFilter8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height,
                             const float* kernel, int kernelWidth, int kernelHeight, int anchorX, int anchorY,
                             int srcStep, int dstStep, bool rounding) const override;
    bool ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              const int* kernel, int kernelWidth, int kernelHeight, int divisor, int anchorX,
                              int anchorY, int srcStep, int dstStep) const override;
    bool ConvolutionFilter16s(const std::int16_t* src, std::int16_t* dst, int width, int height,
                              const float* kernel, int kernelWidth, int kernelHeight, int anchorX,
                              int anchorY, int srcStep, int dstStep, bool rounding) const override;
    // Gives the same numbers as the base class but logs a failure. A null source or an empty size
    // returns false with mean and variance at 0. The 16-bit variant is not overridden and so fails
    // without a message from this class.
    bool MeanVariancePixels8u(const std::uint8_t* src, int width, int height, float& mean, float& variance,
                              int step) const override;
    bool MeanVariancePixels32f(const float* src, int width, int height, float& mean, float& variance,
                               int step) const override;
    // Does not demand a power of two for binCount, as the base class does, which takes only 4, 8,
    // 16 and so on up to 256 for bytes.
    bool Histogram8u(const std::uint8_t* src, int width, int height, int binCount, unsigned int* histogram,
                     int step) const override;
    bool Histogram16s(const std::int16_t* src, int width, int height, int binCount, unsigned int* histogram,
                      int step) const override;
    // Both limits count as outside: a sample equal to low becomes lowValue and one equal to high
    // becomes highValue. With low 50 and high 200 the samples 51 to 199 are kept.
    bool Saturate8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, std::uint8_t low,
                    std::uint8_t high, std::uint8_t lowValue, std::uint8_t highValue, int srcStep,
                    int dstStep) const override;
    // The same rule for signed samples. To limit one side only, pass 32767 as low or -32768 as
    // high; such a limit wraps around and replaces nothing.
    bool Saturate16s(const std::int16_t* src, std::int16_t* dst, int width, int height, std::int16_t low,
                     std::int16_t high, std::int16_t lowValue, std::int16_t highValue, int srcStep,
                     int dstStep) const override;
    // Expects values already on the scale of the target, so 200.7 gives 200. Values from 0 to 1
    // belong in NormalizeInverse, which multiplies by 255 first.
    bool Convert32f8u(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                      int dstStep) const override;
    bool Convert32f16s(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                       int dstStep) const override;
    // Swaps FlipVertical and FlipHorizontal before it calls the base class, so the same type
    // mirrors along the other axis there. Code that changes between the two classes has to take
    // this into account.
    bool Flip8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, const FlipType& type,
                int srcStep, int dstStep) const override;
    // The shift divides the product by a power of two, so a factor of 1.5 can be given as value 3
    // with a shift of 1. A shift of 0 leaves the product unscaled.
    bool MultiplyConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                            unsigned int shift, int width, int height, int srcStep,
                            int dstStep) const override;
    bool MultiplyConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value,
                             unsigned int shift, int width, int height, int srcStep,
                             int dstStep) const override;
    bool AddConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value, unsigned int shift,
                       int width, int height, int srcStep, int dstStep) const override;
    bool AddConstant16s(const std::int16_t* src, std::int16_t* dst, std::int16_t value, unsigned int shift,
                        int width, int height, int srcStep, int dstStep) const override;
    // Takes value from the sample, not the sample from value.
    bool SubtractConstant8u(const std::uint8_t* src, std::uint8_t* dst, std::uint8_t value,
                            unsigned int shift, int width, int height, int srcStep,
                            int dstStep) const override;
    // The single step serves for reading and writing, and the original samples are lost.
    bool AddConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift, int width,
                              int height, int step) const override;
    bool AddConstant16sInPlace(std::int16_t* srcDst, std::int16_t value, unsigned int shift, int width,
                               int height, int step) const override;
    bool SubtractConstant8uInPlace(std::uint8_t* srcDst, std::uint8_t value, unsigned int shift, int width,
                                   int height, int step) const override;
    // Fills the area around the seed with 255 and returns its bounding box, whose right and bottom
    // edges are inclusive. A seed outside the image or a null image gives false and the box of the
    // whole image. For a size that is empty or too large the four outputs are not written at all,
    // so they should not be read after a failure.
    bool FloodFill8u(std::uint8_t* image, int width, int height, int step, int seedX, int seedY, int& left,
                     int& top, int& right, int& bottom) const override;
    // The two maps are float planes with steps of their own, in addition to those of source and
    // target; one width and height is handed over for the images.
    bool ReMap8u(const std::uint8_t* src, const float* xMap, const float* yMap, std::uint8_t* dst, int width,
                 int height, const InterpolationType& interpolation, int srcStep, int xMapStep, int yMapStep,
                 int dstStep) const override;
    bool ReMap16u(const std::uint16_t* src, const float* xMap, const float* yMap, std::uint16_t* dst,
                  int width, int height, const InterpolationType& interpolation, int srcStep, int xMapStep,
                  int yMapStep, int dstStep) const override;
    bool ReMap32f(const float* src, const float* xMap, const float* yMap, float* dst, int width, int height,
                  const InterpolationType& interpolation, int srcStep, int xMapStep, int yMapStep,
                  int dstStep) const override;
    // Maps 32767 to about 1 and -32768 to slightly below -1. An empty size returns false.
    bool Normalize(const std::int16_t* src, float* dst, int width, int height, int srcStep,
                   int dstStep) const override;
    bool Normalize(const std::uint8_t* src, float* dst, int width, int height, int srcStep,
                   int dstStep) const override;
    // Rounds to the nearest sample value, where the base class cuts off: 0.5 gives 16384 here and
    // 16383 there.
    bool NormalizeInverse(const float* src, std::int16_t* dst, int width, int height, int srcStep,
                          int dstStep) const override;
    bool NormalizeInverse(const float* src, std::uint8_t* dst, int width, int height, int srcStep,
                          int dstStep) const override;
};
