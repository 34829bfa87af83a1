#include <Vyk/Cameras/IterableCameraBodyList.h>

#include <span>

namespace
{

constexpr std::span<const ICameraBody* const> kBodies;

}  // namespace

const ICameraBody* const* IterableCameraBodyList::begin() const { return kBodies.data(); }

const ICameraBody* const* IterableCameraBodyList::end() const { return kBodies.data() + kBodies.size(); }
