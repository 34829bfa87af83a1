#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

/// The version of the correction engine.
class VYK_API APIInfo
{
public:
    APIInfo(const APIInfo&) = delete;
    APIInfo& operator=(const APIInfo&) = delete;

    static APIInfo* GetUniqueInstance();

    unsigned int GetVersion() const;
    unsigned int GetBackwardCompatibleVersion() const;
    unsigned int GetBuildNumber() const;
    std::string GetDescription() const;
    std::string GetCopyright() const;

protected:
    APIInfo() = default;
    ~APIInfo() = default;
};

VYK_API unsigned int MakeAPIVersion(unsigned short major, unsigned short minor);
VYK_API unsigned short GetMajorVersion(unsigned int version);
VYK_API unsigned short GetMinorVersion(unsigned int version);

/// Such as "1.4".
VYK_API std::string GetVersionString(unsigned int version);

/// The local date and time of the call, and "release".
VYK_API std::string GetCompilationInfo();
