#pragma once

#include <Vyk/Metadata/Exif/PropertyItem.h>

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <utility>

/// A node of a property tree: an item, where there is one, and the nodes below it in ascending order.
template <class Key, class Item>
class _VYKTreeNode
{
public:
    using Children = std::map<Key, _VYKTreeNode>;

    /// Null when there is none.
    const Item* GetItem() const { return item_ ? &*item_ : nullptr; }
    Item* GetItem() { return item_ ? &*item_ : nullptr; }

    /// Null for a node that never had any.
    const Children* GetChildren() const { return children_.get(); }
    Children* GetChildren() { return children_.get(); }

    void SetItem(Item&& item) { item_ = std::move(item); }
    void RemoveItem() { item_.reset(); }
    void RemoveChildren() { children_.reset(); }

    /// The child of that key, created when it is missing.
    _VYKTreeNode& GetOrCreateChild(const Key& key)
    {
        if (!children_) children_ = std::make_unique<Children>();
        // Tags mostly come in ascending order, so the place is usually at the end.
        const bool isLast = children_->empty() || children_->rbegin()->first < key;
        return children_->try_emplace(isLast ? children_->end() : children_->lower_bound(key), key)->second;
    }

    /// The node at the end of the path, or null.
    const _VYKTreeNode* FindNode(std::span<const Key> path) const
    {
        const _VYKTreeNode* node = this;
        for (const Key& key : path)
        {
            if (!node->children_) return nullptr;
            const auto found = node->children_->find(key);
            if (found == node->children_->end()) return nullptr;
            node = &found->second;
        }
        return node;
    }
    _VYKTreeNode* FindNode(std::span<const Key> path)
    {
        return const_cast<_VYKTreeNode*>(std::as_const(*this).FindNode(path));
    }

private:
    std::optional<Item> item_;
    std::unique_ptr<Children> children_;
};
