#pragma once

#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Foundation/Object.h>

#include <memory>
#include <string>
#include <vector>

class VYKCriticalSection;

namespace Vyk
{

class CalibrationModuleContext;
class Exif;
class Image;

/// One calibration file. All but what its header tells needs Load first. Any thread may use it.
class VYK_API CalibrationModule : public Object
{
public:
    /// Reads the header, or throws an Exception named "I/O Exception". The path is UTF-8.
    explicit CalibrationModule(const std::string& path);

    bool Load();
    bool IsLoaded() const;

    std::string GetPath() const { return path_; }
    std::string GetModuleID() const { return moduleId_; }
    std::string GetProfileDescription() const { return description_; }
    std::string GetHelp() const { return help_; }

    /// The modules that this one replaces.
    void GetCanceledModuleIDs(std::vector<std::string>& ids) const { ids = canceledIds_; }

    // The image sizes that the module was made for.

    int GetNumberOfValidSizes() const;
    bool GetValidSizeAt(int index, int* width, int* height) const;
    bool GetClosestValidSize(int width, int height, int* validWidth, int* validHeight) const;

    /// For a raw image, prefers the size of the camera's JPEG files.
    bool GetClosestValidJpegSize(const Exif& exif, int width, int height, int* validWidth,
                                 int* validHeight) const;

    // Whether the image is in a state that the module can correct.

    bool ValidateImage(const Exif& exif, const Image& image) const;
    bool ValidateImageWithSizeTolerance(const Exif& exif, int width, int height, int tolerance) const;

    // What the module makes of the metadata. A damaged module can throw a VykException.

    /// Some lenses record one focal length for a range of them. 0, with the range untouched, when there is
    /// no focal length.
    float GetFocalLength(const Exif& exif, float& min, float& max) const;
    bool IsFocalAmbiguous(const Exif& exif) const;

    /// Not above 0 when the distance is unknown.
    float GetFocus(const Exif& exif) const;
    bool IsFocusUnknown(const Exif& exif) const;
    bool GetFocusRange(const Exif& exif, std::vector<float>& range) const;

    /// Writes these answers beside the values of the metadata, as JSON.
    bool DumpCafInfoIntoFile(const Exif& exif, const std::string& path) const;

    // The models for one image; empty after a failure. A context keeps its module alive.

    std::shared_ptr<CalibrationModuleContext> CreateContext(const Exif& exif, unsigned int width,
                                                            unsigned int height) const;

    /// For a raw image, with the size of the camera's JPEG files.
    std::shared_ptr<CalibrationModuleContext> CreateContext(const Image& image, const Exif& exif) const;
    std::shared_ptr<CalibrationModuleContext> CreateContextWithClosestValidJpegSize(
        const Exif& exif, int width, int height, ImageOrientation orientation) const;

protected:
    ~CalibrationModule() override;

private:
    /// One for all modules.
    static const VYKCriticalSection& CriticalSection();

    /// Null, with a message in the name of the operation, before Load.
    vykCorrection::ModuleData* ModuleData(const char* operation) const;

    bool GetFocalLengthAmbiguityRange(const Exif& exif, float& min, float& max, float& value) const;
    std::shared_ptr<CalibrationModuleContext> CreateContextInternal(const Exif& exif, unsigned int width,
                                                                    unsigned int height,
                                                                    ImageOrientation orientation) const;

    std::string path_;
    std::vector<std::string> canceledIds_;
    std::string moduleId_;
    std::string description_;
    std::string help_;
    vykCorrection::OwnedModule moduleData_;
};

}  // namespace Vyk
