/*
 * Builds a Little CMS transform from profiles and settings, and applies it to single pixels and to
 * arrays of samples. Create checks the profiles, stores the formats and leaves the rest to
 * CreateRegular or CreateSoftProof; for gray input it then fills a table from the result. Both
 * builders go through CreateTransform, which first tries to get the exact pipeline. The stored
 * formats, types and layouts describe the finished transform, and the later calls check their
 * pixels against them.
 */
#include "Color/Transforms/LcmsTransform.h"

#include <Vyk/Color/Profiles/ColorManagementProfile.h>

#include "Color/Transforms/ExactPipeline.h"
#include "Color/Transforms/LcmsFormat.h"
#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Conversion/SampleConversion.h"

#include <lcms2.h>

namespace
{

constexpr const char* kCreate = "VYKColorManagementTransformLCMS::Create";

/// Null after a message.
cmsHPROFILE GetHandle(const ColorProfileInfo& info, const char* role)
{
    const cmsHPROFILE handle = info.profile->GetCMSProfile(VYKColorManagementAPI_ID::LCMS);
    if (!handle) Vyk::LogErrorFmt("{} - internal inconsistency: no {} profile", kCreate, role);
    return handle;
}

/// Little CMS takes twice the time for planes, so rows are made interlaced before.
constexpr std::uint32_t WithoutPlanes(std::uint32_t format) { return format & ~PLANAR_SH(1); }

// Replaces only the byte count, so TYPE_RGB_16 becomes TYPE_RGB_8 while channels, order and alpha
// stay.
constexpr std::uint32_t AsBytes(std::uint32_t format) { return (format & ~BYTES_SH(7)) | BYTES_SH(1); }

/// Calls create with input format, output format and flags. Little CMS keeps plug-ins from linear RGB of 16
/// bits, and then takes twenty times as long. So it first sees bytes.
template <class Create>
cmsHTRANSFORM CreateTransform(std::uint32_t inputFormat, std::uint32_t outputFormat, std::uint32_t flags,
                              Create create)
{
    // The real formats are put in afterwards, which is worth it only if the exact pipeline took
    // the transform. If it did not, or if Little CMS refuses the change, this transform is deleted
    // and a second one is created directly for the real formats.
    const cmsHTRANSFORM transform = create(AsBytes(inputFormat), AsBytes(outputFormat), flags);
    if (transform && IsExact(transform) && cmsChangeBuffersFormat(transform, inputFormat, outputFormat))
        return transform;
    if (transform) cmsDeleteTransform(transform);
    return create(inputFormat, outputFormat, flags);
}

/// Whether a pixel is three samples of this size.
template <class Sample>
bool HasPixelsOfThree(std::uint32_t format)
{
    // The order is not checked: for a BGR format the first sample is blue.
    return T_CHANNELS(format) == 3 && T_EXTRA(format) == 0 && T_BYTES(format) == sizeof(Sample);
}

}  // namespace

VYKColorManagementTransformLCMS::~VYKColorManagementTransformLCMS()
{
    // The transform belongs to this object alone. The profile handles are not closed here, as they
    // come from the profile objects.
    if (transform_) cmsDeleteTransform(transform_);
}

bool VYKColorManagementTransformLCMS::Create(const ColorProfileInfo& inputInfo,
                                             const ColorProfileInfo& outputInfo,
                                             const ColorProfileInfo& displayInfo,
                                             RenderingIntent renderingIntent,
                                             CompensateBlackPoint blackPointCompensation,
                                             ApplySoftProofing applySoftProofing,
                                             SimulatePaperAndInk softProofingPaperAndInk)
{
    const bool softProofing = applySoftProofing == ApplySoftProofing::Yes;
    // All checks of the profiles come before the old transform is deleted and before any member
    // changes.
    VYK_REQUIRE(false, inputInfo.profile && "Invalid input profile");
    VYK_REQUIRE(false, outputInfo.profile && "Invalid output profile");
    VYK_REQUIRE(false, inputInfo.profile->GetAPI_ID() == VYKColorManagementAPI_ID::LCMS &&
                           "Invalid input color management API ID");
    VYK_REQUIRE(false, outputInfo.profile->GetAPI_ID() == VYKColorManagementAPI_ID::LCMS &&
                           "Invalid output color management API ID");
    VYK_REQUIRE(false, inputInfo.profile->IsSupportedForReadingData() && "Unsupported input profile");
    VYK_REQUIRE(false, outputInfo.profile->IsSupportedForExportingData() && "Unsupported output profile");
    // Only soft proofing looks at the display. For a regular transform its profile may be null, as
    // the cache passes it.
    if (softProofing)
    {
        VYK_REQUIRE(false, displayInfo.profile && "Invalid display profile");
        VYK_REQUIRE(false, displayInfo.profile->GetAPI_ID() == VYKColorManagementAPI_ID::LCMS &&
                               "Invalid display color management API ID");
        VYK_REQUIRE(false, displayInfo.profile->IsSupportedForExportingData() &&
                               displayInfo.profile->IsRGBColorSpaceProfile() &&
                               "Unsupported display profile");
    }

    // An object can be created anew. The pointer is cleared at once, so that a failure further
    // down leaves neither a deleted transform nor a gray table of the former one.
    if (transform_) cmsDeleteTransform(transform_);
    transform_ = nullptr;
    grayTable_.reset();

    // For soft proofing the output needs a valid format too, although CreateSoftProof later
    // replaces it with that of the display.
    inputFormat_ = GetCMSImageType(inputInfo.sampleType, inputInfo.sampleLayout);
    outputFormat_ = GetCMSImageType(outputInfo.sampleType, outputInfo.sampleLayout);
    if (inputFormat_ == 0 || outputFormat_ == 0)
        return Vyk::FailFmt("{} - unsupported input and/or output CMS image type", kCreate);
    // The formats alone are not enough for later checks: several 16-bit types share one format,
    // and the plane and channel counts are looked up by layout.
    inputSampleType_ = inputInfo.sampleType;
    inputSampleLayout_ = inputInfo.sampleLayout;
    outputSampleType_ = outputInfo.sampleType;
    outputSampleLayout_ = outputInfo.sampleLayout;

    // Gray pixels of images pass through the transform only while the table is filled, once per
    // level, so the speed of an optimised one is not needed.
    const bool isGray = T_COLORSPACE(inputFormat_) == PT_GRAY;
    // Without the cache of the last pixel, which all threads would share.
    const std::uint32_t flags =
        cmsFLAGS_NOCACHE | (isGray ? cmsFLAGS_NOOPTIMIZE : 0) |
        (blackPointCompensation == CompensateBlackPoint::Yes ? cmsFLAGS_BLACKPOINTCOMPENSATION : 0);
    const auto intent = static_cast<std::uint32_t>(renderingIntent);
    // Intents beyond the four of ICC, numbered 0 to 3, fall back to perceptual. A negative value
    // turns into a huge unsigned one and does so too.
    const Settings settings{intent <= INTENT_ABSOLUTE_COLORIMETRIC ? intent : INTENT_PERCEPTUAL, flags,
                            softProofingPaperAndInk == SimulatePaperAndInk::Yes};
    const bool isCreated = softProofing ? CreateSoftProof(inputInfo, outputInfo, displayInfo, settings)
                                        : CreateRegular(inputInfo, outputInfo, settings);
    // This has to come after CreateSoftProof, which changes outputFormat_. The formats may still
    // have the bit for planes, while the transform was made without it; the table reads only the
    // counts of channels, extra samples and bytes, which are the same for both.
    if (isCreated && isGray) grayTable_.emplace(transform_, inputFormat_, outputFormat_);
    return isCreated;
}

bool VYKColorManagementTransformLCMS::CreateRegular(const ColorProfileInfo& input,
                                                    const ColorProfileInfo& output, const Settings& settings)
{
    const cmsHPROFILE inputProfile = GetHandle(input, "input");
    // Looked up only if the input has a handle, so that just the first missing profile is logged.
    const cmsHPROFILE outputProfile = inputProfile ? GetHandle(output, "output") : nullptr;
    if (!outputProfile) return false;

    // The formats and flags are parameters because CreateTransform may call this twice with
    // different formats, and the last attempt below adds a flag.
    const auto create = [&](std::uint32_t inputFormat, std::uint32_t outputFormat, std::uint32_t flags) {
        return cmsCreateTransform(inputProfile, inputFormat, outputProfile, outputFormat, settings.intent,
                                  flags);
    };
    const std::uint32_t inputFormat = WithoutPlanes(inputFormat_);
    const std::uint32_t outputFormat = WithoutPlanes(outputFormat_);
    transform_ = CreateTransform(inputFormat, outputFormat, settings.flags, create);
    if (transform_) return true;
    // The last resort when neither attempt in CreateTransform gave a transform: optimising may be
    // what failed, so it is switched off.
    transform_ = create(inputFormat, outputFormat, settings.flags | cmsFLAGS_NOOPTIMIZE);
    if (transform_)
        Vyk::LogDebugFmt("{} - using non-optimized LCMS transformation", kCreate);
    else
        Vyk::LogErrorFmt("{} - failed creating LCMS transform", kCreate);
    return transform_ != nullptr;
}

// Chains input, proof and display into one transform. The output info of Create is the proof here:
// it only shapes the colors, and the pixels come out in the format of the display.
bool VYKColorManagementTransformLCMS::CreateSoftProof(const ColorProfileInfo& input,
                                                      const ColorProfileInfo& proof,
                                                      const ColorProfileInfo& display,
                                                      const Settings& settings)
{
    const cmsHPROFILE inputProfile = GetHandle(input, "input");
    const cmsHPROFILE proofProfile = inputProfile ? GetHandle(proof, "output") : nullptr;
    const cmsHPROFILE displayProfile = proofProfile ? GetHandle(display, "display") : nullptr;
    if (!displayProfile) return false;
    // The display may have another type and layout than the proof, so its format is determined
    // separately.
    const std::uint32_t displayFormat = GetCMSImageType(display.sampleType, display.sampleLayout);
    if (displayFormat == 0) return Vyk::FailFmt("{} - unsupported display CMS image type", kCreate);

    // To the printer as the pixels would be printed, then to the display as the print would look.
    const cmsBool compensate = (settings.flags & cmsFLAGS_BLACKPOINTCOMPENSATION) != 0;
    const cmsUInt32Number displayIntent =
        settings.paperAndInk ? INTENT_ABSOLUTE_COLORIMETRIC : INTENT_RELATIVE_COLORIMETRIC;
    const cmsContext context = cmsGetProfileContextID(inputProfile);
    // A negative value only asks for the current adaptation state and does not change it.
    const double adaptation = cmsSetAdaptationStateTHR(context, -1);
    // The proof profile appears twice, once as the destination of the first half and once as the
    // source of the second. All four arrays go by the same index.
    cmsHPROFILE profiles[]{inputProfile, proofProfile, proofProfile, displayProfile};
    // With perceptual intent, compensation and paper and ink, the intents are 0, 0, 3, 3 and the
    // compensation is on, on, off, off, so the white of the paper and the black of the ink remain
    // visible. Without paper and ink the second half is 1, 1 with compensation on, whatever the
    // caller chose for the first half.
    cmsBool blackPoint[]{compensate, compensate, !settings.paperAndInk, !settings.paperAndInk};
    cmsUInt32Number intents[]{settings.intent, settings.intent, displayIntent, displayIntent};
    cmsFloat64Number adaptations[]{adaptation, adaptation, adaptation, adaptation};
    transform_ = CreateTransform(
        WithoutPlanes(inputFormat_), WithoutPlanes(displayFormat), settings.flags | cmsFLAGS_SOFTPROOFING,
        [&](std::uint32_t inputFormat, std::uint32_t outputFormat, std::uint32_t flags) {
            // The proof profile is also passed as the gamut profile, at position 1. Little CMS
            // uses it only with cmsFLAGS_GAMUTCHECK, which Create does not set.
            return cmsCreateExtendedTransform(context, 4, profiles, blackPoint, intents, adaptations,
                                              proofProfile, 1, inputFormat, outputFormat, flags);
        });
    if (!transform_) return Vyk::FailFmt("{} - failed creating LCMS transform for Soft-Proofing", kCreate);
    // From here on the object describes what really comes out. Without this the checks of the
    // images would ask for pixels of the proof, and a gray table would get entries of the wrong
    // size.
    outputFormat_ = displayFormat;
    outputSampleType_ = display.sampleType;
    outputSampleLayout_ = display.sampleLayout;
    return true;
}

// Transforms one pixel in place for the DoTransform overloads below. On failure the samples are
// unchanged.
template <class Sample>
bool VYKColorManagementTransformLCMS::TransformPixel(Sample (&samples)[3]) const
{
    constexpr const char* name = "VYKColorManagementTransformLCMS::DoTransform";
    if (!transform_) return Vyk::FailFmt("{} - cannot transform: invalid internal transform", name);
    // Little CMS goes by the formats, not by the array. With alpha, four channels or wider samples
    // it would read or write beyond the three samples.
    if (!HasPixelsOfThree<Sample>(inputFormat_) || !HasPixelsOfThree<Sample>(outputFormat_))
        return Vyk::FailFmt("{} - cannot transform: the transform is not for pixels of three such samples",
                            name);
    cmsDoTransform(transform_, samples, samples, 1);
    return true;
}

bool VYKColorManagementTransformLCMS::DoTransform(unsigned short& c0, unsigned short& c1,
                                                  unsigned short& c2) const
{
    // The references may be to variables anywhere, while Little CMS needs the samples side by
    // side. They are written back only after success.
    unsigned short samples[]{c0, c1, c2};
    if (!TransformPixel(samples)) return false;
    c0 = samples[0], c1 = samples[1], c2 = samples[2];
    return true;
}

bool VYKColorManagementTransformLCMS::DoTransform(short& c0, short& c1, short& c2) const
{
    // The transform reads and writes unsigned integers, so signed samples are converted on the way
    // in and back. The transform must be one for samples of 16 bits.
    const auto toUnsigned = [](short sample) { return Vyk::ConvertSample<std::uint16_t>(sample); };
    const auto toSigned = [](std::uint16_t sample) { return Vyk::ConvertSample<std::int16_t>(sample); };
    std::uint16_t samples[]{toUnsigned(c0), toUnsigned(c1), toUnsigned(c2)};
    if (!TransformPixel(samples)) return false;
    c0 = toSigned(samples[0]), c1 = toSigned(samples[1]), c2 = toSigned(samples[2]);
    return true;
}

bool VYKColorManagementTransformLCMS::DoTransform(unsigned char& c0, unsigned char& c1,
                                                  unsigned char& c2) const
{
    unsigned char samples[]{c0, c1, c2};
    if (!TransformPixel(samples)) return false;
    c0 = samples[0], c1 = samples[1], c2 = samples[2];
    return true;
}

// Transforms signed RGB pixels that may have further samples between them. The extra channels of
// the input are skipped, and those of the output come on top of the channels of its layout and are
// not written.
bool VYKColorManagementTransformLCMS::TransformInterlacedArray(const short* input, int inputExtraChannels,
                                                               short* output, int outputExtraChannels,
                                                               int pixelCount) const
{
    if (!IsReady()) return Vyk::FailFmt("{} - Profile management not ready", VYK_FUNCTION);
    if (!Vyk::IsInterlacedSampleLayout(inputSampleLayout_) ||
        !Vyk::IsInterlacedSampleLayout(outputSampleLayout_))
        return Vyk::FailFmt("{} - Only Interlaced format is supported", VYK_FUNCTION);
    // The input must be exactly RGB without alpha, since three colors per pixel are packed below.
    // The output may have any number of channels, but each of 16 bits.
    if (inputFormat_ != TYPE_RGB_16 || T_BYTES(outputFormat_) != 2)
        return Vyk::FailFmt("{} - Incompatible input profile used for transform (must be UInt16)",
                            VYK_FUNCTION);
    // An empty array is a success, but only if the transform passes the checks above. It also
    // keeps a negative count from becoming a huge size.
    if (pixelCount <= 0) return true;

    const auto count = static_cast<std::size_t>(pixelCount);
    // All input is read into this buffer before the first output is written, so both arrays may
    // share memory.
    std::vector<std::uint16_t> colors(3 * count);
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t channel = 0; channel < 3; ++channel)
            colors[3 * i + channel] =
                Vyk::ConvertSample<std::uint16_t>(input[(3 + inputExtraChannels) * i + channel]);

    // Little CMS leaves alpha as it is: opaque.
    const auto channels = static_cast<std::size_t>(Vyk::GetNumChannelsOfSampleLayout(outputSampleLayout_));
    // The channels include alpha if the layout has it. For RGBA, two pixels take 8 samples, of
    // which numbers 3 and 7 keep the 0xFFFF.
    std::vector<std::uint16_t> results(channels * count, 0xFFFF);
    cmsDoTransform(transform_, colors.data(), results.data(), static_cast<cmsUInt32Number>(count));
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t channel = 0; channel < channels; ++channel)
            output[(channels + outputExtraChannels) * i + channel] =
                Vyk::ConvertSample<std::int16_t>(results[channels * i + channel]);
    return true;
}
