/*
 * Answers questions about image sizes, focal length and focus from one calibration module file.
 * The constructor reads only the descriptive information; Load must then create and deserialize
 * the data on which the other answers depend. That data is guarded by one lock shared by all
 * modules, and methods that hold it call others that take it again. Sizes are converted to JPEG
 * sizes or matched to the closest size the module supports before they are validated. The
 * CreateContext methods build on this and return null on failure.
 */
#include <Vyk/Core/Calibration/CalibrationModule.h>
#include <Vyk/Core/Calibration/CalibrationModuleContext.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Threads/Locks.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Threads/Forks.h"

#include <cmath>
#include <limits>
#include <optional>

namespace Vyk
{

namespace
{

struct Dimensions
{
    int width = 0;
    int height = 0;

    // Lets a size that may be absent be compared with another in one expression, as ValidJpegSize
    // does.
    bool operator==(const Dimensions&) const = default;
};

// The parameters are copies that serve as input and output of the same call, so the caller's
// values do not change.
std::optional<Dimensions> JpegSize(const Exif& exif, std::uint32_t width, std::uint32_t height)
{
    if (!GetJpegImageSize(exif, width, height, &width, &height)) return {};
    return Dimensions{static_cast<int>(width), static_cast<int>(height)};
}

/// Of two that are equally close, the first.
std::optional<Dimensions> ClosestValidSize(const vykCorrection::ModuleData* module, Dimensions size)
{
    std::optional<Dimensions> closest;
    double least = std::numeric_limits<double>::max();
    Dimensions valid;
    // Indices run from zero until the module refuses one. If it refuses the first, there is no
    // closest size.
    for (int index = 0; vykCorrection::GetValidSizeAt(module, index, valid.width, valid.height); ++index)
    {
        const double x = static_cast<double>(size.width) - valid.width;
        const double y = static_cast<double>(size.height) - valid.height;
        // Squared distances order sizes just as true distances do, and doubles keep the squares
        // from overflowing an int. For 6000 x 4000, a valid 5984 x 3992 gives 256 + 64 = 320 and
        // beats 6016 x 4016 with 512. Using ">=" keeps the first of two equal sizes.
        if (x * x + y * y >= least) continue;
        least = x * x + y * y;
        closest = valid;
    }
    return closest;
}

std::optional<Dimensions> ValidJpegSize(const vykCorrection::ModuleData* module, const Exif& exif,
                                        Dimensions size)
{
    const std::optional<Dimensions> jpeg = JpegSize(exif, size.width, size.height);
    // A JPEG size counts only if the module supports exactly that size, which is so when its
    // closest valid size is the size itself.
    return jpeg && ClosestValidSize(module, *jpeg) == jpeg ? jpeg : std::nullopt;
}

// Writes both outputs or neither, so a false result leaves the caller's values intact.
bool Give(const std::optional<Dimensions>& size, int* width, int* height)
{
    if (!size || !width || !height) return false;
    *width = size->width;
    *height = size->height;
    return true;
}

}  // namespace

// One lock serves all modules, not one each. It must be recursive, since Load calls IsLoaded while
// holding it. It is not deleted, so it outlasts the destruction of other statics.
const VYKCriticalSection& CalibrationModule::CriticalSection()
{
    static const auto& section = Vyk::LockOnFork(*new VYKCriticalSection);
    return section;
}

// Throws if the information cannot be read, so callers need a barrier such as the one in
// LoadCafFile. The module's data is not created yet.
CalibrationModule::CalibrationModule(const std::string& path) : path_(path)
{
    if (!vykCorrection::LoadModuleInfo(path, moduleId_, canceledIds_, description_, help_))
        throw Exception("I/O Exception", "Failed to load module info! path = " + path);
}

CalibrationModule::~CalibrationModule() = default;

bool CalibrationModule::Load()
{
    constexpr const char* kOperation = "Vyk::CalibrationModule::Load";
    const CalibrationProfilingScope profiling("CalibrationModule", "Load");
    const ScopeLocker lock(CriticalSection());
    // Data from an earlier call is kept, so Load can be repeated: after a failed deserialization
    // only that step is tried again.
    if (!moduleData_) moduleData_.reset(vykCorrection::CreateModule(path_));
    if (!moduleData_)
        return FailFmt("{}::{} : Cannot load calibration module from: {}", kOperation, __LINE__, path_);
    // Data that is already deserialized short-circuits the rest, and the failure is logged only if
    // deserializing fails now.
    return IsLoaded() || vykCorrection::DeserializeAlgoData(moduleData_.get()) ||
           FailFmt("{}::{} : Cannot deserialize calibration module data.", kOperation, __LINE__);
}

bool CalibrationModule::IsLoaded() const
{
    const ScopeLocker lock(CriticalSection());
    return vykCorrection::IsDeserialized(moduleData_.get());
}

// Returns null and logs the caller's name if Load has not created the data. The lock here covers
// only this check, not later use of the pointer, so methods such as GetFocus take it first and
// keep it while they read.
vykCorrection::ModuleData* CalibrationModule::ModuleData(const char* operation) const
{
    const ScopeLocker lock(CriticalSection());
    if (!moduleData_)
        LogErrorFmt("Vyk::CalibrationModule::{}::{} : Profile is not loaded.", operation, __LINE__);
    return moduleData_.get();
}

int CalibrationModule::GetNumberOfValidSizes() const
{
    const ScopeLocker lock(CriticalSection());
    return vykCorrection::GetNumberOfValidSizes(moduleData_.get());
}

bool CalibrationModule::GetValidSizeAt(int index, int* width, int* height) const
{
    const ScopeLocker lock(CriticalSection());
    // The pointers are tested first because the call dereferences them.
    return width && height && vykCorrection::GetValidSizeAt(moduleData_.get(), index, *width, *height);
}

bool CalibrationModule::GetClosestValidSize(int width, int height, int* validWidth, int* validHeight) const
{
    const ScopeLocker lock(CriticalSection());
    return Give(ClosestValidSize(moduleData_.get(), {width, height}), validWidth, validHeight);
}

// Prefers the JPEG size of the given dimensions if the module supports it. Failing that, it takes
// the closest valid size, and then that size's own JPEG size if this is supported too. It returns
// false if the module has no valid size or an output is null.
bool CalibrationModule::GetClosestValidJpegSize(const Exif& exif, int width, int height, int* validWidth,
                                                int* validHeight) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = moduleData_.get();
    if (const auto jpeg = ValidJpegSize(module, exif, {width, height}))
        return Give(jpeg, validWidth, validHeight);
    const auto closest = ClosestValidSize(module, {width, height});
    return closest && Give(ValidJpegSize(module, exif, *closest).value_or(*closest), validWidth, validHeight);
}

bool CalibrationModule::ValidateImage(const Exif& exif, const Image& image) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = ModuleData(__func__);
    const auto size = module ? JpegSize(exif, image.Width(), image.Height()) : std::nullopt;
    // Covers both a module that is not loaded and an image whose JPEG size cannot be determined.
    if (!size) return false;
    const auto validate = [&](const Exif& tags) {
        return vykCorrection::Validate(module, *tags.GetInternalExif(), size->width, size->height);
    };
    if (exif.HasKey(Exif::kMetaDataSoftwareKey)) return validate(exif);

    // Modules tell edited images by this tag, and fail without it.
    constexpr const char* kSoftware = "unknown";
    LogDebugFmt("Software tag is missing, replacing it with the default value: {}", kSoftware);
    // The caller's metadata is const, so the default goes into a copy. The copy is made only when
    // the tag is missing.
    Exif completed = exif;
    if (!completed.SetValue(Exif::kMetaDataSoftwareKey, kSoftware))
        return FailFmt("{}: Failed to set software tag.", "Vyk::CalibrationModule::ValidateImage");
    return validate(completed);
}

// Validates with the module's own closest size, not the one given, so an image that is a few
// pixels off can still pass.
bool CalibrationModule::ValidateImageWithSizeTolerance(const Exif& exif, int width, int height,
                                                       int tolerance) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = ModuleData(__func__);
    const auto valid = ClosestValidSize(module, {width, height});
    // The tolerance is inclusive and applies to width and height separately: with 16, a width of
    // 6000 passes against 5984 but not against 5983. The 64-bit parameters keep the subtraction
    // from overflowing.
    const auto isNear = [&](std::int64_t a, std::int64_t b) { return std::abs(a - b) <= tolerance; };
    return valid && isNear(width, valid->width) && isNear(height, valid->height) &&
           vykCorrection::Validate(module, *exif.GetInternalExif(), valid->width, valid->height);
}

// Returns true if the focal length is ambiguous; the value and limits come back through the
// references.
bool CalibrationModule::GetFocalLengthAmbiguityRange(const Exif& exif, float& min, float& max,
                                                     float& value) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = ModuleData(__func__);
    const auto ask = [&](const Exif& tags) {
        return vykCorrection::GetFocalLengthAmbiguity(module, *tags.GetInternalExif(), min, max, value);
    };
    // The module is asked with the caller's metadata if the framework's own focal length tag is
    // present, or if there is no plain one to fill it from. Otherwise the plain value is copied
    // into that tag on a copy.
    if (exif.HasKey(Exif::kMetaDataVykFocalLengthKey) || !exif.HasKey(Exif::kMetaDataFocalLengthKey))
        return ask(exif);
    Exif completed = exif;
    completed.SetValue(Exif::kMetaDataVykFocalLengthKey, exif.GetValue(Exif::kMetaDataFocalLengthKey));
    return ask(completed);
}

// The ambiguity flag is dropped here, so callers who need it must also ask IsFocalAmbiguous.
float CalibrationModule::GetFocalLength(const Exif& exif, float& min, float& max) const
{
    float value = 0;
    GetFocalLengthAmbiguityRange(exif, min, max, value);
    return value;
}

bool CalibrationModule::IsFocalAmbiguous(const Exif& exif) const
{
    float min = 0, max = 0, value = 0;
    return GetFocalLengthAmbiguityRange(exif, min, max, value);
}

float CalibrationModule::GetFocus(const Exif& exif) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = ModuleData(__func__);
    if (!module) return 0;
    float focus = 0;
    // The sign carries the certainty: a focus of 2.5 that the module does not vouch for is
    // returned as -2.5.
    return vykCorrection::GetImageFocus(module, *exif.GetInternalExif(), focus) ? focus : -focus;
}

// Catches the negated values of GetFocus, and also the zero it returns when no module is loaded.
bool CalibrationModule::IsFocusUnknown(const Exif& exif) const { return GetFocus(exif) < 0.0001f; }

bool CalibrationModule::GetFocusRange(const Exif& exif, std::vector<float>& range) const
{
    const ScopeLocker lock(CriticalSection());
    const auto* const module = ModuleData(__func__);
    if (!module) return false;
    range = vykCorrection::GetFocusRange(module, *exif.GetInternalExif());
    // Equal ends leave nothing to choose from, so {2, 2} is cleared and gives false, while {1, 3}
    // is kept. The caller's vector is overwritten in both cases.
    if (range.size() == 2 && range.front() == range.back()) range.clear();
    return !range.empty();
}

// Passes on a context only if its Init succeeds. ModuleData is given the public name, so that the
// log shows the method the user called.
std::shared_ptr<CalibrationModuleContext> CalibrationModule::CreateContextInternal(
    const Exif& exif, unsigned int width, unsigned int height, ImageOrientation orientation) const
{
    auto context = std::make_shared<CalibrationModuleContext>(*this, exif);
    return context->Init(ModuleData("CreateContext"), width, height, orientation) ? context : nullptr;
}

// Uses the dimensions as they are, with a default orientation. The overload that takes an image
// first converts its size to the JPEG size and returns null if there is none.
std::shared_ptr<CalibrationModuleContext> CalibrationModule::CreateContext(const Exif& exif,
                                                                           unsigned int width,
                                                                           unsigned int height) const
{
    return CreateContextInternal(exif, width, height, ImageOrientation());
}

std::shared_ptr<CalibrationModuleContext> CalibrationModule::CreateContext(const Image& image,
                                                                           const Exif& exif) const
{
    const auto size = JpegSize(exif, image.Width(), image.Height());
    return size ? CreateContext(exif, size->width, size->height) : nullptr;
}

std::shared_ptr<CalibrationModuleContext> CalibrationModule::CreateContextWithClosestValidJpegSize(
    const Exif& exif, int width, int height, ImageOrientation orientation) const
{
    // The same variables are input and output. That works because the inputs are passed by value,
    // and the outputs are written only once the result is known.
    if (!GetClosestValidJpegSize(exif, width, height, &width, &height)) return nullptr;
    return CreateContextInternal(exif, width, height, orientation);
}

}  // namespace Vyk
