#pragma once

#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>

#include <memory>

/// The parameters that the store's common model names, read from the image. Null when either is missing.
inline std::unique_ptr<const GlobalParamEvaluator> ImageParameters(const CalDataStore* store,
                                                                   const VYKImageBase* image)
{
    const auto* contents = dynamic_cast<const CalDataStoreImpl*>(store);
    if (!contents || !image) return nullptr;
    return std::make_unique<GlobalParamEvaluator>(
        PropertySourceCreatorContext::OfImage(*image, CorUserPref::GetAllDefectTypes()),
        contents->GetCommonModel().GetParamsNaming());
}
