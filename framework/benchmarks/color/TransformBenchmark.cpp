/*
 * Times an sRGB to Adobe RGB conversion through the framework's transform against a direct Little
 * CMS call on as many pixels. Profiles, transforms and images are made before CompareTimes starts,
 * so its two callbacks hold nothing but the conversion. Our side runs in the sample type, layout
 * and thread count of the benchmark's arguments. The other side reads interlaced, unsigned samples
 * whatever the arguments say.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>

#include "Support/Ratio.h"

#include <cstdint>
#include <random>

#include <lcms2.h>

using namespace Vyk;

namespace
{

constexpr int kWidth = 6000, kHeight = 4000;

/// A colour gradient with noise: flat images flatter engines that remember the last pixel.
PixelData MakePhotograph(SampleType type, SampleLayout layout)
{
    PixelData image(type, layout, kWidth, kHeight, "");
    // The fixed seed gives the same picture for the same type and layout in each call.
    std::minstd_rand random(1);
    const int bytes = image.NumBitsPerSample() / 8;
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int y = 0; y < kHeight; ++y)
        {
            auto* row =
                static_cast<std::uint8_t*>(image.Buffer(plane)) + std::ptrdiff_t{y} * image.RowStride();
            // The loop fills bytes, not samples. The mask keeps each byte below 128, so the
            // largest 16-bit sample is 0x7F7F and a signed one is never negative. The gradient
            // starts again where the sum reaches 128.
            for (int i = 0; i < kWidth * image.PixelStride(); ++i)
                row[i] = static_cast<std::uint8_t>((y / 20 + i / (bytes * 100) + random() % 16) & 0x7F);
        }
    return image;
}

/// Sample type and layout, worker threads.
void ConvertPhotograph(benchmark::State& state)
{
    const auto type = static_cast<SampleType>(state.range(0));
    const auto layout = static_cast<SampleLayout>(state.range(1));
    // Declared before the transform and the images, so it is destroyed after them.
    const ScopedFramework framework(static_cast<unsigned>(state.range(2)));
    const auto lcms = VYKColorManagementAPI_ID::LCMS;
    const auto from = VYKColorManagementProfile::Create_FromID(VYKColorManagementProfileID::sRGB, lcms);
    const auto to = VYKColorManagementProfile::Create_FromID(VYKColorManagementProfileID::AdobeRGB, lcms);
    const auto transform =
        ICCTransformCache::GetTransform({from, type, layout}, {to, type, layout}, RenderingIntent::Perceptual,
                                        VYKColorManagementTransform::CompensateBlackPoint::No);
    const PixelData input = MakePhotograph(type, layout);
    // Filling the output too means that its memory has been touched before the clock starts.
    PixelData output = MakePhotograph(type, layout);

    // The same number of pixels in the format that is the fastest for Little CMS.
    const SampleType directType = type == kSampleType8u ? kSampleType8u : kSampleType16u;
    const PixelData directInput = MakePhotograph(directType, kSampleLayoutRGB_Interlaced);
    PixelData directOutput = MakePhotograph(directType, kSampleLayoutRGB_Interlaced);
    const cmsUInt32Number format = type == kSampleType8u ? TYPE_RGB_8 : TYPE_RGB_16;
    // Opened anew, for the library's own profiles make Little CMS faster.
    const auto open = [](VYKColorManagementProfileID id) {
        const auto [data, size] = GetHardCodedICCProfile(id);
        return cmsOpenProfileFromMem(data, static_cast<cmsUInt32Number>(size));
    };
    const cmsHPROFILE directFrom = open(VYKColorManagementProfileID::sRGB);
    const cmsHPROFILE directTo = open(VYKColorManagementProfileID::AdobeRGB);
    // Flags of 0 do not ask for black point compensation, as the transform above does not.
    cmsHTRANSFORM direct = cmsCreateTransform(directFrom, format, directTo, format, INTENT_PERCEPTUAL, 0);
    CompareTimes(
        state, [&] { transform->Transform(input, output); },
        [&] {
            // The strides are in bytes. The two zeros are the distances between planes, which
            // interlaced samples do not have.
            cmsDoTransformLineStride(direct, directInput.Buffer(0), directOutput.Buffer(0), kWidth, kHeight,
                                     directInput.RowStride(), directOutput.RowStride(), 0, 0);
        });
    cmsDeleteTransform(direct);
    cmsCloseProfile(directFrom);
    cmsCloseProfile(directTo);
}

BENCHMARK(ConvertPhotograph)
    ->ArgNames({"type", "layout", "threads"})
    ->ArgsProduct({{kSampleType8u, kSampleType16u, kSampleType16s},
                   {kSampleLayoutRGB_Interlaced, kSampleLayoutRGB_Planar},
                   {1, 8}})
    ->UseManualTime()
    ->Iterations(5)
    ->Unit(benchmark::kMillisecond);

}  // namespace
