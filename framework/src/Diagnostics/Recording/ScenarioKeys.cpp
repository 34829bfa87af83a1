#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>

#include "Diagnostics/Recording/KeyTexts.h"

namespace Vyk
{

const std::string kNullString = kNullText;

const std::string kScenarioKeyClassName = "className";
const std::string kScenarioKeyInstanceId = "instanceId";
const std::string kScenarioKeyAction = "action";
const std::string kScenarioKeyParameters = "parameters";
const std::string kScenarioKeyTimeStamp = "timestamp";
const std::string kScenarioKeyAbsoluteTimeStamp = "timestampAbsolute";

const std::string kScenarioKeyImageId = "imageId";
const std::string kScenarioKeyImagePath = kImagePathText;
const std::string kScenarioKeyIsLoaded = "isLoaded";
const std::string kScenarioKeyWidth = "width";
const std::string kScenarioKeyHeight = "height";
const std::string kScenarioKeySampleType = "sampleType";
const std::string kScenarioKeySampleLayout = "sampleLayout";
const std::string kScenarioKeyImageFileType = "imageFileType";
const std::string kScenarioKeyColorSpace = "colorSpace";

const std::string kScenarioKeyCaf = kCafText;
const std::string kScenarioKeyCafPath = "cafPath";
const std::string kScenarioKeyProfileDescription = "profileDescription";
const std::string kScenarioKeyIsNewProfile = "isNewProfile";
const std::string kScenarioKeyContext = "context";

const std::string kScenarioKeyTargetInstanceId = kTargetInstanceText;
const std::string kScenarioKeyRelatedAgent = kRelatedAgentText;
const std::string kScenarioKeyThreadGraph = "threadGraph";

const std::string kScenarioKeyTargetName = "name";
const std::string kScenarioKeyTargetMode = "mode";
const std::string kScenarioKeyScale = "scale";
const std::string kScenarioKeyPriority = "priority";
const std::string kScenarioKeyStatus = "status";
const std::string kScenarioKeyROI = "roi";
const std::string kScenarioKeyEffectiveParameters = "effectiveParameters";
const std::string kScenarioKeyScheduleId = "scheduleId";
const std::string kScenarioKeyConfig = "config";

const std::string kScenarioKeyIsEstimation = kIsEstimationText;

}  // namespace Vyk
