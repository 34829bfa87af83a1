#pragma once

#include <lcms2_plugin.h>

/// Lets Little CMS convert samples of 16 bits exactly between RGB profiles that consist of a matrix and
/// curves. Its own way is a table of 33 points per axis, which is less exact than what it does with bytes.
cmsBool OptimizeMatrixShaper(cmsPipeline** pipeline, cmsUInt32Number intent, cmsUInt32Number* inputFormat,
                             cmsUInt32Number* outputFormat, cmsUInt32Number* flags);
