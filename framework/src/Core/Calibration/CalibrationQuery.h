#pragma once

#include "Core/Calibration/SQLite.h"

#include <string>
#include <vector>

namespace Vyk
{

/// What an image tells about its lens and the shot. 0 and the empty text stand for "not known".
struct CafImageParams
{
    bool isRaw = false;
    double minFocal = 0;
    double maxFocal = 0;
    double apertureAtMinFocal = 0;
    double apertureAtMaxFocal = 0;
    double focal = 0;
    double fNumber = 0;
    double apexAperture = 1;  ///< also an f-number
    std::string lensId;
    std::string lensName;

    bool HasLensRanges() const
    {
        return minFocal != 0 || maxFocal != 0 || apertureAtMinFocal != 0 || apertureAtMaxFocal != 0;
    }
};

/// Every statement that runs on the module index.
namespace CalibrationQuery
{

using Texts = std::vector<std::string>;

// These select the identifiers of the modules of a body that fit a shot.

SqlStatement ForCheckingBodyAndBridge(const std::string& body, bool isRaw);
SqlStatement ForCheckingExtendedParams(const std::string& body, const CafImageParams& params);
SqlStatement ForCheckingExtendedParamsAndLensId(const std::string& body, const CafImageParams& params);
SqlStatement ForCheckingExtendedParamsAndLensName(const std::string& body, const CafImageParams& params);

/// The four range values and the identifier of those candidates that come near the shot.
SqlStatement ForGettingLensesParams(const std::string& body, const Texts& candidates, double focal,
                                    double aperture);

/// Fails for a file that is no index.
SqlStatement ForCheckingIfDBIsAnIndex();
SqlStatement ForCheckingIfDBContainsLensThumbnails();
SqlStatement ForCheckingIfProfileIsOutOfDate(const std::string& idPrefix);
SqlStatement ForGettingAvailableModules();
SqlStatement ForGettingMetadata(const std::string& key);
SqlStatement ForGettingModuleInfo(bool withThumbnail, const std::string& idPrefix);
SqlStatement ForGettingModulesInfo(bool withThumbnail);

/// With modules, a body comes once for each of its modules, whose identifier is the second column.
SqlStatement ForGettingMatchingBodyIdentifiers(const Texts& words, bool withModules);
SqlStatement ForGettingMatchingCafIdentifiers(const Texts& words);

}  // namespace CalibrationQuery

}  // namespace Vyk
