#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Platform/DngFwd.h>

#include <cstdint>
#include <string>

inline namespace VykDng
{

/// Offset of a local time from UTC.
class dng_time_zone
{
public:
    void Clear() { offsetMinutes_ = kInvalidOffset; }
    void SetOffsetMinutes(std::int32_t offset) { offsetMinutes_ = offset; }
    bool IsValid() const { return offsetMinutes_ >= -15 * 60 && offsetMinutes_ <= 15 * 60; }
    std::int32_t OffsetMinutes() const { return offsetMinutes_; }

private:
    static constexpr std::int32_t kInvalidOffset = INT32_MIN;
    std::int32_t offsetMinutes_ = kInvalidOffset;
};

struct dng_date_time
{
    std::uint32_t fYear = 0;
    std::uint32_t fMonth = 0;
    std::uint32_t fDay = 0;
    std::uint32_t fHour = 0;
    std::uint32_t fMinute = 0;
    std::uint32_t fSecond = 0;

    VYK_API bool IsValid() const;
};

/// A date, with the time unless it is marked as date only, and the optional rest that DNG files record.
struct VYK_API dng_date_time_info
{
    dng_date_time dateTime;
    bool dateOnly = false;
    std::string subseconds;  ///< the digits after the decimal point
    dng_time_zone timeZone;

    /// Empty when the date is not valid.
    std::string Encode_ISO_8601() const;
};

/// Local date and time to the second.
VYK_API void CurrentDateTimeAndZone(dng_date_time_info& info);

}  // namespace VykDng
