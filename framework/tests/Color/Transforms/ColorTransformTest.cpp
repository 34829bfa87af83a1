/*
 * Compares the transforms handed out by ICCTransformCache with direct calls of Little CMS, with
 * the sRGB formula or with known values. Most comparisons start from RandomImage, run the
 * transform and flatten the result with Pack or read single samples from it. Other tests cover
 * alpha, refused input, lookup tables, soft proofing and the sharing of transforms. The cache
 * works only while a ScopedFramework lives, so each test creates one before it asks for a
 * transform. The two profiles at namespace scope are shared by the tests and do not depend on it.
 */
#include <Vyk/Color/Profiles/ColorManagementProfile.h>
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Color/Transforms/IccTransformCache.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Framework.h>

#include "Color/Profiles/CmykProfile.h"
#include "Color/Profiles/LcmsProfile.h"
#include "Color/Transforms/LcmsFormat.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstring>
#include <random>
#include <thread>

#include <gmock/gmock.h>
#include <lcms2.h>

using namespace Vyk;
using CompensateBlackPoint = VYKColorManagementTransform::CompensateBlackPoint;
using SimulatePaperAndInk = VYKColorManagementTransform::SimulatePaperAndInk;
using Profile = VYKColorManagementProfile::Pointer;

namespace
{

Profile BuiltIn(VYKColorManagementProfileID id)
{
    return VYKColorManagementProfile::Create_FromID(id, VYKColorManagementAPI_ID::LCMS);
}

// The ColorSpace is released on return, and callers pass temporary strings, so the profile has to
// stand without either of them.
Profile FromBytes(const std::string& bytes)
{
    const SharedPtr<ColorSpace> space(new ColorSpace(bytes.data(), bytes.size()));
    return space->GetVYKColorManagementProfile();
}

const Profile sRGB = BuiltIn(VYKColorManagementProfileID::sRGB);
const Profile adobeRGB = BuiltIn(VYKColorManagementProfileID::AdobeRGB);

// Intent and black point compensation are fixed to what TransformDirectly uses; a different choice
// here would make the comparison with it meaningless. The result is null if the cache refuses the
// request.
std::shared_ptr<VYKColorManagementTransform> GetTransform(const ColorProfileInfo& input,
                                                          const ColorProfileInfo& output)
{
    return ICCTransformCache::GetTransform(input, output, RenderingIntent::Perceptual,
                                           CompensateBlackPoint::No);
}

// The fixed seed gives the same bytes in each run. Whole rows are filled, including gaps at their
// ends, and any bit pattern may occur, so signed samples are negative about half of the time.
PixelData RandomImage(SampleType type, SampleLayout layout, int width, int height)
{
    PixelData image(type, layout, width, height, "");
    std::minstd_rand random(7);
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int i = 0; i < image.RowStride() * height; ++i)
            static_cast<std::uint8_t*>(image.Buffer(plane))[i] = static_cast<std::uint8_t>(random() >> 8);
    return image;
}

// Everything but 8 bit is compared as unsigned 16 bit, whatever the image itself stores.
SampleType IntegerType(SampleType type) { return type == kSampleType8u ? type : kSampleType16u; }

/// The planes without the gaps between rows, as the integers of Little CMS.
std::vector<std::byte> Pack(const PixelData& image)
{
    // A planar row holds one channel, an interlaced row all of them: 37 RGB pixels make 37 or 111
    // samples. The row size is taken from the source type but used for the converted samples, so
    // it holds only for types as wide as their integer type, which 8 and 16 bit samples are.
    const int samples = image.Width() * (image.IsPlanar() ? 1 : image.NumChannels());
    const std::size_t rowBytes = std::size_t(samples) * image.NumBitsPerSample() / 8;
    std::vector<std::byte> packed;
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int y = 0; y < image.Height(); ++y)
        {
            // The vector grows first and the pointer is taken afterwards, because resize may move
            // the bytes.
            packed.resize(packed.size() + rowBytes);
            GetSampleConverter(image.SampleType(), IntegerType(image.SampleType()))(
                static_cast<const std::byte*>(image.Buffer(plane)) + std::size_t(y) * image.RowStride(),
                packed.data() + packed.size() - rowBytes, samples);
        }
    return packed;
}

/// What one direct call for all pixels gives. Alpha stays as it is in the target.
std::vector<std::byte> TransformDirectly(const Profile& inputProfile, const PixelData& input,
                                         const Profile& outputProfile, const PixelData& output,
                                         std::vector<std::byte> target)
{
    const auto lcms = VYKColorManagementAPI_ID::LCMS;
    // The formats describe the integers that Pack produces. Input with one or two channels is
    // gray, and its curve is evaluated without the shortcuts that Little CMS otherwise takes for
    // speed; the results are compared for equality, so the flags matter.
    cmsHTRANSFORM transform = cmsCreateTransform(
        inputProfile->GetCMSProfile(lcms), GetCMSImageType(input.SampleType(), input.SampleLayout()),
        outputProfile->GetCMSProfile(lcms), GetCMSImageType(output.SampleType(), output.SampleLayout()),
        INTENT_PERCEPTUAL, input.NumChannels() <= 2 ? cmsFLAGS_NOOPTIMIZE : 0);
    // All pixels go through as a single line. For planar formats Little CMS then expects the next
    // plane right after the last pixel of the previous one, which is how Pack lays them out.
    cmsDoTransform(transform, Pack(input).data(), target.data(), input.NumPixels());
    cmsDeleteTransform(transform);
    return target;
}

struct Side
{
    Profile profile;
    SampleType type;
    SampleLayout layout;
};

// Runs the same random image through the cached transform and through Little CMS and compares the
// packed results. Both profiles must be valid, since their descriptions are read first. The trace
// names the two sides, because a failure in this helper would not tell which call it came from.
void ExpectSameAsDirectCall(const Side& from, const Side& to, int width, int height)
{
    SCOPED_TRACE(from.profile->GetDescription() + " " + ToString(from.type) + " " + ToString(from.layout) +
                 " to " + to.profile->GetDescription() + " " + ToString(to.type) + " " + ToString(to.layout));
    const auto transform =
        GetTransform({from.profile, from.type, from.layout}, {to.profile, to.type, to.layout});
    ASSERT_TRUE(transform);
    const PixelData input = RandomImage(from.type, from.layout, width, height);
    PixelData output(to.type, to.layout, width, height, "");
    ASSERT_TRUE(transform->Transform(input, output));

    // The result also serves as the starting target of the direct call. Alpha, which Little CMS
    // leaves alone, is therefore equal on both sides, and only the colors are compared here;
    // CarriesAlphaOver checks alpha.
    const std::vector<std::byte> result = Pack(output);
    const std::vector<std::byte> expected =
        TransformDirectly(from.profile, input, to.profile, output, result);
    // The target keeps fewer bits than Little CMS gives.
    if (to.type == IntegerType(to.type))
        EXPECT_EQ(result, expected);
    else
        for (std::size_t i = 0; i < result.size(); i += 2)
        {
            // The vectors hold bytes, so two of them at a time are copied into a 16 bit integer. A
            // signed sample has 32767 as white, which makes one of its steps about 2 of 65535. A
            // half float between 0.5 and 1 has steps of 1 / 2048, about 32 of 65535, so 64 allows
            // two of them.
            std::uint16_t a, b;
            std::memcpy(&a, &result[i], 2), std::memcpy(&b, &expected[i], 2);
            ASSERT_NEAR(a, b, to.type == kSampleType16f ? 64 : 2) << i;
        }
}

}  // namespace

// Light is linear in this profile but not in sRGB, so dark input spreads over a wide range of
// output: 0.001 becomes 0.0129, or 847 of 65535. A coarse table would lose these shadows.
TEST(ColorTransform, KeepsTheShadowsOfLinearGray)
{
    const ScopedFramework framework(2);
    cmsToneCurve* const linear = cmsBuildGamma(nullptr, 1);
    const cmsHPROFILE handle = cmsCreateGrayProfile(cmsD50_xyY(), linear);
    std::string bytes(1000, '\0');
    // The size goes in as the room in the buffer and comes back as the number of bytes written, to
    // which the string is cut below.
    auto size = static_cast<cmsUInt32Number>(bytes.size());
    cmsSaveProfileToMem(handle, bytes.data(), &size);
    cmsCloseProfile(handle);
    cmsFreeToneCurve(linear);
    const Profile gray = FromBytes(bytes.substr(0, size));

    // The type of white also decides how the samples are read, so it has to match the sample type:
    // one byte for 8u, two for 16u.
    const auto check = [&]<class Level>(SampleType type, SampleLayout layout, Level white) {
        const PixelData input = RandomImage(type, layout, 2000, 1);
        PixelData output(kSampleType16u, kSampleLayoutRGB_Planar, 2000, 1, "");
        ASSERT_TRUE(GetTransform({gray, type, layout}, {sRGB, kSampleType16u, kSampleLayoutRGB_Planar})
                        ->Transform(input, output));
        for (int x = 0; x < input.Width(); ++x)
        {
            // Stepping by the number of channels skips alpha in the YA layout. The factor 1.0
            // turns the division into one of doubles; with integers the result would be 0 for all
            // but white.
            const double light =
                1.0 * static_cast<const Level*>(input.Buffer(0))[x * input.NumChannels()] / white;
            // The sRGB curve: a straight line near black, a power above it. Light of 0.5 is
            // encoded as about 0.735.
            const double encoded =
                light < 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
            // Gray gives equal red, green and blue, so checking the last plane is enough to catch
            // a plane that was left out. The tolerance of 0.002 is about 131 of 65535.
            ASSERT_NEAR(static_cast<const std::uint16_t*>(output.Buffer(2))[x] / 65535.0, encoded, 0.002)
                << light;
        }
    };
    check(kSampleType8u, kSampleLayoutY, std::uint8_t{255});
    check(kSampleType16u, kSampleLayoutY, std::uint16_t{65535});
    check(kSampleType16u, kSampleLayoutYA_Interlaced, std::uint16_t{65535});
}

TEST(ColorTransform, ConvertsWideSamplesExactly)
{
    using ID = VYKColorManagementProfileID;
    const ScopedFramework framework(1);
    const auto lcms = VYKColorManagementAPI_ID::LCMS;
    // Of the 3000 pixels, the first is white, the pixels 1 to 999 are grays whose value is their
    // own index, and the rest stay random. Sample 3 thus gets 1 and sample 2999 gets 999, about
    // 1.5 percent of white.
    PixelData input = RandomImage(kSampleType16u, kSampleLayoutRGB_Interlaced, 3000, 1);
    auto* const samples = static_cast<std::uint16_t*>(input.Buffer(0));
    std::fill_n(samples, 3, 65535);
    for (int i = 3; i < 3000; ++i)
        samples[i] = static_cast<std::uint16_t>(i / 3);  // the darkest grays
    for (const auto& [from, to] : {std::pair{ID::sRGB, ID::AdobeRGB},
                                   {ID::ProPhotoRGB, ID::sRGB},
                                   {ID::AdobeRGB, ID::KorvaneProPhotoGamma10RGB}})
        for (const auto intent : {RenderingIntent::Perceptual, RenderingIntent::AbsoluteColorimetric})
        {
            SCOPED_TRACE(BuiltIn(from)->GetDescription() + " to " + BuiltIn(to)->GetDescription());
            const ColorProfileInfo source{BuiltIn(from), input.SampleType(), input.SampleLayout()};
            const ColorProfileInfo target{BuiltIn(to), input.SampleType(), input.SampleLayout()};
            PixelData output(input.SampleType(), input.SampleLayout(), input.Size(), "");
            ASSERT_TRUE(ICCTransformCache::GetTransform(source, target, intent, CompensateBlackPoint::Yes)
                            ->Transform(input, output));

            std::vector<std::uint16_t> expected(3 * 3000);
            // The reference asks for no optimization, so each pixel runs through the full
            // calculation. Compensation is requested on both sides; Little CMS does not apply it
            // to the absolute intent.
            cmsHTRANSFORM exact = cmsCreateTransform(source.profile->GetCMSProfile(lcms), TYPE_RGB_16,
                                                     target.profile->GetCMSProfile(lcms), TYPE_RGB_16,
                                                     static_cast<cmsUInt32Number>(intent),
                                                     cmsFLAGS_NOOPTIMIZE | cmsFLAGS_BLACKPOINTCOMPENSATION);
            cmsDoTransform(exact, samples, expected.data(), 3000);
            cmsDeleteTransform(exact);
            // 16 of 65535 is about 0.00024, far less than one step of 8 bit samples.
            for (std::size_t i = 0; i < expected.size(); ++i)
                ASSERT_NEAR(static_cast<const std::uint16_t*>(output.Buffer(0))[i], expected[i], 16) << i;
        }
}

TEST(ColorTransform, ConvertsAndProofsExactly)
{
    using ID = VYKColorManagementProfileID;
    const ScopedFramework framework(1);
    constexpr int kCount = 20000;
    // The reference works in doubles from end to end, so it neither rounds nor clips at integer
    // limits. The number of output channels comes from the format: 80000 values for CMYK, 60000
    // for RGB. The input must hold kCount pixels.
    const auto convertExactly = [](const Profile& from, int inputFormat, const std::vector<double>& input,
                                   const Profile& to, int outputFormat, int intent) {
        const auto lcms = VYKColorManagementAPI_ID::LCMS;
        cmsHTRANSFORM exact =
            cmsCreateTransform(from->GetCMSProfile(lcms), inputFormat, to->GetCMSProfile(lcms), outputFormat,
                               intent, cmsFLAGS_NOOPTIMIZE | cmsFLAGS_BLACKPOINTCOMPENSATION);
        std::vector<double> output(T_CHANNELS(outputFormat) * kCount);
        cmsDoTransform(exact, input.data(), output.data(), kCount);
        cmsDeleteTransform(exact);
        return output;
    };
    // Little CMS counts ink in doubles from 0 to 100 but RGB from 0 to 1, so white brings both to
    // the same scale.
    const struct
    {
        Profile profile;
        SampleLayout layout;
        int format;
        double white;
    } printers[]{
        {FromBytes(VykTest::MakeCmykProfile()), kSampleLayoutCMYK_Interlaced, TYPE_CMYK_DBL, 100},
        {adobeRGB, kSampleLayoutRGB_Interlaced, TYPE_RGB_DBL, 1},  // colours beyond it come back
    };
    for (const auto& printer : printers)
        for (const ID id : {ID::sRGB, ID::KorvaneProPhotoGamma10RGB})
            for (const SampleType type : {kSampleType8u, kSampleType16u})
            {
                const ColorProfileInfo source{BuiltIn(id), type, kSampleLayoutRGB_Interlaced};
                const ColorProfileInfo ink{printer.profile, type, printer.layout};
                const ColorProfileInfo display{sRGB, type, kSampleLayoutRGB_Interlaced};
                SCOPED_TRACE(source.profile->GetDescription() + " to " + ink.profile->GetDescription() + " " +
                             ToString(type));
                const double white = type == kSampleType8u ? 255 : 65535;
                // Integer samples become fractions of white, which makes one comparison fit both
                // sample types.
                const auto sampleAt = [&](const PixelData& image, int i) {
                    return (type == kSampleType8u ? static_cast<const std::uint8_t*>(image.Buffer(0))[i]
                                                  : static_cast<const std::uint16_t*>(image.Buffer(0))[i]) /
                           white;
                };
                const PixelData input = RandomImage(type, source.sampleLayout, kCount, 1);
                // This vector carries the reference through the test: first the input, then the
                // ink values, then the proof. The order of the steps below must not change, as
                // each one overwrites what the previous one needed.
                std::vector<double> exact(3 * kCount);
                for (int i = 0; i < 3 * kCount; ++i)
                    exact[i] = sampleAt(input, i);

                PixelData print(type, ink.sampleLayout, kCount, 1, "");
                ASSERT_TRUE(ICCTransformCache::GetTransform(source, ink, RenderingIntent::Perceptual,
                                                            CompensateBlackPoint::Yes)
                                ->Transform(input, print));
                exact = convertExactly(source.profile, TYPE_RGB_DBL, exact, ink.profile, printer.format,
                                       INTENT_PERCEPTUAL);
                // Clamping serves the comparison only, since the image cannot hold values outside
                // 0 to 1, while exact keeps them. Half a step covers rounding: for 8 bit the limit
                // is 0.5 / 255 + 0.001, about 0.003.
                for (int i = 0; i < print.NumChannels() * kCount; ++i)
                    ASSERT_NEAR(sampleAt(print, i), std::clamp(exact[i] / printer.white, 0.0, 1.0),
                                0.5 / white + 0.001)
                        << i;

                PixelData proof(type, display.sampleLayout, kCount, 1, "");
                ASSERT_TRUE(ICCTransformCache::GetTransformSoftProof_throws(
                                source, ink, display, RenderingIntent::Perceptual, CompensateBlackPoint::Yes,
                                SimulatePaperAndInk::No)
                                ->Transform(input, proof));
                // The second leg starts from the unclamped ink values, not from the printed image.
                // A color of the wide source that lies outside the printer's RGB space therefore
                // survives the way through it, and the proof has to show the same. Without
                // simulation of paper and ink, this leg is relative colorimetric.
                exact = convertExactly(ink.profile, printer.format, exact, display.profile, TYPE_RGB_DBL,
                                       INTENT_RELATIVE_COLORIMETRIC);
                for (int i = 0; i < 3 * kCount; ++i)
                    ASSERT_NEAR(sampleAt(proof, i), std::clamp(exact[i], 0.0, 1.0), 0.5 / white + 0.002) << i;
            }
}

TEST(ColorTransform, GivesWhatLittleCmsGives)
{
    const ScopedFramework framework(2);
    const Profile cmyk = FromBytes(VykTest::MakeCmykProfile());
    // The 8u and 16u targets must match Little CMS exactly, while the 16s, 16x and 16f ones take
    // the path with a tolerance. Each is reached from an interlaced 8 bit image and from a planar
    // signed one.
    const Side sides[]{
        {adobeRGB, kSampleType8u, kSampleLayoutRGB_Interlaced},
        {adobeRGB, kSampleType8u, kSampleLayoutRGB_Planar},
        {adobeRGB, kSampleType8u, kSampleLayoutBGR_Interlaced},
        {adobeRGB, kSampleType16u, kSampleLayoutRGB_Interlaced},
        {adobeRGB, kSampleType16u, kSampleLayoutRGBA_Planar},
        {adobeRGB, kSampleType16s, kSampleLayoutRGB_Interlaced},
        {adobeRGB, kSampleType16s, kSampleLayoutRGB_Planar},
        {adobeRGB, kSampleType16x, kSampleLayoutRGB_Planar},
        {adobeRGB, kSampleType16f, kSampleLayoutRGB_Interlaced},
        {cmyk, kSampleType8u, kSampleLayoutCMYK_Interlaced},
        {cmyk, kSampleType16u, kSampleLayoutCMYK_Planar},
    };
    for (const Side& to : sides)
    {
        ExpectSameAsDirectCall({sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced}, to, 37, 5);
        ExpectSameAsDirectCall({sRGB, kSampleType16s, kSampleLayoutRGB_Planar}, to, 37, 5);
    }
    // Large enough to be shared among threads.
    ExpectSameAsDirectCall({sRGB, kSampleType16u, kSampleLayoutRGB_Interlaced}, sides[0], 701, 603);
}

TEST(ColorTransform, ConvertsFromSampleProfiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const ScopedFramework framework(2);
    for (const auto& path : VykTest::SamplesIn("icc", {".icc"}))
    {
        const Profile profile = FromBytes(VykTest::ReadFile(path));
        ASSERT_TRUE(profile) << path;
        // Whatever is not gray is read as RGB, so a CMYK profile does not belong among these
        // samples.
        const SampleLayout layout =
            profile->IsGrayColorSpaceProfile() ? kSampleLayoutY : kSampleLayoutRGB_Interlaced;
        ExpectSameAsDirectCall({profile, kSampleType8u, layout},
                               {sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced}, 64, 64);
        ExpectSameAsDirectCall({profile, kSampleType16u, layout},
                               {sRGB, kSampleType16u, kSampleLayoutRGB_Planar}, 64, 64);
    }
}

TEST(ColorTransform, CarriesAlphaOver)
{
    const ScopedFramework framework(1);
    const struct
    {
        SampleType type;
        SampleLayout from, to;
        // True if the source has alpha to carry over; otherwise the target must be filled with the
        // opaque value of its type.
        bool copies;
    } cases[]{
        {kSampleType8u, kSampleLayoutRGBA_Interlaced, kSampleLayoutBGRA_Interlaced, true},
        {kSampleType16u, kSampleLayoutRGBA_Planar, kSampleLayoutRGBA_Planar, true},
        {kSampleType8u, kSampleLayoutRGB_Interlaced, kSampleLayoutRGBA_Interlaced, false},
        {kSampleType16s, kSampleLayoutRGB_Planar, kSampleLayoutRGBA_Planar, false},
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(ToString(c.from) + " to " + ToString(c.to));
        const PixelData input = RandomImage(c.type, c.from, 31, 3);
        PixelData output(c.type, c.to, 31, 3, "");
        ASSERT_TRUE(GetTransform({sRGB, c.type, c.from}, {adobeRGB, c.type, c.to})->Transform(input, output));
        // Returns the raw bytes of one alpha sample, so that no type needs its own comparison.
        // Alpha is plane 3 in planar images and the fourth sample of a pixel in interlaced ones:
        // in 8 bit RGBA, pixel 2 of a row has it at byte 2 * 4 + 3 = 11.
        const auto alphaOf = [](const PixelData& image, int x, int y) {
            const int bytes = image.NumBitsPerSample() / 8;
            const auto* plane = static_cast<const char*>(image.Buffer(image.IsPlanar() ? 3 : 0));
            const auto* sample =
                plane + y * image.RowStride() + x * image.PixelStride() + (image.IsPlanar() ? 0 : 3 * bytes);
            return std::string(sample, bytes);
        };
        const std::string opaque(reinterpret_cast<const char*>(OpaqueSample(c.type)),
                                 input.NumBitsPerSample() / 8);
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 31; ++x)
                ASSERT_EQ(alphaOf(output, x, y), c.copies ? alphaOf(input, x, y) : opaque) << x << " " << y;
    }
}

TEST(ColorTransform, WorksInPlace)
{
    const ScopedFramework framework(1);
    const ColorProfileInfo info{sRGB, kSampleType8u, kSampleLayoutRGBA_Interlaced};
    const auto transform = GetTransform(info, {adobeRGB, info.sampleType, info.sampleLayout});
    PixelData image = RandomImage(info.sampleType, info.sampleLayout, 50, 4);
    PixelData output(info.sampleType, info.sampleLayout, 50, 4, "");
    // The separate output has to be made first, because the next call overwrites the source.
    ASSERT_TRUE(transform->Transform(image, output));
    ASSERT_TRUE(transform->Transform(image, image));
    EXPECT_EQ(Pack(image), Pack(output));
}

TEST(ColorTransform, RefusesImagesThatDoNotFit)
{
    const ScopedFramework framework(1);
    const auto transform = GetTransform({sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced},
                                        {adobeRGB, kSampleType8u, kSampleLayoutRGB_Interlaced});
    const auto image = [](SampleType type, SampleLayout layout, int width, int height) {
        return VYKImage(width, height, type, layout);
    };
    VYKImage good = image(kSampleType8u, kSampleLayoutRGB_Interlaced, 8, 8);
    ASSERT_TRUE(VYKImage_Create(&good, ""));
    // Each image serves as the output for the valid input. The two texts are the messages expected
    // from Transform and from DoTransform; a null second text means that DoTransform accepts the
    // image. It does so for BGR, which has the same sample type and number of channels as RGB.
    const struct
    {
        VYKImage image;
        const char* checked;
        const char* unchecked;
    } cases[]{
        {image(kSampleType8u, kSampleLayoutRGB_Interlaced, 7, 8), "invalid input image width",
         "invalid input image width"},
        {image(kSampleType8u, kSampleLayoutRGB_Interlaced, 8, 9), "invalid input image height",
         "invalid input image height"},
        {image(kSampleType16u, kSampleLayoutRGB_Interlaced, 8, 8),
         "cannot transform output image with different pixel format",
         "cannot transform output image with different pixel format"},
        {image(kSampleType8u, kSampleLayoutBGR_Interlaced, 8, 8),
         "cannot transform output image with different pixel format", nullptr},
    };
    for (const auto& c : cases)
    {
        VYKImage output = c.image;
        ASSERT_TRUE(VYKImage_Create(&output, ""));
        VykTest::LogCapture log;
        EXPECT_FALSE(transform->Transform(good, output));
        EXPECT_TRUE(log.Contains(c.checked));
        // Without this, a message of the first call would satisfy the check on the second.
        log.Clear();
        EXPECT_EQ(transform->DoTransform(&good, &output), c.unchecked == nullptr);
        EXPECT_TRUE(!c.unchecked || log.Contains(c.unchecked));
    }
    const VykTest::LogCapture log;
    VYKImage withoutPixels;
    EXPECT_FALSE(transform->DoTransform(&good, nullptr));
    EXPECT_FALSE(transform->DoTransform(&withoutPixels, &good));

    const auto toWider = GetTransform({sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced},
                                      {adobeRGB, kSampleType8u, kSampleLayoutRGBA_Interlaced});
    // Three values are converted in place, so a transform that writes a fourth channel has no room
    // for it and is refused.
    unsigned char r = 1, g = 2, b = 3;
    EXPECT_FALSE(toWider->DoTransform(r, g, b));
    // The sample type must match as well: these values are 16 bit, the transform takes 8.
    unsigned short wide = 1;
    EXPECT_FALSE(transform->DoTransform(wide, wide, wide));
}

TEST(ColorTransform, TransformsLongArraysInChunks)
{
    const ScopedFramework framework(2);
    const auto transform = GetTransform({sRGB, kSampleType16s, kSampleLayoutRGB_Interlaced},
                                        {adobeRGB, kSampleType16s, kSampleLayoutRGBA_Interlaced});
    constexpr int count = 25000;
    // One unused sample follows each pixel: RGB input takes 4 shorts per pixel, RGBA output 5. The
    // output starts at -7, so a write into a gap would show.
    std::vector<short> input(4 * count), output(5 * count, -7), parallel = output;
    std::minstd_rand random(3);
    for (short& sample : input)
        sample = static_cast<short>(random() % 32768);
    using InParallel = VYKColorManagementTransform::InParallel;
    // The 1 after each array is the gap between pixels, in samples. Both runs must agree in
    // everything, gaps included, however the work is divided.
    ASSERT_TRUE(transform->TransformArrayLowMem(input, 1, output, 1, count, InParallel::No));
    ASSERT_TRUE(transform->TransformArrayLowMem(input, 1, parallel, 1, count, InParallel::Yes));
    EXPECT_EQ(output, parallel);

    // The check needs a second transform without alpha, since converting three single values does
    // not allow a fourth channel. The step of 997 picks 26 pixels spread over the whole array.
    const auto single = GetTransform({sRGB, kSampleType16s, kSampleLayoutRGB_Interlaced},
                                     {adobeRGB, kSampleType16s, kSampleLayoutRGB_Interlaced});
    for (int i = 0; i < count; i += 997)
    {
        short c[]{input[4 * i], input[4 * i + 1], input[4 * i + 2]};
        ASSERT_TRUE(single->DoTransform(c[0], c[1], c[2]));
        // The converted color, the opaque alpha of signed samples and the untouched gap.
        EXPECT_THAT(std::vector<short>(&output[5 * i], &output[5 * i] + 5),
                    testing::ElementsAre(c[0], c[1], c[2], 32767, -7));
    }
    const VykTest::LogCapture log;
    // A gap of 0 is refused on either side, with one message for each call.
    EXPECT_FALSE(transform->TransformArrayLowMem(input, 0, output, 1, count, InParallel::No));
    EXPECT_FALSE(transform->TransformArrayLowMem(input, 1, output, 0, count, InParallel::No));
    EXPECT_EQ(log.Lines().size(), 2u);
}

TEST(ColorTransform, FillsTables)
{
    const ScopedFramework framework(1);
    // From a profile to itself, so that the table shows the grid.
    const auto transform = GetTransform({sRGB, kSampleType16u, kSampleLayoutRGB_Interlaced},
                                        {sRGB, kSampleType16u, kSampleLayoutRGB_Interlaced});
    constexpr unsigned size = 17;
    std::vector<unsigned short> table(4 * size * size * size, 99);
    // Row and slice distances are in bytes: 17 pixels of 4 samples with 2 bytes make 136, and a
    // slice takes 17 rows.
    const unsigned row = size * 4 * 2;
    ASSERT_TRUE(
        transform->Fill3DLut(size, kSampleType16u, kSampleLayoutBGRA_Planar, row, row * size, table.data()));
    // Red changes fastest and blue slowest, so red 1, green 2 and blue 3 lie at pixel (3 * 17 + 2)
    // * 17 + 1 = 902. The samples of a pixel lie side by side, blue first: the loop expects about
    // 12287, 8191 and 4095.
    const unsigned short* pixel = &table[4 * ((3 * size + 2) * size + 1)];  // red 1, green 2, blue 3
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(pixel[i], (3 - i) * 65535 / 16, 40) << i;
    // The fourth sample is left as it was; a caller who needs alpha has to fill it beforehand.
    EXPECT_EQ(pixel[3], 99);
    // The last pixel is white, and the second sample from the end is its red.
    EXPECT_NEAR(table[4 * size * size * size - 2], 65535, 1);

    const VykTest::LogCapture log;
    EXPECT_FALSE(
        transform->Fill3DLut(size, kSampleType32f, kSampleLayoutRGB_Planar, row, row * size, table.data()));
    EXPECT_FALSE(
        transform->Fill3DLut(size, kSampleType16u, kSampleLayoutCMYK_Planar, row, row * size, table.data()));
    // The transform takes other samples.
    EXPECT_FALSE(
        transform->Fill3DLut(size, kSampleType8u, kSampleLayoutRGB_Planar, row, row * size, table.data()));
    EXPECT_EQ(log.Lines().back(), "ERROR Bad ICC transform");
}

TEST(ColorTransform, SoftProofingShowsThePaper)
{
    const ScopedFramework framework(1);
    const Profile printer = FromBytes(VykTest::MakeCmykProfile());
    const ColorProfileInfo display{sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced};
    const ColorProfileInfo proof{printer, kSampleType8u, kSampleLayoutCMYK_Interlaced};
    // Sends display white through the printer profile and back. The layout of the result follows
    // the display, not the CMYK proof profile in between.
    const auto white = [&](SimulatePaperAndInk simulate) {
        const auto transform = ICCTransformCache::GetTransformSoftProof_throws(
            display, proof, display, RenderingIntent::Perceptual, CompensateBlackPoint::No, simulate);
        EXPECT_EQ(transform->GetOutputSampleLayout(), kSampleLayoutRGB_Interlaced);
        std::array<unsigned char, 3> color{255, 255, 255};
        EXPECT_TRUE(transform->DoTransform(color[0], color[1], color[2]));
        return color;
    };
    // Blue tells the two apart: white stays white without simulation, while the simulated paper
    // takes away some of the blue.
    EXPECT_GT(white(SimulatePaperAndInk::No)[2], 250);
    EXPECT_LT(white(SimulatePaperAndInk::Yes)[2], 230);

    const VykTest::LogCapture log;
    // A CMYK profile is refused as the display. This function reports that by an exception, where
    // GetTransform returns null.
    EXPECT_THROW(
        ICCTransformCache::GetTransformSoftProof_throws(display, proof, proof, RenderingIntent::Perceptual,
                                                        CompensateBlackPoint::No, SimulatePaperAndInk::No),
        std::runtime_error);
    EXPECT_TRUE(log.Contains("\"Unsupported display profile\"' precondition failed."));
}

TEST(IccTransformCache, SharesTransforms)
{
    std::shared_ptr<VYKColorManagementTransform> kept;
    {
        const ScopedFramework framework(1);
        const ColorProfileInfo input{sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced};
        const ColorProfileInfo output{adobeRGB, kSampleType8u, kSampleLayoutRGB_Interlaced};
        kept = GetTransform(input, output);
        ASSERT_TRUE(kept);
        // A profile requested anew by its ID finds the same transform. Layout, intent and black
        // point compensation each belong to the key as well: changing one of them below gives
        // another transform.
        const Profile twin = BuiltIn(VYKColorManagementProfileID::sRGB);
        EXPECT_EQ(GetTransform({twin, input.sampleType, input.sampleLayout}, output), kept);
        EXPECT_NE(GetTransform(input, {adobeRGB, kSampleType8u, kSampleLayoutBGR_Interlaced}), kept);
        EXPECT_NE(ICCTransformCache::GetTransform(input, output, RenderingIntent::Saturation,
                                                  CompensateBlackPoint::No),
                  kept);
        EXPECT_NE(ICCTransformCache::GetTransform(input, output, RenderingIntent::Perceptual,
                                                  CompensateBlackPoint::Yes),
                  kept);

        // The capture starts after the successful requests. The empty profile then gives the first
        // line and the unsupported layout the other three, from the innermost function outwards.
        const VykTest::LogCapture log;
        EXPECT_FALSE(GetTransform(input, {}));
        EXPECT_FALSE(GetTransform(input, {adobeRGB, kSampleType16u, kSampleLayoutBGRA_Planar}));
        EXPECT_EQ(
            log.Lines(),
            (std::vector<std::string>{
                "ERROR ICCTransformCache::GetTransform: At least one of the profiles needed for the regular "
                "transform is invalid",
                "ERROR `anonymous-namespace'::GetCMSImageType: (16 bit case) got unexpected layout 6",
                "ERROR VYKColorManagementTransformLCMS::Create - unsupported input and/or output CMS image "
                "type",
                "ERROR ICCTransformCache::GetTransform - failed initializing color transform"}));
    }
    // The framework is gone here, but the shared pointer keeps the transform alive and usable.
    // Pure red of sRGB lies inside the larger space, hence 219 and not 255.
    unsigned char r = 255, g = 0, b = 0;
    EXPECT_TRUE(kept->DoTransform(r, g, b));
    EXPECT_EQ(r, 219);

    const VykTest::LogCapture log;
    // Without a framework there is no cache, so even valid profiles get null and an error.
    EXPECT_FALSE(GetTransform({sRGB}, {sRGB}));
    EXPECT_EQ(log.Lines(),
              std::vector<std::string>{"ERROR ICCTransformCache::GetTransform - ICC transform cache "
                                       "not initialized, cannot provide color transform"});
}

TEST(IccTransformCache, TriesAgainAfterAFailure)
{
    /// Answers nothing the first time, as when memory runs out.
    struct LateProfile : VYKColorManagementProfileLCMS
    {
        using VYKColorManagementProfileLCMS::VYKColorManagementProfileLCMS;
        void* GetCMSProfile(VYKColorManagementAPI_ID api) const override
        {
            // The counter is increased atomically, so exactly one caller gets null even if several
            // threads ask at once. It is mutable because the overridden method is const.
            return asked++ == 0 ? nullptr : VYKColorManagementProfileLCMS::GetCMSProfile(api);
        }
        mutable std::atomic<int> asked = 0;
    };
    const VykTest::LogCapture log;
    const ScopedFramework framework(1);
    const auto [data, size] = GetHardCodedICCProfile(VYKColorManagementProfileID::sRGB);
    const auto late = std::make_shared<LateProfile>(
        VYKICCProfile{size, const_cast<void*>(data)}, VYKColorManagementProfileID::sRGB,
        VYKColorManagementProfile::ShouldCopy::No, "", cmsOpenProfileFromMem(data, size));
    const ColorProfileInfo output{adobeRGB, kSampleType8u, kSampleLayoutRGB_Interlaced};

    // Those that wait for the first one, too.
    std::array<std::shared_ptr<VYKColorManagementTransform>, 4> transforms;
    {
        // The threads are joined at the end of this block, before the results are read. Each one
        // writes only its own element, so they need no lock.
        std::vector<std::jthread> threads;
        for (auto& transform : transforms)
            threads.emplace_back([&] {
                transform = GetTransform({late, kSampleType8u, kSampleLayoutRGB_Interlaced}, output);
            });
    }
    // The late profile carries the ID of sRGB, so this request finds the transform that was built
    // for it.
    const auto kept = GetTransform({sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced}, output);
    ASSERT_TRUE(kept);
    // The request that met the failure gets null, and the failure is not kept: the other three end
    // up with one common transform, whether they waited for the first or came later.
    EXPECT_EQ(std::ranges::count(transforms, nullptr), 1);
    EXPECT_EQ(std::ranges::count(transforms, kept), 3);
}
