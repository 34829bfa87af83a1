#pragma once

#include <lcms2_plugin.h>

/// Lets Little CMS convert integers through the curves, matrices and tables of the profiles themselves. Its
/// own way is one table of 33 points per axis, which is up to 10 % off in a channel.
cmsBool UseExactPipeline(_cmsTransform2Fn* convert, void** userData, _cmsFreeUserDataFn* freeUserData,
                         cmsPipeline** pipeline, cmsUInt32Number* inputFormat, cmsUInt32Number* outputFormat,
                         cmsUInt32Number* flags);

/// Whether the transform works so.
bool IsExact(cmsHTRANSFORM transform);
