/*
 * Describes a loaded correction module: its calibration store, the data chosen for each slot and
 * the image sizes it lists. Validation and context creation both take the parameter names from it
 * and use DescribeImage to turn an image into input for the property sources.
 */
#pragma once

#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>
#include <Vyk/Metadata/Exif/PropertyId.h>

#include <array>
#include <memory>
#include <vector>

namespace vykCorrection
{

/// By slot: blur, vignetting, distortion with chromatic aberration.
inline constexpr std::array<unsigned int, 3> kSlotDefectTypes{16, 4, 2};

struct ModuleData
{
    struct Size
    {
        int width;
        int height;
    };

    const CParamsNaming& Naming() const { return store->GetCommonModel().GetParamsNaming(); }

    std::unique_ptr<const CalDataStoreImpl> store;                       ///< never null
    // An entry is null where the module has nothing for that slot.
    std::array<const CalAlgoData*, kSlotDefectTypes.size()> algoData{};  ///< owned by the store
    bool isDeserialized = false;
    std::vector<Size> validSizes;
};

// The result holds the address of exif, so exif must outlive it. Sizes are cast to unsigned and
// must not be negative.
inline PropertySourceCreatorContext DescribeImage(const VYKExif& exif, int width = 0, int height = 0)
{
    return {&exif, static_cast<std::uint32_t>(width), static_cast<std::uint32_t>(height),
            CorUserPref::GetAllDefectTypes()};
}

}  // namespace vykCorrection
