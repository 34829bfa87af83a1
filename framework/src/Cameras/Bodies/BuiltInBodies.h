#pragma once

#include "Cameras/Bodies/CameraBodySettings.h"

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
std::span<const CameraBodySettings> GetNokiaBodies();
std::span<const CameraBodySettings> GetOlympusBodies();
std::span<const CameraBodySettings> GetPanasonicBodies();
std::span<const CameraBodySettings> GetParrotBodies();
std::span<const CameraBodySettings> GetPentaxBodies();
std::span<const CameraBodySettings> GetCustomBodies();
std::span<const CameraBodySettings> GetRicohBodies();
std::span<const CameraBodySettings> GetSamsungBodies();
std::span<const CameraBodySettings> GetSonyBodies();
std::span<const CameraBodySettings> GetSigmaBodies();
std::span<const CameraBodySettings> GetRavlenBodies();
