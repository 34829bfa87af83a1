#pragma once

#include <Vyk/Correction/Agent/CorAlgo.h>
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Correction/VykException.h>

/// Corrects an image with the algorithm of one record, without an agent. The output is the input when the
/// algorithm works in place, and else the caller's to Delete. The flag has no effect.
///
/// Throws RunAlgoException, and another VykException for a damaged record. The output is then not written.
VYK_API void RunCorAlgo(std::uint32_t index, const CalDataStoreImpl& store, unsigned int defectTypes,
                        bool flag, VYKImageBase* input, VYKImageBase** output, VYKColorSpace& colorSpace,
                        CorAlgoFactory factory);
