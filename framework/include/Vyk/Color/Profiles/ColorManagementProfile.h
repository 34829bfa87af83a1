#pragma once

#include <Vyk/Color/Profiles/IccProfile.h>
#include <Vyk/Foundation/Math/Matrix33.h>
#include <Vyk/Foundation/Values/ByteArray.h>

#include <cstddef>
#include <functional>
#include <iosfwd>
#include <memory>
#include <optional>
#include <string>
#include <tuple>
#include <utility>

namespace Vyk
{
class ColorSpace;
}

/// Where a profile comes from.
enum class VYKColorManagementProfileID : std::int32_t
{
    Invalid = -2,
    None = -1,
    sRGB = 0,
    AdobeRGB = 1,
    Rec2020 = 2,
    ProPhotoRGB = 3,
    KorvaneProPhotoGamma10RGB = 4,
    KorvaneProPhotoGamma18RGB = 5,
    DisplayP3 = 6,
    VykWideGamut = 7,
    File = 8,
    Embedded = 9,  ///< bytes of an image or of the host
    Count = 10,
};

VYK_API std::ostream& operator<<(std::ostream& stream, const VYKColorManagementProfileID& id);

/// The engine that interprets profiles.
enum class VYKColorManagementAPI_ID : std::int32_t
{
    LCMS = 0,
};

/// Four characters, the first in the highest byte.
enum VYKIccColorSpaceSignature : std::uint32_t
{
    kIccColorSpaceRGB = 0x52474220,
    kIccColorSpaceGray = 0x47524159,
    kIccColorSpaceCMYK = 0x434D594B,
};

enum class VYKIccProfileClass : std::int32_t
{
    Input = 0,
    Display = 1,
    Output = 2,
    DeviceLink = 3,
    ColorSpace = 4,
    Abstract = 5,
    NamedColor = 6,
    Camp = 7,
    Gmmp = 8,
    Invalid = 9,
};

/// An ICC profile. It never changes, so everybody shares it.
class VYK_API VYKColorManagementProfile
{
public:
    using Pointer = std::shared_ptr<const VYKColorManagementProfile>;

    /// A matrix between linear RGB and XYZ and the curve that goes with it.
    using MatrixAndToneCurve = std::tuple<Matrix33<float>, std::function<float(float)>>;

    enum class ShouldCopy : std::int32_t
    {
        Yes = 0,
        No = 1,  ///< the bytes stay available elsewhere
    };

    VYKColorManagementProfile(const VYKColorManagementProfile&) = delete;
    VYKColorManagementProfile& operator=(const VYKColorManagementProfile&) = delete;
    virtual ~VYKColorManagementProfile();

    // The factories answer null when there is no profile, and for an unknown engine.

    /// One of the framework's own profiles. Throws std::runtime_error for an identifier of another source.
    static Pointer Create_FromID(VYKColorManagementProfileID id, VYKColorManagementAPI_ID api);
    static Pointer Create_FromFile(const std::wstring& path, VYKColorManagementAPI_ID api);

    /// The profile that the image was loaded with; sRGB when there is none.
    static Pointer Create_FromExif(const VYKExif& exif, VYKColorManagementAPI_ID api);
    static Pointer Create_FromExif_NoDefault(const VYKExif& exif);

    /// Identifies the bytes of a profile; -2 when there are none.
    static int ComputeHash(const void* data, std::uint64_t size);

    /// Sends the engine's messages to the log.
    static void InitializeGlobals(VYKColorManagementAPI_ID api);

    /// Whether pixels can be converted from one profile to the other.
    static bool CanTransform(Pointer input, Pointer output);

    // Whether pixels of the profile convert to the framework's working spaces, and back.
    static bool IsValidForReadingData(Pointer profile);
    static bool IsValidForExportingData(Pointer profile);

    /// The engine's own object, or null for another engine.
    virtual void* GetCMSProfile(VYKColorManagementAPI_ID api) const = 0;

    /// Empty for the built-in profiles.
    virtual const VYKICCProfile& GetVYKICCProfile() const;
    virtual std::string GetDescription() const = 0;
    virtual VYKIccColorSpaceSignature GetIccColorSpaceSignature() const = 0;
    virtual VYKIccProfileClass GetIccProfileClass() const = 0;

    /// The profile as the engine writes it.
    virtual Vyk::ByteArray ComputeICCProfileData() const;

    // Empty unless one curve serves all three colours. To RGB throws std::runtime_error for a damaged profile
    // whose colours lie nearly in one plane.
    virtual std::optional<MatrixAndToneCurve> GetMatrixAndToneCurveXYZ2RGB() const;
    virtual std::optional<MatrixAndToneCurve> GetMatrixAndToneCurveRGB2XYZ() const;

    VYKColorManagementProfileID GetID() const { return id_; }
    VYKColorManagementAPI_ID GetAPI_ID() const { return api_; }
    int GetHash() const { return hash_; }

    /// The path of a profile file; a fixed text for other profiles.
    std::string GetFileName() const { return fileName_; }

    bool IsRGBColorSpaceProfile() const { return GetIccColorSpaceSignature() == kIccColorSpaceRGB; }
    bool IsGrayColorSpaceProfile() const { return GetIccColorSpaceSignature() == kIccColorSpaceGray; }
    bool IsCMYKColorSpaceProfile() const { return GetIccColorSpaceSignature() == kIccColorSpaceCMYK; }

    /// Whether both have the same origin in the framework or the same bytes.
    bool IsSameAs(const VYKColorManagementProfile& other) const;

    // Whether colour space and device class suit pixels that are read, and pixels that are written.
    bool IsSupportedForReadingData() const;
    bool IsSupportedForExportingData() const;

    /// Makes this the profile of an image.
    bool SetToVYKExif(VYKExif& exif) const;

protected:
    VYKColorManagementProfile(const VYKICCProfile& icc, VYKColorManagementProfileID id,
                              VYKColorManagementAPI_ID api, int hash, ShouldCopy shouldCopy,
                              const std::string& fileName);

private:
    friend class Vyk::ColorSpace;

    static Pointer Create_FromHardCoded(VYKColorManagementProfileID id, VYKColorManagementAPI_ID api);
    static Pointer Create_VykWideGamut(VYKColorManagementAPI_ID api);
    static Pointer Create_FromVYKICCProfile(const VYKICCProfile& icc, VYKColorManagementAPI_ID api);

    VYKICCProfile icc_;
    VYKColorManagementProfileID id_;
    VYKColorManagementAPI_ID api_;
    int hash_;
    std::string fileName_;
};

/// Finds the profile of an image in its original tags; sRGB when they tell nothing.
VYK_API VYKColorManagementProfileID DeduceICCProfileIDFromExif(const VYKExif& exif);
VYK_API std::optional<VYKColorManagementProfileID> DeduceICCProfileIDFromExif_NoDefault(const VYKExif& exif);

/// What was deduced when the image was loaded; sRGB when nothing was.
VYK_API VYKColorManagementProfileID ReadDeducedICCProfileIDFromExif(const VYKExif& exif);

namespace Vyk
{

/// The bytes of a built-in profile; sRGB for an identifier that has none.
VYK_API std::pair<const void*, std::size_t> GetHardCodedICCProfile(VYKColorManagementProfileID id);

}  // namespace Vyk
