#pragma once

#include <Vyk/Correction/Properties/PropertySource.h>

#include <map>

namespace vykCorrection
{

/// The numbers that a host hands to the models of one image: the property source "ExtraData".
class VYK_API ExtraData : public vykFoundation::WritablePropertySource
{
public:
    /// In metres. What the other keys mean is up to each calibration file.
    static constexpr unsigned int kFocusDistance = 0;

    bool IsAvailable() const override { return true; }

    /// The id is the key in decimal; a text that starts with no number is key 0.
    RESULT GetProperty(const std::string& id, vykFoundation::Property& property) const override;
    void SetProperty(unsigned int key, float value) override;

private:
    std::map<unsigned int, vykFoundation::Property> properties_;
};

}  // namespace vykCorrection
