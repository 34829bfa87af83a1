#pragma once

// Declares the types of the DNG layer for headers. A bare "class dng_host;" would name another type.

inline namespace VykDng
{

class dng_camera_profile;
class dng_tone_curve;
struct dng_date_time_info;

}  // namespace VykDng
