#include <Vyk/Core/Calibration/CafList.h>

#include <cstdio>

#include <fmt/core.h>

namespace Vyk
{

std::string CAFList::FormatCAFId(unsigned int number) { return fmt::format("C{}", number); }

std::string CAFList::FormatCAFId(unsigned int number, char version) { return FormatCAFId(number) + version; }

std::string CAFList::FormatCAFId(unsigned int number, char version, unsigned int revision)
{
    return fmt::format("C{}{}_{:03}", number, version, revision);
}

bool CAFList::ParseCAFId(const std::string& id, unsigned int* number, char* version, unsigned int* revision)
{
    unsigned int readNumber = 0;
    char readVersion = 'a';
    unsigned int readRevision = 0;
    if (std::sscanf(id.c_str(), "C%u%c_%3u", &readNumber, &readVersion, &readRevision) < 1) return false;
    if (number) *number = readNumber;
    if (version) *version = readVersion;
    if (revision) *revision = readRevision;
    return true;
}

std::string CAFList::NormalizeCAFId(const std::string& id)
{
    unsigned int number = 0;
    char version = 0;
    return ParseCAFId(id, &number, &version, nullptr) ? FormatCAFId(number, version) : id;
}

std::string CAFList::NormalizeCAFIdNoVersion(const std::string& id)
{
    unsigned int number = 0;
    return ParseCAFId(id, &number, nullptr, nullptr) ? FormatCAFId(number) : id;
}

}  // namespace Vyk
