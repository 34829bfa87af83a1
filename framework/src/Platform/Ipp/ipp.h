#pragma once

// Our own vector functions under the names of the library that Debian lacks. The namespace keeps them apart
// from that library in a host that links it.
inline namespace VykIpp
{

/// 0 is success, errors are negative, warnings positive.
using IppStatus = int;

struct IppLibraryVersion
{
    int major;
    int minor;
    int majorBuild;
    int build;
    const char* Name;
    const char* Version;
    const char* BuildDate;
};

/// Nothing to choose: each function finds its code path for the processor when the library is loaded.
IppStatus ippInit();
const IppLibraryVersion* ippGetLibVersion();
const char* ippGetStatusString(IppStatus status);

}  // namespace VykIpp
