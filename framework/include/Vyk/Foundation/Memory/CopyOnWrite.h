#pragma once

#include <Vyk/Foundation/Object.h>

#include <utility>

namespace Vyk
{

/// Puts a T under a reference count.
template <class T>
class SharedContent final : public Object
{
public:
    SharedContent() = default;
    explicit SharedContent(const T& initial) : content(initial) {}
    explicit SharedContent(T&& initial) : content(std::move(initial)) {}

    T content;
};

/// A T whose copies share one storage until one of them is written.
template <class T>
class CopyOnWrite
{
public:
    CopyOnWrite() = default;
    explicit CopyOnWrite(T content) : storage_(new SharedContent<T>(std::move(content))) {}

    const T& Read() const { return storage_ ? storage_->content : Nothing(); }

    bool IsShared() const { return storage_ && storage_->GetRefCount() > 1; }

    /// What this returns is for the next change only: a copy made later shares it.
    T& Write()
    {
        if (!storage_)
            storage_ = Storage(new SharedContent<T>);
        else if (IsShared())
            storage_ = Storage(new SharedContent<T>(storage_->content));
        return storage_->content;
    }

private:
    using Storage = SharedPtr<SharedContent<T>>;

    static const T& Nothing()
    {
        static const T& nothing = *new T;
        return nothing;
    }

    Storage storage_;
};

}  // namespace Vyk
