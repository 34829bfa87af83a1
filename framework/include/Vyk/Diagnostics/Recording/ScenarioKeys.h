#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

// None of them is ever destroyed: threads may still record while the process ends.

/// Stands for no object.
VYK_API extern const std::string& kNullString;

// The keys of a call in a recording file.
VYK_API extern const std::string& kScenarioKeyClassName;
VYK_API extern const std::string& kScenarioKeyInstanceId;
VYK_API extern const std::string& kScenarioKeyAction;
VYK_API extern const std::string& kScenarioKeyParameters;
VYK_API extern const std::string& kScenarioKeyTimeStamp;
VYK_API extern const std::string& kScenarioKeyAbsoluteTimeStamp;

// Parameters that describe an image.
VYK_API extern const std::string& kScenarioKeyImageId;
VYK_API extern const std::string& kScenarioKeyImagePath;
VYK_API extern const std::string& kScenarioKeyIsLoaded;
VYK_API extern const std::string& kScenarioKeyWidth;
VYK_API extern const std::string& kScenarioKeyHeight;
VYK_API extern const std::string& kScenarioKeySampleType;
VYK_API extern const std::string& kScenarioKeySampleLayout;
VYK_API extern const std::string& kScenarioKeyImageFileType;
VYK_API extern const std::string& kScenarioKeyColorSpace;

// Parameters that describe an agent's calibration profile.
VYK_API extern const std::string& kScenarioKeyCaf;
VYK_API extern const std::string& kScenarioKeyCafPath;
VYK_API extern const std::string& kScenarioKeyProfileDescription;
VYK_API extern const std::string& kScenarioKeyIsNewProfile;
VYK_API extern const std::string& kScenarioKeyContext;

// Parameters that name another object. They hold the text Format("%p", object): a file does not keep a
// pointer Value.
VYK_API extern const std::string& kScenarioKeyTargetInstanceId;
VYK_API extern const std::string& kScenarioKeyRelatedAgent;
VYK_API extern const std::string& kScenarioKeyThreadGraph;

// Parameters of targets, their work and the engine. What they mean is up to the host.
VYK_API extern const std::string& kScenarioKeyTargetName;
VYK_API extern const std::string& kScenarioKeyTargetMode;
VYK_API extern const std::string& kScenarioKeyScale;
VYK_API extern const std::string& kScenarioKeyPriority;
VYK_API extern const std::string& kScenarioKeyStatus;
VYK_API extern const std::string& kScenarioKeyROI;
VYK_API extern const std::string& kScenarioKeyEffectiveParameters;
VYK_API extern const std::string& kScenarioKeyScheduleId;
VYK_API extern const std::string& kScenarioKeyConfig;

// The recorder adds this one to every call.
VYK_API extern const std::string& kScenarioKeyIsEstimation;

}  // namespace Vyk
