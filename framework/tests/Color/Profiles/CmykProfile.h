#pragma once

#include <string>

namespace VykTest
{

/// The bytes of a printer profile with yellowish paper.
std::string MakeCmykProfile();

}  // namespace VykTest
