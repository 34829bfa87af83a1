#pragma once

#include <Vyk/Color/Profiles/ColorManagementProfile.h>

/// A profile opened by Little CMS.
class VYKColorManagementProfileLCMS : public VYKColorManagementProfile
{
public:
    /// Owns the handle.
    VYKColorManagementProfileLCMS(const VYKICCProfile& icc, VYKColorManagementProfileID id,
                                  ShouldCopy shouldCopy, const std::string& fileName, void* handle);
    ~VYKColorManagementProfileLCMS() override;

    /// Null, with a logged error, for bytes that are no profile.
    static std::shared_ptr<VYKColorManagementProfile> Create_FromICCProfile(const VYKICCProfile& icc,
                                                                            VYKColorManagementProfileID id,
                                                                            ShouldCopy shouldCopy,
                                                                            const std::string& fileName);

    /// With the primaries that the feature toggle chooses.
    static std::shared_ptr<const VYKColorManagementProfile> Create_VykWideGamut();
    static std::shared_ptr<const VYKColorManagementProfile> Create_VykWideGamut(bool proPhotoPrimaries);

    /// Sends the messages of Little CMS to the log, from the first call on.
    static void InitializeLCMSErrorHandler();

    void* GetCMSProfile(VYKColorManagementAPI_ID api) const override;
    std::string GetDescription() const override;
    VYKIccColorSpaceSignature GetIccColorSpaceSignature() const override;
    VYKIccProfileClass GetIccProfileClass() const override;
    Vyk::ByteArray ComputeICCProfileData() const override;

    /// Throws std::runtime_error for colours that lie nearly in one plane.
    std::optional<MatrixAndToneCurve> GetMatrixAndToneCurveXYZ2RGB() const override;
    std::optional<MatrixAndToneCurve> GetMatrixAndToneCurveRGB2XYZ() const override;

private:
    void* handle_;
};
