#pragma once

#include <Vyk/Metadata/Model/WhiteBalanceEntries.h>

#include <optional>

class ICameraBody;
class VYKExif;

namespace Vyk::Metadata
{

/// The white balance that the camera recorded.
std::optional<WhiteBalanceEntry> FindWhiteBalanceAsShot(const ICameraBody& body, const VYKExif& exif);

/// The presets of the body, each once. The one that the camera was set to has the values of the image.
std::vector<WhiteBalanceEntry> ListWhiteBalances(const ICameraBody& body, const VYKExif& exif);

}  // namespace Vyk::Metadata
