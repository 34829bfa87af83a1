#include <Vyk/Foundation/KernelProcessing/Resource.h>

#include <cstdio>

namespace Vyk::Foundation::KernelProcessing
{

namespace
{

class LastOwner final : public IResourceOwner
{
public:
    void IncResourceRefCount(IResourceNode* node, int delta) override
    {
        if (node && node->IncRefCount(delta) == 0) delete node;
    }
};

}  // namespace

IResourceNode::~IResourceNode() = default;
IResourceOwner::~IResourceOwner() = default;

void IResourceOwner::Abandon(IResourceNode& node)
{
    // Never destroyed: a host's static objects may hold references.
    static LastOwner& owner = *new LastOwner;
    node.SetOwner(&owner);
}

void ResourceList::Push(IResourceNode* node)
{
    if (!node) return;
    node->SetPrev(nullptr);
    node->SetNext(first_);
    if (first_) first_->SetPrev(node);
    first_ = node;
    ++size_;
}

IResourceNode* ResourceList::Pop()
{
    IResourceNode* node = first_;
    Remove(node);
    return node;
}

void ResourceList::Remove(IResourceNode* node)
{
    if (!node) return;
    IResourceNode* previous = node->GetPrev();
    IResourceNode* next = node->GetNext();
    if (node == first_) first_ = next;
    if (previous) previous->SetNext(next);
    if (next) next->SetPrev(previous);
    node->SetPrev(nullptr);
    node->SetNext(nullptr);
    --size_;
}

void ResourceList::Dump(std::string& text) const
{
    text += '[';
    for (const IResourceNode* node = first_; node; node = node->GetNext())
    {
        if (node != first_) text += ',';
        text += std::to_string(node->GetRefCount());
    }
    text += ']';
}

void ResourceList::Dump() const
{
    for (const IResourceNode* node = first_; node; node = node->GetNext())
        std::printf("  %p:%d", static_cast<const void*>(node), node->GetRefCount());
    std::printf("\n");
}

}  // namespace Vyk::Foundation::KernelProcessing
