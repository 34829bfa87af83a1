#pragma once

#include <Vyk/Foundation/KernelProcessing/Resource.h>
#include <Vyk/Foundation/Threads/Locks.h>

namespace Vyk::Foundation::KernelProcessing
{

/// Owns objects of one kind and hands them out again and again. An object is used while it has references,
/// then disposed, and available once it was recycled. Any thread may call anything.
template <class T>
class ResourcePool : public IResourceOwner
{
public:
    struct Counts
    {
        int used;
        int all;
    };

    ResourcePool() = default;

    ~ResourcePool() override
    {
        RecycleDisposed();
        DeleteAvailable();
        while (IResourceNode* node = used_.Pop())
            Abandon(*node);
    }

    /// Takes a new object over.
    void Add(T* object) { Adopt(object, available_); }

    /// The same, and hands it out before another thread can take or delete it. Null gives an empty reference.
    ResourceRef<T> AddAndAcquire(T* object)
    {
        Adopt(object, used_);
        return ResourceRef<T>(object);
    }

    /// The object that came back last; empty when all are in use.
    ResourceRef<T> Acquire()
    {
        IResourceNode* node = Pop(disposed_);
        if (node) node->Clear();
        {
            const ScopeLocker locker(lock_);
            if (!node) node = available_.Pop();
            used_.Push(node);
        }
        return ResourceRef<T>(static_cast<T*>(node));
    }

    void IncResourceRefCount(IResourceNode* node, int delta) override
    {
        if (!node || node->IncRefCount(delta) != 0) return;
        node->Clear();
        const ScopeLocker locker(lock_);
        used_.Remove(node);
        disposed_.Push(node);
    }

    void RecycleDisposed()
    {
        while (IResourceNode* node = Pop(disposed_))
        {
            node->Clear();
            const ScopeLocker locker(lock_);
            available_.Push(node);
        }
    }

    void DeleteAvailable()
    {
        ResourceList unwanted;
        {
            const ScopeLocker locker(lock_);
            std::swap(unwanted, available_);
        }
        while (IResourceNode* node = unwanted.Pop())
            delete node;
    }

    Counts GetCounts() const
    {
        const ScopeLocker locker(lock_);
        return {used_.GetSize(), used_.GetSize() + available_.GetSize() + disposed_.GetSize()};
    }

    void Dump(std::string& text) const
    {
        const ScopeLocker locker(lock_);
        used_.Dump(text += "Used:      ");
        available_.Dump(text += "\nAvailable: ");
        disposed_.Dump(text += "\nDisposed:  ");
    }

private:
    void Adopt(T* object, ResourceList& list)
    {
        if (!object) return;
        object->SetOwner(this);
        object->ClearRefCount();
        const ScopeLocker locker(lock_);
        list.Push(object);
    }

    IResourceNode* Pop(ResourceList& list)
    {
        const ScopeLocker locker(lock_);
        return list.Pop();
    }

    VYKCriticalSection lock_;
    ResourceList used_;
    ResourceList available_;
    ResourceList disposed_;
};

}  // namespace Vyk::Foundation::KernelProcessing
