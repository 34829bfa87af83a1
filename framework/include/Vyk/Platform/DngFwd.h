#pragma once

// Declares the types of the DNG layer for headers. A bare "class dng_host;" would name another type.

inline namespace VykDng
{

class dng_directory;
class dng_matrix;
class dng_stream;
class dng_tone_curve;
struct dng_camera_profile;
struct dng_date_time_info;

}  // namespace VykDng
