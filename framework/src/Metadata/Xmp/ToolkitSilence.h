#pragma once

inline namespace VykXmp
{

/// exempi prints to std::cerr what the toolkit refuses. The host learns it from the logger, so while this
/// exists, nothing that the thread writes there arrives.
class ToolkitSilence
{
public:
    ToolkitSilence();
    ~ToolkitSilence();
    ToolkitSilence(const ToolkitSilence&) = delete;
    ToolkitSilence& operator=(const ToolkitSilence&) = delete;
};

}  // namespace VykXmp
