#pragma once

#include <Vyk/Correction/Functions/FunctionInfo.h>
#include <Vyk/Correction/Models/CafInfo.h>
#include <Vyk/Correction/Properties/ParamsNaming.h>

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace VykTest
{

enum DefectType : unsigned int
{
    kDistortion = 2,
    kVignetting = 4,
    kBlur = 16,
};

/// The functions of a module that the library asks for, and those of the tests.
enum FunctionId : int
{
    kImageMode = -1003,
    kFocusIsInExif = -1010,
    kFocusRange = -1011,
    kFocal = -81000000,
    kFocalAmbiguities = -81005200,
    kAperture = -81010000,
    kIso = -81020000,
    kFocus = -81030000,

    kChosenFocus = 5000,  ///< what the host has set, or else 1000
    kRadialFactor,        ///< of a radius: where the lens puts that point, or how much light is left there
};

/// What is measured of a lens.
struct LensData
{
    std::vector<float> distortionFocals;

    /// The factors of r^0 to r^3 at a focal length; r is 1 at half the short side.
    std::function<std::vector<float>(float focal)> distortion;

    /// Focal lengths, f-numbers and distances.
    std::array<std::vector<float>, 3> vignettingAxes;

    /// The factors of r^0, r^2, r^4 and r^6; r is 1 in the corner.
    std::function<std::vector<float>(float focal, float aperture, float distance)> vignetting;
};

/// Writes a calibration file through the exported classes, as a calibration tool would. It reads focal
/// length, aperture and ISO speed from the image, and refuses other sizes and the software "Editor".
class ModuleWriter
{
public:
    using Sizes = std::vector<std::array<float, 2>>;

    explicit ModuleWriter(const std::string& id, const Sizes& sizes = {{60, 40}});

    ModuleWriter& Cancel(const std::string& id);

    // These take the description over.

    ModuleWriter& Set(int functionId, FunctionData* data);
    ModuleWriter& SetInRecord(unsigned int defectType, int functionId, FunctionData* data);

    ModuleWriter& SetConstant(int functionId, float value);
    ModuleWriter& SetList(int functionId, const std::vector<float>& values);

    /// A function that can be created, but throws when it is evaluated.
    ModuleWriter& SetBroken(int functionId);

    /// A record for vignetting, then one for distortion; their algorithm ids are their defect types.
    ModuleWriter& SetLens(const LensData& lens);

    /// Answers the path.
    std::string Write(const std::string& path) const;

private:
    CafInfo header_;
    CParamsNaming naming_;
    std::shared_ptr<FunctionInfoList> common_;
    std::map<unsigned int, std::shared_ptr<FunctionInfoList>, std::greater<>> records_;
};

}  // namespace VykTest
