/*
 * Compares the transforms that the cache hands out with a single direct call of Little CMS.
 * ExpectSameAsDirectCall fills an image with random bytes, transforms it, packs input and output
 * into gapless integer samples and lets TransformDirectly compute the expected bytes from the same
 * input. Both ways must use the same intent and the same black point setting, or the comparison
 * means nothing. The tests vary sample types, layouts and profiles around this one helper.
 */
#include <Vyk/Color/ColorManagementProfile.h>
#include <Vyk/Color/ColorSpace.h>
#include <Vyk/Color/IccTransformCache.h>
#include <Vyk/Core/PixelData.h>
#include <Vyk/Core/VYKImage.h>
#include <Vyk/Foundation/Framework.h>

#include "Color/CmykProfile.h"
#include "Color/LcmsFormat.h"
#include "PixelProcessing/SampleConversion.h"
#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <random>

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

Profile FromBytes(const std::string& bytes)
{
    const SharedPtr<ColorSpace> space(new ColorSpace(bytes.data(), bytes.size()));
    return space->GetVYKColorManagementProfile();
}

// Shared by the tests and built during static initialization, before a test creates its
// ScopedFramework.
const Profile sRGB = BuiltIn(VYKColorManagementProfileID::sRGB);
const Profile adobeRGB = BuiltIn(VYKColorManagementProfileID::AdobeRGB);

// Intent and black point setting must agree with the direct call, which passes INTENT_PERCEPTUAL
// and no flags.
std::shared_ptr<VYKColorManagementTransform> GetTransform(const ColorProfileInfo& input,
                                                          const ColorProfileInfo& output)
{
    return ICCTransformCache::GetTransform(input, output, RenderingIntent::Perceptual,
                                           CompensateBlackPoint::No);
}

// Fills whole rows, including the gaps behind the pixels, so the bytes suit integer samples. As
// raw floats they could be NaN, and the tests use float just as a target.
PixelData RandomImage(SampleType type, SampleLayout layout, int width, int height)
{
    PixelData image(type, layout, width, height, "");
    // The fixed seed gives the same image on each run, so a failure can be repeated.
    std::minstd_rand random(7);
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int i = 0; i < image.RowStride() * height; ++i)
            static_cast<std::uint8_t*>(image.Buffer(plane))[i] = static_cast<std::uint8_t>(random() >> 8);
    return image;
}

// The type in which samples are handed to Little CMS and compared: 8 bits stay, and the other
// types used here become unsigned 16 bits.
SampleType IntegerType(SampleType type) { return type == kSampleType8u ? type : kSampleType16u; }

/// The planes without the gaps between rows, as the integers of Little CMS.
std::vector<std::byte> Pack(const PixelData& image)
{
    // A planar buffer holds one sample per pixel, an interlaced one holds all channels: 37 RGB
    // pixels are 37 samples in a plane or 111 in a row.
    const int samples = image.Width() * (image.IsPlanar() ? 1 : image.NumChannels());
    // The size comes from the source type, which is right only while the integer type has the same
    // width.
    const std::size_t rowBytes = std::size_t(samples) * image.NumBitsPerSample() / 8;
    std::vector<std::byte> packed;
    for (int plane = 0; plane < image.NumBuffers(); ++plane)
        for (int y = 0; y < image.Height(); ++y)
        {
            // Grows the vector first, then converts the row into its last rowBytes bytes.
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
    // The target comes by value and already holds the packed result under test. Little CMS writes
    // the colour channels only, so alpha is equal on both sides by construction and is not really
    // compared.
    const auto lcms = VYKColorManagementAPI_ID::LCMS;
    cmsHTRANSFORM transform = cmsCreateTransform(
        inputProfile->GetCMSProfile(lcms), GetCMSImageType(input.SampleType(), input.SampleLayout()),
        outputProfile->GetCMSProfile(lcms), GetCMSImageType(output.SampleType(), output.SampleLayout()),
        INTENT_PERCEPTUAL, 0);
    // One call can cover the image because Pack removed the row gaps. For planar formats Little
    // CMS expects each plane right behind the one before, which is also how Pack lays them out.
    cmsDoTransform(transform, Pack(input).data(), target.data(), input.NumPixels());
    cmsDeleteTransform(transform);
    return target;
}

// One end of a conversion: the profile with the sample type and layout of its pixels.
struct Side
{
    Profile profile;
    SampleType type;
    SampleLayout layout;
};

// The ASSERT macros leave just this function, so a caller's loop goes on with its next pair, and
// the trace tells which pair failed.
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

    const std::vector<std::byte> result = Pack(output);
    const std::vector<std::byte> expected =
        TransformDirectly(from.profile, input, to.profile, output, result);
    // The target keeps fewer bits than Little CMS gives.
    if (to.type == IntegerType(to.type))
        EXPECT_EQ(result, expected);
    else
        for (std::size_t i = 0; i < result.size(); i += 2)
        {
            // The vectors hold plain bytes, so the 16-bit values are copied out instead of being
            // read through a cast pointer.
            std::uint16_t a, b;
            std::memcpy(&a, &result[i], 2), std::memcpy(&b, &expected[i], 2);
            // A half float has 11 significant bits, so below 1 its steps reach 1/2048, about 32 of
            // 65536 levels; 64 allows two of them. The number printed on failure is a byte offset,
            // twice the sample index.
            ASSERT_NEAR(a, b, to.type == kSampleType16f ? 64 : 2) << i;
        }
}

}  // namespace

TEST(ColorTransform, GivesWhatLittleCmsGives)
{
    const ScopedFramework framework(2);
    const Profile cmyk = FromBytes(VykTest::MakeCmykProfile());
    // Targets that differ in depth, channel order, planes and number of channels. The RGBA entry
    // is the one with alpha.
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
        // A row of 37 RGB bytes triples is 111 bytes long, an odd length that shows mistakes in
        // stepping from row to row.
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
        // The layout must have as many channels as the profile's colour space, so a gray profile
        // gets one channel instead of three.
        const SampleLayout layout =
            profile->IsGrayColorSpaceProfile() ? kSampleLayoutY : kSampleLayoutRGB_Interlaced;
        ExpectSameAsDirectCall({profile, kSampleType8u, layout},
                               {sRGB, kSampleType8u, kSampleLayoutRGB_Interlaced}, 64, 64);
        ExpectSameAsDirectCall({profile, kSampleType16u, layout},
                               {sRGB, kSampleType16u, kSampleLayoutRGB_Planar}, 64, 64);
    }
}
