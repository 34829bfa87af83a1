#pragma once

#include <Vyk/Diagnostics/Replay/ScenarioModel.h>

#include <optional>
#include <vector>

namespace Vyk
{

class TargetScenario;

/// A recorded agent of the host: the image that it worked on, its calibration profiles and its targets.
class VYK_API AgentScenario : public ScenarioModelBase
{
public:
    AgentScenario() = default;
    AgentScenario(const std::string& name, const std::chrono::nanoseconds& start,
                  const std::chrono::nanoseconds& absoluteStart, const RecordType& recordType);

    // Keep the address of the argument.

    void AddCaf(const ProfileInfo& profile) { calibrationProfileChanges.push_back(&profile); }
    void AddRelatedTarget(const TargetScenario& target) { relatedTargets.push_back(&target); }

    const std::vector<const ProfileInfo*>& GetCalibrationProfileChanges() const
    {
        return calibrationProfileChanges;
    }
    const std::vector<const TargetScenario*>& GetRelatedTargets() const { return relatedTargets; }

    /// The last change up to this time that names a module; null when there is none.
    const ProfileInfo* GetLastCalibrationProfile(const std::chrono::nanoseconds& time) const;

    std::optional<std::chrono::nanoseconds> loadTime;
    std::optional<std::chrono::nanoseconds> absoluteLoadTime;
    bool isImageLoadRecorded = false;  ///< whether the path comes from a recorded load of the image
    SelfMovable<std::string> imagePath;
    SelfMovable<std::string> sampleType;
    SelfMovable<std::string> sampleLayout;
    SelfMovable<std::string> imageFileType;
    SelfMovable<std::string> colorSpace;
    int width = 0;
    int height = 0;
    SelfMovable<std::vector<const TargetScenario*>> relatedTargets;
    SelfMovable<std::vector<const ProfileInfo*>> calibrationProfileChanges;
};

}  // namespace Vyk
