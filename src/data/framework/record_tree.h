/*
 * Keeps the root of a record's tree as the common node type and casts it to `T` on access, so that
 * code which builds trees needn't know the node class. Conversion boxes the root, not this
 * wrapper.
 */
#pragma once

#include "base/registry/convert.h"
#include "core/util/tree_node_base.h"
#include "data/framework/record_class.h"

namespace rail {

// A nullable tree of `T` nodes in a record.
template <class T>
class RecordTree {
public:
    RecordTree() = default;
    explicit RecordTree(Shared<TreeNodeBase> root) : _root(std::move(root)) {}

    // The cast is unchecked, so the root must be a `T`. A null root gives null here, but
    // operator-> needs a root.
    const T* Get() const { return static_cast<const T*>(_root.Get()); }
    const T* operator->() const { return static_cast<const T*>(&*_root); }
    explicit operator bool() const { return _root != nullptr; }

    const Shared<TreeNodeBase>& Root() const { return _root; }

private:
    Shared<TreeNodeBase> _root;
};

template <class T>
struct Convert<RecordTree<T>> : ConvertObject<T> {
    static Value Box(const RecordTree<T>& tree) { return tree.Root(); }
    static RecordTree<T> Unbox(const Value& value) {
        return RecordTree<T>(Shared<TreeNodeBase>(ConvertObject<T>::Find(value)));
    }
};

}  // namespace rail
