#pragma once

#include <Vyk/Foundation/Export.h>

#include <atomic>
#include <cstddef>
#include <utility>

namespace Vyk
{

/// Base of shared objects. The creator owns the first reference; the last Release destroys the object.
class VYK_API Object
{
public:
    Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void Retain() const { ++refCount_; }
    void Release() const
    {
        if (refCount_.fetch_sub(1) == 1) delete this;
    }
    int GetRefCount() const { return refCount_; }

protected:
    virtual ~Object() = default;

private:
    mutable std::atomic<int> refCount_{1};
};

/// Holds one reference to a T, which has Retain and Release.
template <class T>
class ObjectHolder
{
public:
    ObjectHolder() = default;
    ObjectHolder(const ObjectHolder& other) : object_(other.object_)
    {
        if (object_) object_->Retain();
    }
    ObjectHolder(ObjectHolder&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    ~ObjectHolder()
    {
        if (object_) object_->Release();
    }
    ObjectHolder& operator=(ObjectHolder other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return object_; }
    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

    /// Gives the reference to the caller.
    T* Detach() { return std::exchange(object_, nullptr); }

protected:
    explicit ObjectHolder(T* adopted) : object_(adopted) {}

private:
    T* object_ = nullptr;
};

/// Takes a reference of its own to the object it is given.
template <class T>
class Ref : public ObjectHolder<T>
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(T* object) : ObjectHolder<T>(object)
    {
        if (object) object->Retain();
    }
};

/// Takes over the first reference of a new object.
template <class T>
class SharedPtr : public ObjectHolder<T>
{
public:
    SharedPtr() = default;
    SharedPtr(std::nullptr_t) {}
    explicit SharedPtr(T* created) : ObjectHolder<T>(created) {}
};

template <class T, class U>
bool operator==(const ObjectHolder<T>& left, const ObjectHolder<U>& right)
{
    return left.Get() == right.Get();
}

template <class T>
bool operator==(const ObjectHolder<T>& holder, std::nullptr_t)
{
    return !holder;
}

}  // namespace Vyk
