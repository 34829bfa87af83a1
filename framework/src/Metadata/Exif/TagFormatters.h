/*
 * Declares the functions that put tag values into words. All share one signature, so that a row of
 * a TagName table can point to any of them; a new formatter has to keep it. Each accepts a null
 * item and returns a string of its own, so the item need not outlive the call.
 */
#pragma once

#include <string>

// The declaration is enough, as only pointers to it are used here.
struct VYKPropertyItem;

// These write the value of a tag in words. Of a value that is too short for the tag they write nothing.

std::string trExifVersion(const VYKPropertyItem* item);
std::string trFlashPixVersion(const VYKPropertyItem* item);
std::string trExposureTime(const VYKPropertyItem* item);
std::string trFNumber(const VYKPropertyItem* item);
std::string trShutterSpeedValue(const VYKPropertyItem* item);
std::string trApertureValue(const VYKPropertyItem* item);
std::string trBrightnessValue(const VYKPropertyItem* item);
std::string trExposureBiasValue(const VYKPropertyItem* item);
std::string trSubjectDistance(const VYKPropertyItem* item);
std::string trFocalLength(const VYKPropertyItem* item);
std::string trNewSubfileType(const VYKPropertyItem* item);
std::string trXMPData(const VYKPropertyItem* item);

// Of the tags that the framework makes.

std::string trVyk_RawBayerGrid(const VYKPropertyItem* item);
std::string trVyk_WhiteBalanceScales(const VYKPropertyItem* item);
std::string trVyk_WhiteBalanceTemperature(const VYKPropertyItem* item);
std::string trVyk_LensInformations(const VYKPropertyItem* item);
std::string trVyk_XTransLayout(const VYKPropertyItem* item);
std::string trVyk_XTransBlackLevels(const VYKPropertyItem* item);
// One broken list makes the whole text empty.
std::string trVyk_DNGOpcodeList(const VYKPropertyItem* item);
std::string trVyk_BlackLevels(const VYKPropertyItem* item);
std::string trVyk_MultiExposure(const VYKPropertyItem* item);
// A number without a known text gives "?".
std::string trVyk_HighISONoiseReduction(const VYKPropertyItem* item);
std::string trVyk_DefaultCropMargins(const VYKPropertyItem* item);
std::string trVyk_FocalLength(const VYKPropertyItem* item);
std::string trVyk_ExifFilterUsed(const VYKPropertyItem* item);
