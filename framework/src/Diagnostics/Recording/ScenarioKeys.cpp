/*
 * Defines the texts of the keys under which recorded calls store their fields and parameters. The
 * code that writes a recording and the code that builds models from it share them, so a changed
 * text no longer matches recordings made before. The strings are allocated at static
 * initialization and never freed, so that code running at program exit can still read them; static
 * initializers in other files can't rely on them yet.
 */
#include <Vyk/Diagnostics/Recording/ScenarioKeys.h>

namespace Vyk
{

// Marks what is absent: an empty parameter list in the log, and a profile without a module.
const std::string& kNullString = *new std::string("(null)");

// These six make up the outer dictionary that AsDictionary returns.
const std::string& kScenarioKeyClassName = *new std::string("className");
const std::string& kScenarioKeyInstanceId = *new std::string("instanceId");
const std::string& kScenarioKeyAction = *new std::string("action");
const std::string& kScenarioKeyParameters = *new std::string("parameters");
const std::string& kScenarioKeyTimeStamp = *new std::string("timestamp");
const std::string& kScenarioKeyAbsoluteTimeStamp = *new std::string("timestampAbsolute");

const std::string& kScenarioKeyImageId = *new std::string("imageId");
const std::string& kScenarioKeyImagePath = *new std::string("imagePath");
const std::string& kScenarioKeyIsLoaded = *new std::string("isLoaded");
const std::string& kScenarioKeyWidth = *new std::string("width");
const std::string& kScenarioKeyHeight = *new std::string("height");
const std::string& kScenarioKeySampleType = *new std::string("sampleType");
const std::string& kScenarioKeySampleLayout = *new std::string("sampleLayout");
const std::string& kScenarioKeyImageFileType = *new std::string("imageFileType");
const std::string& kScenarioKeyColorSpace = *new std::string("colorSpace");

const std::string& kScenarioKeyCaf = *new std::string("caf");
const std::string& kScenarioKeyCafPath = *new std::string("cafPath");
const std::string& kScenarioKeyProfileDescription = *new std::string("profileDescription");
const std::string& kScenarioKeyIsNewProfile = *new std::string("isNewProfile");
const std::string& kScenarioKeyContext = *new std::string("context");

// The values are ids of other objects, which the model builder looks up among those alive.
const std::string& kScenarioKeyTargetInstanceId = *new std::string("targetInstance");
const std::string& kScenarioKeyRelatedAgent = *new std::string("relatedAgent");
const std::string& kScenarioKeyThreadGraph = *new std::string("threadGraph");

const std::string& kScenarioKeyTargetName = *new std::string("name");
const std::string& kScenarioKeyTargetMode = *new std::string("mode");
const std::string& kScenarioKeyScale = *new std::string("scale");
const std::string& kScenarioKeyPriority = *new std::string("priority");
const std::string& kScenarioKeyStatus = *new std::string("status");
const std::string& kScenarioKeyROI = *new std::string("roi");
const std::string& kScenarioKeyEffectiveParameters = *new std::string("effectiveParameters");
const std::string& kScenarioKeyScheduleId = *new std::string("scheduleId");
const std::string& kScenarioKeyConfig = *new std::string("config");

// Read for events as well as for agents, targets and graphs.
const std::string& kScenarioKeyIsEstimation = *new std::string("isEstimation");

}  // namespace Vyk
