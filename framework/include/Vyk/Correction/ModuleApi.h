#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/ImageOrientation.h>

#include <memory>
#include <string>
#include <vector>

class CompositeModel;
class VYKExif;

/// Loads calibration files and binds their models to images. Nothing here locks. A null module or context
/// gives false, null or nothing. Paths are UTF-8.
namespace vykCorrection
{

class ExtraData;

/// A loaded calibration file. It must outlive its contexts.
struct ModuleData;

/// The models of a module for one image.
struct ModuleContext;

/// Reads only the header of the file.
VYK_API bool LoadModuleInfo(const std::string& path, std::string& cafId,
                            std::vector<std::string>& canceledIds, std::string& description,
                            std::string& help);

VYK_API ModuleData* CreateModule(const std::string& path);
VYK_API void DestroyModule(ModuleData* module);

/// Decodes the models of the corrections, which contexts need. A damaged one is left out.
VYK_API bool DeserializeAlgoData(ModuleData* module);
VYK_API bool IsDeserialized(const ModuleData* module);

// The image sizes that the module was made for.

VYK_API int GetNumberOfValidSizes(const ModuleData* module);
VYK_API bool GetValidSizeAt(const ModuleData* module, int index, int& width, int& height);

/// Whether the image is in a state that the module can correct; logs why not.
VYK_API bool Validate(const ModuleData* module, const VYKExif& exif, int width, int height);

// What the module makes of the metadata. A function that fails while it is evaluated throws a VykException.

// The value stays as it was when the module has no such function or the image lacks what it needs. False
// when the function is damaged.

VYK_API bool GetAperture(const ModuleData* module, const VYKExif& exif, float& value);
VYK_API bool GetIso(const ModuleData* module, const VYKExif& exif, float& value);
VYK_API bool GetSharpen(const ModuleData* module, const VYKExif& exif, float& value);
VYK_API bool GetDigitalZoom(const ModuleData* module, const VYKExif& exif, float& value);

/// False when the image does not tell it.
VYK_API bool GetNoiseReduction(const ModuleData* module, const VYKExif& exif, float& value);

/// Whether the lens records this focal length for a whole range of them. If not, all three outputs are the
/// focal length; without one they stay as they were.
VYK_API bool GetFocalLengthAmbiguity(const ModuleData* module, const VYKExif& exif, float& min, float& max,
                                     float& focal);
VYK_API std::vector<float> GetFocusRange(const ModuleData* module, const VYKExif& exif);

/// The distance is -1 when the module has no way to tell it, and 0 after a failure.
VYK_API bool GetImageFocus(const ModuleData* module, const VYKExif& exif, float& distance);

/// Copies the metadata. Null before DeserializeAlgoData.
VYK_API ModuleContext* CreateContext(const ModuleData* module, const VYKExif& exif, int width, int height,
                                     Vyk::ImageOrientation orientation);
VYK_API void DestroyContext(ModuleContext* context);

/// The model of blur (0), vignetting (1), or distortion and chromatic aberration (2). It belongs to the
/// context; null when the module has none.
VYK_API CompositeModel* GetModuleData(ModuleContext* context, int slot);

// Changes reach the functions that are created after the next Recollect.

VYK_API ExtraData* GetExtraData(ModuleContext* context);
VYK_API void SetFocalLength(ModuleContext* context, float focal);
VYK_API void Recollect(ModuleContext* context);

struct Destroyer
{
    void operator()(ModuleData* module) const { DestroyModule(module); }
    void operator()(ModuleContext* context) const { DestroyContext(context); }
};
using OwnedModule = std::unique_ptr<ModuleData, Destroyer>;
using OwnedContext = std::unique_ptr<ModuleContext, Destroyer>;

}  // namespace vykCorrection
