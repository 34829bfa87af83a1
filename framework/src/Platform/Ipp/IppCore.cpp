/*
 * Answers the library's three queries from constants alone: starting up has nothing to do and
 * returns 0, and the version record and status texts have static storage, so callers must not free
 * them.
 */
#include "Platform/Ipp/ipp.h"

inline namespace VykIpp
{

IppStatus ippInit() { return 0; }

const IppLibraryVersion* ippGetLibVersion()
{
    static constexpr IppLibraryVersion version{1, 0, 0, 0, "VykIpp", "1.0.0", "built-in"};
    return &version;
}

const char* ippGetStatusString(IppStatus status)
{
    switch (status)
    {
        case 0: return "ippStsNoErr: No errors";
        case -6: return "ippStsSizeErr: Incorrect value for data size";
        case -8: return "ippStsNullPtrErr: Null pointer error";
        case -16: return "ippStsStepErr: Step value is not valid";
        default: return "ippStsUnknownStatusCodeErr: Unknown status code";
    }
}

}  // namespace VykIpp
