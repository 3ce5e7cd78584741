#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "script/containers/item.h"

namespace rail::as3r {

template <class T>
struct ChainNode {
    T val{};
    ChainNode* next = nullptr;
    ChainNode* pre = nullptr;
};

// A linked list with a built-in cursor, which allows removal during iteration.
//
// Removed nodes are reused, so steady use doesn't allocate. When iterating over nodes by hand, read the next pointer
// before removing the current node.
template <class T>
class Chain {
public:
    using Node = ChainNode<T>;

    Chain() = default;
    Chain(const Chain&) = delete;
    Chain& operator=(const Chain&) = delete;

    std::int32_t Count() const { return _count; }
    Node* Head() const { return _head; }
    Node* Tail() const { return _tail; }

    void Add(T val) { Link(std::move(val), _tail, nullptr); }
    void AddAtFirst(T val) { Link(std::move(val), nullptr, _head); }
    // These two return a default value if the chain is empty.
    T PopFirst() { return _head == nullptr ? T() : Unlink(_head); }
    T PopBack() { return _tail == nullptr ? T() : Unlink(_tail); }
    void RemoveX(Node* chainNode) {  // the node must belong to this chain
        if (chainNode != nullptr && _head != nullptr) Unlink(chainNode);
    }
    template <std::predicate<const T&> Predicate>
    void RemoveX(Predicate _Pre) {
        for (Node* node = _head; node != nullptr;) {
            Node* next = node->next;
            if (_Pre(std::as_const(node->val))) Unlink(node);
            node = next;
        }
    }
    void Clear() {
        while (_head != nullptr) Unlink(_head);
    }

    // The cursor. It is null before `MoveHead`, past the end, and after its node is removed other than by
    // `RemoveCurrent`.
    bool MoveHead() {
        _iterator = _head;
        return _iterator != nullptr;
    }
    bool MoveNext() {
        if (_iterator != nullptr) _iterator = _iterator->next;
        return _iterator != nullptr;
    }
    bool IteratorIsNull() const { return _iterator == nullptr; }
    T Current() const { return _iterator == nullptr ? T() : _iterator->val; }
    void RemoveCurrent() {  // also advances the cursor
        if (_iterator != nullptr) Unlink(std::exchange(_iterator, _iterator->next));
    }
    // These three leave the cursor on the match. If there is none, `FirstMatch` leaves it on the last node and returns
    // a default value.
    bool Contains(const T& v) {
        for (Node* node = _head; node != nullptr; node = node->next) {
            if (!containers::AreEqual(node->val, v)) continue;
            _iterator = node;
            return true;
        }
        return false;
    }
    template <std::predicate<const T&> Predicate>
    T FirstMatch(Predicate predFn) {
        return FirstMatch(predFn, std::identity());
    }
    template <std::predicate<const T&> Predicate, class Converter>
    auto FirstMatch(Predicate predFn, Converter convertFunc) {
        using Result = std::remove_cvref_t<std::invoke_result_t<Converter, const T&>>;
        for (Node* node = _head; node != nullptr; node = node->next) {
            _iterator = node;
            if (predFn(std::as_const(node->val))) return Result(convertFunc(std::as_const(node->val)));
        }
        return Result();
    }

    template <std::invocable<const T&> Action>
    void DoChain(Action action) const {
        for (const Node* node = _head; node != nullptr; node = node->next) action(node->val);
    }

private:
    void Link(T val, Node* pre, Node* next) {
        if (_spare == nullptr) _spare = _nodes.emplace_back(std::make_unique<Node>()).get();
        Node* node = _spare;
        _spare = node->next;
        *node = {.val = std::move(val), .next = next, .pre = pre};
        (pre == nullptr ? _head : pre->next) = node;
        (next == nullptr ? _tail : next->pre) = node;
        ++_count;
    }
    T Unlink(Node* node) {
        (node->pre == nullptr ? _head : node->pre->next) = node->next;
        (node->next == nullptr ? _tail : node->next->pre) = node->pre;
        if (_iterator == node) _iterator = nullptr;
        --_count;
        T val = std::exchange(node->val, T());
        node->pre = nullptr;
        node->next = std::exchange(_spare, node);
        return val;
    }

    std::vector<std::unique_ptr<Node>> _nodes;  // owns linked and spare nodes
    Node* _spare = nullptr;
    Node* _head = nullptr;
    Node* _tail = nullptr;
    Node* _iterator = nullptr;
    std::int32_t _count = 0;
};

}  // namespace rail::as3r
