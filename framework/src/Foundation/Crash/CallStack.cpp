/*
 * Captures the current thread's stack as addresses first, then turns each into readable text;
 * FormatStack joins such lines.
 */
#include <Vyk/Foundation/Crash/CallStack.h>

#include "Foundation/Crash/StackFrames.h"

namespace Vyk
{

std::vector<std::string> GetCurrentCallStack()
{
    StackAddresses addresses;
    CaptureStack(addresses);
    std::vector<std::string> frames;
    frames.reserve(addresses.count);
    for (std::size_t i = 0; i < addresses.count; ++i)
    {
        FrameText text;
        DescribeFrame(addresses.values[i], SymbolNames::Readable, text);
        // The text is copied into a string because its buffer ends with this iteration.
        frames.emplace_back(text.View());
    }
    return frames;
}

std::string FormatStack(const std::vector<std::string>& frames, const std::string& prefix)
{
    std::string text;
    for (const std::string& frame : frames)
        text += prefix + frame + "\n";
    return text;
}

}  // namespace Vyk
