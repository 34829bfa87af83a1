#pragma once

#include <Vyk/Foundation/Object.h>
#include <Vyk/Foundation/Values/ByteArray.h>

#include <cstdint>
#include <memory>
#include <string>

class VYKColorManagementProfile;

namespace Vyk
{

/// The colour space of an image or a colour. It never changes.
class VYK_API ColorSpace : public Object
{
public:
    enum ProfileType : std::int32_t
    {
        kProfileTypeRGB = 0,
        kProfileTypeCMYK = 1,
    };

    // Construction never throws; IsProfileCreated tells whether it succeeded.

    /// sRGB.
    ColorSpace();

    /// Reads a profile file.
    explicit ColorSpace(const std::string& path);

    /// Copies the bytes of a profile.
    ColorSpace(const void* data, std::uint64_t size);
    explicit ColorSpace(std::shared_ptr<const VYKColorManagementProfile> profile);

    // Shared objects that live as long as the library.
    static const ColorSpace& sRGBColorSpace();
    static const ColorSpace& AdobeRGBColorSpace();
    static const ColorSpace& VykWideGamutColorSpace();
    static const ColorSpace& KorvaneProPhotoGamma10RGBColorSpace();
    static const ColorSpace& KorvaneProPhotoGamma18RGBColorSpace();

    bool IsProfileCreated() const { return profile_ != nullptr; }
    std::shared_ptr<const VYKColorManagementProfile> GetVYKColorManagementProfile() const { return profile_; }

    std::string GetDescription() const;
    ByteArray GetICCProfileData() const;

    /// The path of a profile file; a fixed text for other profiles.
    std::string GetICCProfilePath() const;

    /// Throws std::runtime_error for other types and without a profile.
    ProfileType GetProfileType() const;
    bool IsSame(const ColorSpace& other) const;

    // Whether pixels of the colour space can be read, and written.
    bool IsValidForReadingData() const;
    bool IsValidForExportingData() const;

    /// Writes the profile as an ICC file, and the folders that it needs.
    bool Dump(const std::string& path) const;

private:
    ~ColorSpace() override;

    std::shared_ptr<const VYKColorManagementProfile> profile_;
};

}  // namespace Vyk
