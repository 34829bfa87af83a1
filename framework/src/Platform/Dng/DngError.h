/*
 * Gives the DNG layer one exception type that pairs a message with a numeric code, so that a
 * handler can tell a cancelled job from a damaged file without parsing text.
 */
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

inline namespace VykDng
{

// The values are written out, in a fixed 32-bit type, so that adding a code does not shift the
// others.
enum dng_error_code : std::int32_t
{
    dng_error_unknown = 100000,
    dng_error_not_yet_implemented = 100001,
    dng_error_silent = 100002,
    dng_error_user_canceled = 100003,
    dng_error_host_insufficient = 100004,
    dng_error_memory = 100005,
    dng_error_bad_format = 100006,
    dng_error_matrix_math = 100007,
    dng_error_open_file = 100008,
    dng_error_read_file = 100009,
    dng_error_write_file = 100010,
    dng_error_end_of_file = 100011,
    dng_error_file_is_damaged = 100012,
    dng_error_image_too_big_dng = 100013,
    dng_error_image_too_big_tiff = 100014,
    dng_error_unsupported_dng = 100015,
    dng_error_overflow = 100016,
};

/// What the DNG layer throws.
class dng_exception : public std::runtime_error
{
public:
    dng_exception(dng_error_code code, const std::string& text) : std::runtime_error(text), code_(code) {}

    dng_error_code ErrorCode() const { return code_; }

private:
    dng_error_code code_;
};

}  // namespace VykDng
