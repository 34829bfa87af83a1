/*
 * Builds a small CMYK printer profile in memory for tests that need a profile which isn't RGB. Two
 * simple formulas, one from ink to Lab and one roughly back, are sampled into lookup tables and
 * stored as the two conversion tags. The finished profile is serialized into a string, so callers
 * own plain bytes and no Little CMS handle.
 */
#include "Color/Profiles/CmykProfile.h"

#include <algorithm>

#include <lcms2.h>

namespace VykTest
{

namespace
{

// Lightness stands for black ink, a and b for magenta against cyan and yellow against its absence.

int InkToLab(const cmsUInt16Number in[], cmsUInt16Number out[], void*)
{
    // Black counts fully and the other inks a sixth each: all three at 65535 add 32767. The sum is
    // cut at 65535 so that the lightness below can't wrap around.
    const int ink = std::min(65535, in[3] + (in[0] + in[1] + in[2]) / 6);
    out[0] = static_cast<cmsUInt16Number>(65535 - ink);
    // A quarter of an ink moves a by at most 16383 from the neutral 32896, so the result stays
    // between 16513 and 49279 and fits the cast.
    out[1] = static_cast<cmsUInt16Number>(32896 + in[1] / 4 - in[0] / 4);
    out[2] = static_cast<cmsUInt16Number>(32896 + in[2] / 4);
    return TRUE;
}

int LabToInk(const cmsUInt16Number in[], cmsUInt16Number out[], void*)
{
    const auto clamp = [](int value) { return static_cast<cmsUInt16Number>(std::clamp(value, 0, 65535)); };
    // Cyan and magenta come from opposite sides of neutral, so at most one is above zero: an a of
    // 40000 gives magenta 28416 and cyan 0. The way back isn't exact, as pure magenta returns as
    // 65532 with 10922 of black.
    out[0] = clamp(4 * (32896 - in[1]));
    out[1] = clamp(4 * (in[1] - 32896));
    out[2] = clamp(4 * (in[2] - 32896));
    out[3] = clamp(65535 - in[0]);
    return TRUE;
}

void AddTable(cmsHPROFILE profile, cmsTagSignature tag, cmsSAMPLER16 sampler, int inputs, int outputs)
{
    cmsPipeline* pipeline = cmsPipelineAlloc(nullptr, inputs, outputs);
    cmsStage* table = cmsStageAllocCLut16bit(nullptr, 9, inputs, outputs, nullptr);
    cmsStageSampleCLut16bit(table, sampler, nullptr, 0);
    // Null curves are identities, so the table alone decides the result.
    cmsPipelineInsertStage(pipeline, cmsAT_END, cmsStageAllocToneCurves(nullptr, inputs, nullptr));
    cmsPipelineInsertStage(pipeline, cmsAT_END, table);
    cmsPipelineInsertStage(pipeline, cmsAT_END, cmsStageAllocToneCurves(nullptr, outputs, nullptr));
    // Writing stores a copy of the pipeline, which is why it can be freed next, together with the
    // stages it took over.
    cmsWriteTag(profile, tag, pipeline);
    cmsPipelineFree(pipeline);
}

}  // namespace

std::string MakeCmykProfile()
{
    cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
    cmsSetDeviceClass(profile, cmsSigOutputClass);
    cmsSetColorSpace(profile, cmsSigCmykData);
    cmsSetPCS(profile, cmsSigLabData);
    cmsMLU* description = cmsMLUalloc(nullptr, 1);
    cmsMLUsetASCII(description, "en", "US", "Test printer");
    cmsWriteTag(profile, cmsSigProfileDescriptionTag, description);
    cmsMLUfree(description);
    const cmsCIEXYZ paper{0.85, 0.88, 0.60};
    cmsWriteTag(profile, cmsSigMediaWhitePointTag, &paper);
    AddTable(profile, cmsSigAToB0Tag, InkToLab, 4, 3);
    AddTable(profile, cmsSigBToA0Tag, LabToInk, 3, 4);

    cmsUInt32Number size = 0;
    // Without a buffer the call only reports the size needed, and the second call fills the
    // string.
    cmsSaveProfileToMem(profile, nullptr, &size);
    std::string bytes(size, '\0');
    cmsSaveProfileToMem(profile, bytes.data(), &size);
    cmsCloseProfile(profile);
    return bytes;
}

}  // namespace VykTest
