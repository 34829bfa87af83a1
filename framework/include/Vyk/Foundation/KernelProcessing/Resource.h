#pragma once

#include <Vyk/Foundation/Export.h>

#include <atomic>
#include <string>
#include <utility>

namespace Vyk::Foundation::KernelProcessing
{

class IResourceOwner;

/// A counted object that goes back to its owner with its last reference.
class VYK_API IResourceNode
{
public:
    IResourceNode() = default;
    IResourceNode(const IResourceNode&) = delete;
    IResourceNode& operator=(const IResourceNode&) = delete;
    virtual ~IResourceNode();

    /// Forgets the content, so that the object can be handed out again. Called with no lock held.
    virtual void Clear() = 0;

    /// These give the new count.
    int IncRefCount(int delta) { return count_ += delta; }
    int ClearRefCount() { return count_ = 0; }
    int GetRefCount() const { return count_; }

    IResourceOwner* GetOwner() const { return owner_; }
    void SetOwner(IResourceOwner* owner) { owner_ = owner; }

    /// The links of the one list that holds the node.
    IResourceNode* GetPrev() const { return previous_; }
    IResourceNode* GetNext() const { return next_; }
    void SetPrev(IResourceNode* node) { previous_ = node; }
    void SetNext(IResourceNode* node) { next_ = node; }

private:
    std::atomic<int> count_ = 0;
    IResourceOwner* owner_ = nullptr;
    IResourceNode* previous_ = nullptr;
    IResourceNode* next_ = nullptr;
};

class VYK_API IResourceOwner
{
public:
    IResourceOwner() = default;
    IResourceOwner(const IResourceOwner&) = default;
    IResourceOwner& operator=(const IResourceOwner&) = default;
    virtual ~IResourceOwner();

    /// Changes the node's count, and takes the node back at 0.
    virtual void IncResourceRefCount(IResourceNode* node, int delta) = 0;

protected:
    /// For an owner that goes before the last reference to a node: that reference will delete it.
    static void Abandon(IResourceNode& node);
};

/// Last in, first out, through the links of the nodes. It owns nothing and has no lock.
class VYK_API ResourceList
{
public:
    void Push(IResourceNode* node);

    /// Null when the list is empty.
    IResourceNode* Pop();

    /// The node must be in this list.
    void Remove(IResourceNode* node);

    bool IsEmpty() const { return first_ == nullptr; }
    int GetSize() const { return size_; }

    /// Appends the counts of the nodes, as in "[1,0,2]".
    void Dump(std::string& text) const;

    /// Prints their addresses and counts.
    void Dump() const;

private:
    IResourceNode* first_ = nullptr;
    int size_ = 0;
};

/// One unit of an object's count. It may outlive the pool or processor that it came from, but must not be
/// copied or dropped while another thread destroys that.
template <class T>
class ResourceRef
{
public:
    ResourceRef() = default;
    explicit ResourceRef(T* object) : object_(object) { Count(+1); }
    ResourceRef(const ResourceRef& other) : ResourceRef(other.object_) {}
    ResourceRef(ResourceRef&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    virtual ~ResourceRef() { Count(-1); }

    ResourceRef& operator=(ResourceRef other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    void Count(int delta)
    {
        if (object_ && object_->GetOwner()) object_->GetOwner()->IncResourceRefCount(object_, delta);
    }

    T* object_ = nullptr;
};

}  // namespace Vyk::Foundation::KernelProcessing
