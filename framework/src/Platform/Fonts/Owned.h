#pragma once

#include <memory>
#include <new>

namespace Vyk
{

/// Takes over an object of a C library, for which null means that memory ran out.
template <class T, class Release>
std::unique_ptr<T, Release> Own(T* object, Release release)
{
    if (!object) throw std::bad_alloc();
    return {object, release};
}

}  // namespace Vyk
