#pragma once

namespace Vyk
{

// Images and graphs may live longer than the exported strings, so recording a call uses these.
inline constexpr const char* kNullText = "(null)";
inline constexpr const char* kImagePathText = "imagePath";
inline constexpr const char* kTargetInstanceText = "targetInstance";
inline constexpr const char* kRelatedAgentText = "relatedAgent";
inline constexpr const char* kCafText = "caf";
inline constexpr const char* kIsEstimationText = "isEstimation";

}  // namespace Vyk
