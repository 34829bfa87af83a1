#pragma once

#include "Cameras/CameraBodySettings.h"

// The bodies of each brand, in the order in which hosts see them.

std::span<const CameraBodySettings> GetAppleBodies();
std::span<const CameraBodySettings> GetCanonBodies();
std::span<const CameraBodySettings> GetDJIBodies();
std::span<const CameraBodySettings> GetTestBodies();
std::span<const CameraBodySettings> GetFujiBodies();
std::span<const CameraBodySettings> GetHasselbladBodies();
std::span<const CameraBodySettings> GetMinoltaBodies();
std::span<const CameraBodySettings> GetLeicaBodies();
std::span<const CameraBodySettings> GetNikonBodies();
std::span<const CameraBodySettings> GetPanasonicBodies();
