/*
 * Wraps one Little CMS transform behind the general transform interface, for single pixels, pixel
 * data, images and interlaced arrays. A new object has no handle and both formats 0, so Create has
 * to succeed before IsReady can return true. The conversions are const and work with the handle,
 * the formats and the optional gray table that the object holds.
 */
#pragma once

#include <Vyk/Color/Transforms/ColorTransform.h>

#include "Color/Transforms/GrayTable.h"

#include <cstdint>
#include <optional>

/// A transform of Little CMS.
class VYKColorManagementTransformLCMS : public VYKColorManagementTransform
{
public:
    VYKColorManagementTransformLCMS() = default;
    ~VYKColorManagementTransformLCMS() override;

    bool Create(const ColorProfileInfo& inputInfo, const ColorProfileInfo& outputInfo,
                const ColorProfileInfo& displayInfo, RenderingIntent renderingIntent,
                CompensateBlackPoint blackPointCompensation, ApplySoftProofing applySoftProofing,
                SimulatePaperAndInk softProofingPaperAndInk) override;
    // Needs the handle and both formats; the gray table has no say in it.
    bool IsReady() const override { return transform_ && inputFormat_ != 0 && outputFormat_ != 0; }

    bool DoTransform(unsigned short& c0, unsigned short& c1, unsigned short& c2) const override;
    bool DoTransform(short& c0, short& c1, short& c2) const override;
    bool DoTransform(unsigned char& c0, unsigned char& c1, unsigned char& c2) const override;

    bool Transform(const Vyk::PixelData& input, Vyk::PixelData& output) const override;
    bool Transform(const VYKImage& input, VYKImage& output) const override;
    bool DoTransform(const VYKImage* input, VYKImage* output) const override;
    bool TransformInterlacedArray(const short* input, int inputExtraChannels, short* output,
                                  int outputExtraChannels, int pixelCount) const override;

private:
    struct Settings
    {
        std::uint32_t intent;
        std::uint32_t flags;
        bool paperAndInk;
    };

    bool CreateRegular(const ColorProfileInfo& input, const ColorProfileInfo& output,
                       const Settings& settings);
    bool CreateSoftProof(const ColorProfileInfo& input, const ColorProfileInfo& proof,
                         const ColorProfileInfo& display, const Settings& settings);

    // Takes an array of exactly three samples by reference, so one pixel can be converted in place
    // for each sample type.
    template <class Sample>
    bool TransformPixel(Sample (&samples)[3]) const;
    bool HasFormats(Vyk::SampleType inputType, Vyk::SampleLayout inputLayout, Vyk::SampleType outputType,
                    Vyk::SampleLayout outputLayout) const;
    bool TransformPixelData(const Vyk::PixelData& input, Vyk::PixelData& output) const;

    // A cmsHTRANSFORM, which is a void pointer too, so this header does without that of Little
    // CMS.
    void* transform_ = nullptr;
    std::optional<GrayTable> grayTable_;
    // 0 stands for no format yet, which IsReady relies on.
    std::uint32_t inputFormat_ = 0;
    std::uint32_t outputFormat_ = 0;
};
