#pragma once

#include <cstdint>

// The bands along the edges of a plane, which filters cannot compute. Widths and heights count samples, steps
// bytes; a negative band is none, and bands that meet cover the whole plane. False without a plane.

/// Copy the bands from another plane.
bool ImageTools_CopyBorders8u(const std::uint8_t* src, std::uint8_t* dst, int width, int height, int left,
                              int right, int top, int bottom, int srcStep, int dstStep);
bool ImageTools_CopyBorders16s(const std::int16_t* src, std::int16_t* dst, int width, int height, int left,
                               int right, int top, int bottom, int srcStep, int dstStep);
bool ImageTools_CopyBorders32f(const float* src, float* dst, int width, int height, int left, int right,
                               int top, int bottom, int srcStep, int dstStep);

bool ImageTools_FillBorders8u(std::uint8_t* buffer, int width, int height, int left, int right, int top,
                              int bottom, std::uint8_t value, int step);
bool ImageTools_FillBorders16s(std::int16_t* buffer, int width, int height, int left, int right, int top,
                               int bottom, std::int16_t value, int step);
