#pragma once

#include <Vyk/Correction/Serialization/ClassRegistry.h>

#include <vector>

/// A new factory for each class of the engine that is stored behind a class id.
std::vector<std::unique_ptr<DynObjectCF>> MakeEngineClassFactories();
