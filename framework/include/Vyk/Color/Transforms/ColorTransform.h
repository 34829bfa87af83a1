#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>
#include <memory>
#include <vector>

class ICCTransformCache;
class VYKColorManagementProfile;
class VYKImage;
enum class VYKColorManagementAPI_ID : std::int32_t;

namespace Vyk
{
class PixelData;
}

/// The pixels on one side of a transform.
struct ColorProfileInfo
{
    std::shared_ptr<const VYKColorManagementProfile> profile;
    Vyk::SampleType sampleType = Vyk::kSampleTypeUnknown;
    Vyk::SampleLayout sampleLayout = Vyk::kSampleLayoutUnknown;
};

/// The rendering intents of ICC.
enum class RenderingIntent : std::int32_t
{
    Perceptual = 0,
    RelativeColorimetric = 1,
    Saturation = 2,
    AbsoluteColorimetric = 3,
};

enum class ApplySoftProofing : bool
{
    No,
    Yes,
};

/// Converts pixels between two colour spaces. The transform cache hands them out; any number of threads may
/// use one.
///
/// Each pixel goes through the curves, matrices and tables of the profiles themselves, so the result is as
/// exact as they are.
class VYK_API VYKColorManagementTransform
{
public:
    enum class CompensateBlackPoint : bool
    {
        No,
        Yes,
    };
    enum class SimulatePaperAndInk : bool
    {
        No,
        Yes,
    };
    enum class InParallel : bool
    {
        No,
        Yes,
    };

    VYKColorManagementTransform(const VYKColorManagementTransform&) = delete;
    VYKColorManagementTransform& operator=(const VYKColorManagementTransform&) = delete;
    virtual ~VYKColorManagementTransform();

    /// With soft proofing, the output is the printer and the result is for the display.
    virtual bool Create(const ColorProfileInfo& inputInfo, const ColorProfileInfo& outputInfo,
                        const ColorProfileInfo& displayInfo, RenderingIntent renderingIntent,
                        CompensateBlackPoint blackPointCompensation, ApplySoftProofing applySoftProofing,
                        SimulatePaperAndInk softProofingPaperAndInk) = 0;
    virtual bool IsReady() const = 0;

    // One pixel of three samples, in place. Signed samples go from 0 to 32767.
    virtual bool DoTransform(unsigned short& c0, unsigned short& c1, unsigned short& c2) const = 0;
    virtual bool DoTransform(short& c0, short& c1, short& c2) const = 0;
    virtual bool DoTransform(unsigned char& c0, unsigned char& c1, unsigned char& c2) const = 0;

    // Whole images of one size, with the transform's types and layouts.
    virtual bool Transform(const Vyk::PixelData& input, Vyk::PixelData& output) const = 0;
    virtual bool Transform(const VYKImage& input, VYKImage& output) const = 0;

    /// The same for any images whose pixels have the size that the transform expects.
    virtual bool DoTransform(const VYKImage* input, VYKImage* output) const = 0;

    /// Pixels of three signed samples. Extra samples of the input are skipped, those of the output kept.
    virtual bool TransformInterlacedArray(const short* input, int inputExtraChannels, short* output,
                                          int outputExtraChannels, int pixelCount) const = 0;

    /// The same for long arrays, with little further memory.
    bool TransformArrayLowMem(const std::vector<short>& input, int inputExtraChannels,
                              std::vector<short>& output, int outputExtraChannels, int pixelCount,
                              InParallel inParallel) const;

    /// Fills a table of gridSize^3 interlaced pixels, the red values of a row in sequence. Strides are in
    /// bytes.
    bool Fill3DLut(unsigned int gridSize, Vyk::SampleType sampleType, Vyk::SampleLayout sampleLayout,
                   unsigned int rowStride, unsigned int sliceStride, void* buffer) const;

    /// The display's layout for soft proofing.
    Vyk::SampleLayout GetOutputSampleLayout() const { return outputSampleLayout_; }

protected:
    VYKColorManagementTransform() = default;

    Vyk::SampleType inputSampleType_ = Vyk::kSampleTypeUnknown;
    Vyk::SampleLayout inputSampleLayout_ = Vyk::kSampleLayoutUnknown;
    Vyk::SampleType outputSampleType_ = Vyk::kSampleTypeUnknown;
    Vyk::SampleLayout outputSampleLayout_ = Vyk::kSampleLayoutUnknown;

private:
    friend class ICCTransformCache;

    /// A transform that is still to be created; null for an unknown engine.
    static std::unique_ptr<VYKColorManagementTransform> GetNewInstance(VYKColorManagementAPI_ID api);
};
