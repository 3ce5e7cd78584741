#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <utility>

namespace rail::R {

// True while the bus is clearing. Nodes destroyed during that time skip their callback.
bool IsBusClearing();

template <class T>
class LinkHead;

// What happens to a node that leaves its list.
struct NodeRemoval {
    bool isDestroyed = false;  // calls `recycle`
    bool isPooled = false;
};

// A list node. The list owns its linked and pooled nodes; use a `NodeHandle` to keep one alive longer. Lists and nodes
// are not thread-safe.
template <class T>
class LinkNode {
public:
    LinkNode* pre = nullptr;
    LinkNode* next = nullptr;  // also links the free list
    LinkHead<T>* head = nullptr;
    T item{};
    std::function<void()> recycle;  // called when the node is destroyed
    bool isReadyToDestroy = false;  // for owners that unlink lazily; the list never reads it

    void Remove(bool isNeedDestroy, bool isIntoMemoryPool);
    void Remove(NodeRemoval way) { Remove(way.isDestroyed, way.isPooled); }
    void RemoveAllNodesBefore();
    void RemoveAllNodesAfter();
    void Destroy();

private:
    friend class LinkHead<T>;
    template <class U>
    friend class NodeHandle;

    void Keep() { ++_owners; }
    void Drop() {
        if (--_owners == 0) delete this;
    }

    std::int32_t _owners = 0;
};

// Keeps a node alive after its list has released it.
template <class T>
class NodeHandle {
public:
    NodeHandle() = default;
    NodeHandle(LinkNode<T>* node) : _node(node) {
        if (_node != nullptr) _node->Keep();
    }
    NodeHandle(const NodeHandle& other) : NodeHandle(other._node) {}
    NodeHandle(NodeHandle&& other) noexcept : _node(std::exchange(other._node, nullptr)) {}
    NodeHandle& operator=(NodeHandle other) noexcept {
        std::swap(_node, other._node);
        return *this;
    }
    ~NodeHandle() {
        if (_node != nullptr) _node->Drop();
    }

    LinkNode<T>* Get() const { return _node; }
    LinkNode<T>* operator->() const { return _node; }
    explicit operator bool() const { return _node != nullptr; }

private:
    LinkNode<T>* _node = nullptr;
};

// The doubly linked list behind the frame driver, product pools, buff lists and card piles. Insertion and removal at
// the ends or at a known node are O(1). Up to `memoryPoolMax` removed nodes are pooled, so steady use doesn't allocate.
template <class T>
class LinkHead {
public:
    using Node = LinkNode<T>;

    LinkHead() = default;
    LinkHead(const LinkHead&) = delete;
    LinkHead& operator=(const LinkHead&) = delete;
    ~LinkHead() { Clear(false); }

    Node* CreateNode(T item, std::function<void()> recycle);  // returns an unlinked node; hold or add it
    Node* AddFirst(T item, std::function<void()> recycle = {}) {
        return AddFirst(CreateNode(std::move(item), std::move(recycle)));
    }
    Node* AddLast(T item, std::function<void()> recycle = {}) {
        return AddLast(CreateNode(std::move(item), std::move(recycle)));
    }
    Node* AddByIndex(T item, std::function<void()> recycle, std::int32_t index) {
        return AddByIndex(CreateNode(std::move(item), std::move(recycle)), index);
    }
    Node* AddFirst(Node* node) { return Insert(node, nullptr, first); }
    Node* AddLast(Node* node) { return Insert(node, last, nullptr); }
    Node* AddByIndex(Node* node, std::int32_t index);
    void Add(T item) { AddLast(std::move(item)); }

    void Remove(Node* node, bool isIntoMemoryPool);
    NodeHandle<T> RemoveFirst(bool intoMemoryPool) { return RemoveEnd(first, intoMemoryPool); }
    NodeHandle<T> RemoveLast(bool intoMemoryPool) { return RemoveEnd(last, intoMemoryPool); }
    void RemoveAllNodesBefore(Node* node);
    void RemoveAllNodesAfter(Node* node);
    bool Remove(const T& item);
    void Clear(bool isDestory = true);

    std::int32_t IndexOf(const T& item) const;
    bool Contains(const T& item) const { return IndexOf(item) >= 0; }
    std::int32_t Count() const { return count; }

    // Iterates forwards. The current item may be removed during iteration, the next one may not.
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = T*;
        using reference = T&;

        explicit Iterator(Node* node = nullptr) : _node(node), _next(node == nullptr ? nullptr : node->next) {}
        T& operator*() const { return _node->item; }
        T* operator->() const { return &_node->item; }
        Iterator& operator++() { return *this = Iterator(_next); }
        Iterator operator++(int) { return std::exchange(*this, Iterator(_next)); }
        friend bool operator==(const Iterator& a, const Iterator& b) { return a._node == b._node; }

    private:
        Node* _node;
        Node* _next;
    };
    Iterator begin() const { return Iterator(first); }
    Iterator end() const { return Iterator(); }

    Node* first = nullptr;
    Node* last = nullptr;
    std::int32_t count = 0;
    std::int32_t memoryPoolMax = 100;

private:
    friend class LinkNode<T>;

    Node* Insert(Node* node, Node* before, Node* after);
    void Unlink(Node* node);
    void Release(Node* unlinked, bool isIntoMemoryPool);
    NodeHandle<T> RemoveEnd(Node* node, bool intoMemoryPool);
    void DropFreeNodes();

    Node* _memoryPoolNode = nullptr;
    std::int32_t _memoryPoolCount = 0;
};

template <class T>
void LinkNode<T>::Remove(bool isNeedDestroy, bool isIntoMemoryPool) {
    const NodeHandle<T> kept(this);
    LinkHead<T>* const list = head;
    if (list != nullptr) list->Unlink(this);
    // Before the node is pooled, because its callback may allocate a node.
    if (isNeedDestroy) Destroy();
    if (list != nullptr) list->Release(this, isIntoMemoryPool);
}

template <class T>
void LinkNode<T>::RemoveAllNodesBefore() {
    if (head != nullptr) head->RemoveAllNodesBefore(this);
}

template <class T>
void LinkNode<T>::RemoveAllNodesAfter() {
    if (head != nullptr) head->RemoveAllNodesAfter(this);
}

template <class T>
void LinkNode<T>::Destroy() {
    const NodeHandle<T> kept(this);
    pre = next = nullptr;
    head = nullptr;
    const std::function<void()> callback = std::exchange(recycle, nullptr);
    if (callback && !IsBusClearing()) callback();
    item = T();
}

template <class T>
LinkNode<T>* LinkHead<T>::CreateNode(T item, std::function<void()> recycle) {
    Node* node = _memoryPoolNode;
    if (node == nullptr) {
        node = new Node;
    } else {
        _memoryPoolNode = node->next;
        --_memoryPoolCount;
        --node->_owners;  // drop the free list's reference; linking the node adds a new one
    }
    node->isReadyToDestroy = false;
    node->pre = node->next = nullptr;
    node->head = this;
    node->item = std::move(item);
    node->recycle = std::move(recycle);
    return node;
}

template <class T>
LinkNode<T>* LinkHead<T>::AddByIndex(Node* node, std::int32_t index) {
    if (index <= 0) return AddFirst(node);
    if (index >= count) return AddLast(node);
    Node* after;
    if (index <= count / 2) {
        after = first;
        for (std::int32_t i = 0; i < index; ++i) after = after->next;
    } else {
        after = last;
        for (std::int32_t i = count - 1; i > index; --i) after = after->pre;
    }
    return Insert(node, after->pre, after);
}

template <class T>
LinkNode<T>* LinkHead<T>::Insert(Node* node, Node* before, Node* after) {
    node->Keep();
    node->head = this;
    node->pre = before;
    node->next = after;
    (before == nullptr ? first : before->next) = node;
    (after == nullptr ? last : after->pre) = node;
    ++count;
    return node;
}

template <class T>
void LinkHead<T>::Unlink(Node* node) {
    (node->pre == nullptr ? first : node->pre->next) = node->next;
    (node->next == nullptr ? last : node->next->pre) = node->pre;
    node->pre = node->next = nullptr;
    --count;
}

template <class T>
void LinkHead<T>::Remove(Node* node, bool isIntoMemoryPool) {
    Unlink(node);
    Release(node, isIntoMemoryPool);
}

template <class T>
void LinkHead<T>::Release(Node* node, bool isIntoMemoryPool) {
    if (!isIntoMemoryPool || _memoryPoolCount >= memoryPoolMax) {
        node->Drop();
        return;
    }
    // The item's destructor may use this list, so it runs last.
    [[maybe_unused]] const T gone = std::exchange(node->item, T());
    node->next = _memoryPoolNode;
    _memoryPoolNode = node;  // the free list inherits the list's reference
    ++_memoryPoolCount;
}

template <class T>
NodeHandle<T> LinkHead<T>::RemoveEnd(Node* node, bool intoMemoryPool) {
    const NodeHandle<T> kept(node);
    if (node != nullptr) Remove(node, intoMemoryPool);
    return kept;
}

template <class T>
void LinkHead<T>::RemoveAllNodesBefore(Node* node) {
    while (Node* gone = node->pre) {
        Unlink(gone);
        gone->Destroy();
        gone->Drop();
    }
}

template <class T>
void LinkHead<T>::RemoveAllNodesAfter(Node* node) {
    while (Node* gone = node->next) {
        Unlink(gone);
        gone->Destroy();
        gone->Drop();
    }
}

template <class T>
bool LinkHead<T>::Remove(const T& item) {
    for (Node* node = first; node != nullptr; node = node->next) {
        if (!(node->item == item)) continue;
        Remove(node, false);
        return true;
    }
    return false;
}

template <class T>
void LinkHead<T>::Clear(bool isDestory) {
    Node* node = std::exchange(first, nullptr);
    last = nullptr;
    count = 0;
    DropFreeNodes();
    while (node != nullptr) {
        Node* const following = node->next;
        if (isDestory) {
            node->Destroy();
        } else {
            node->pre = node->next = nullptr;
            node->head = nullptr;
        }
        node->Drop();
        node = following;
    }
}

template <class T>
void LinkHead<T>::DropFreeNodes() {
    while (_memoryPoolNode != nullptr) std::exchange(_memoryPoolNode, _memoryPoolNode->next)->Drop();
    _memoryPoolCount = 0;
}

template <class T>
std::int32_t LinkHead<T>::IndexOf(const T& item) const {
    std::int32_t index = 0;
    for (const Node* node = first; node != nullptr; node = node->next, ++index) {
        if (node->item == item) return index;
    }
    return -1;
}

}  // namespace rail::R
