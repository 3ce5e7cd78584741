#pragma once

#include <cstddef>
#include <iterator>
#include <vector>

namespace rail::battle {

class BuffSustain;

// A view of one of a container's lists, with its buffs seen as `T`. Loops over it are safe against whatever the
// buffs do: one that is added meanwhile is not visited, and clearing the container ends the loop.
template <class T = BuffSustain>
class BuffList {
public:
    using Buffs = std::vector<BuffSustain*>;  // oldest first
    enum class Order : bool { OldestFirst, NewestFirst };

    class Iterator {
    public:
        explicit Iterator(const BuffList& list) : _list(list), _count(list._buffs->size()) { SkipEnded(); }

        T& operator*() const { return _list.At(Index()); }
        Iterator& operator++() {
            ++_passed;
            SkipEnded();
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return _passed >= _count || Index() >= _list._buffs->size(); }

    private:
        std::size_t Index() const { return _list._order == Order::OldestFirst ? _passed : _count - 1 - _passed; }
        void SkipEnded() {
            while (_list._isLiveOnly && *this != std::default_sentinel && (**this).IsEnd()) ++_passed;
        }

        BuffList _list;
        std::size_t _count;
        std::size_t _passed = 0;
    };

    BuffList NewestFirst() const { return {*_buffs, Order::NewestFirst, _isLiveOnly}; }

    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

    T* first() const {  // null when there is none
        const Iterator at = begin();
        return at == end() ? nullptr : &*at;
    }
    bool empty() const { return first() == nullptr; }
    std::size_t size() const {
        std::size_t count = 0;
        for ([[maybe_unused]] const T& buff : *this) ++count;
        return count;
    }

private:
    template <class>
    friend class BuffLink;

    BuffList(const Buffs& buffs, Order order, bool isLiveOnly)
        : _buffs(&buffs), _order(order), _isLiveOnly(isLiveOnly) {}

    T& At(std::size_t index) const { return static_cast<T&>(*(*_buffs)[index]); }

    const Buffs* _buffs;
    Order _order;
    bool _isLiveOnly;
};

// One of a container's lists. A buff that has ended stays listed until the container's next update, so each caller says
// whether it asks for those too.
template <class T = BuffSustain>
class BuffLink {
public:
    using Order = typename BuffList<T>::Order;

    BuffLink(const typename BuffList<T>::Buffs& buffs, Order order) : _buffs(&buffs), _order(order) {}

    BuffList<T> Live() const { return {*_buffs, _order, true}; }
    BuffList<T> WithEnded() const { return {*_buffs, _order, false}; }

private:
    const typename BuffList<T>::Buffs* _buffs;
    Order _order;
};

}  // namespace rail::battle
