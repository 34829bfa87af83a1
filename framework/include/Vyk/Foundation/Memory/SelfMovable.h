#pragma once

#include <utility>

namespace Vyk
{

/// A container that keeps its content when it is moved onto itself, as may happen to the objects of a vector
/// that a host thins out. Those of the standard library lose it.
template <class Container>
class SelfMovable : public Container
{
public:
    using Container::Container;
    SelfMovable() = default;
    SelfMovable(const Container& content) : Container(content) {}
    SelfMovable(Container&& content) noexcept : Container(std::move(content)) {}
    SelfMovable(const SelfMovable&) = default;
    SelfMovable(SelfMovable&&) noexcept = default;

    using Container::operator=;
    SelfMovable& operator=(const SelfMovable&) = default;
    SelfMovable& operator=(SelfMovable&& other) noexcept
    {
        if (this != &other) Container::operator=(std::move(other));
        return *this;
    }
};

}  // namespace Vyk
