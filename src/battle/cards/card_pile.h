#pragma once

#include <cstddef>
#include <cstdint>
#include <iterator>

namespace rail::battle {

class CardPile;
class CardProperty;

// A card's place in a pile. Cards carry their own links, so moving one never allocates.
class CardPileLink {
public:
    CardPile* pile() const { return _pile; }  // null while it lies in none
    CardProperty* pre() const { return _pre; }
    CardProperty* next() const { return _next; }

private:
    friend class CardPile;

    CardPile* _pile = nullptr;
    CardProperty* _pre = nullptr;
    CardProperty* _next = nullptr;
};

// An ordered pile of card instances; `first` is its top. A card lies in at most one pile: adding it takes
// it out of the pile it was in, and a recycled card leaves its pile by itself.
class CardPile {
public:
    CardPile() = default;
    CardPile(const CardPile&) = delete;
    CardPile& operator=(const CardPile&) = delete;
    ~CardPile();

    void AddFirst(CardProperty& card);
    void AddLast(CardProperty& card);
    void AddByIndex(CardProperty& card, std::int32_t index);  // last for an index past the end
    static void Remove(CardProperty& card);                   // from whichever pile it lies in, if any
    void Clear();                                             // recycles the cards

    CardProperty* first() const { return _first; }
    CardProperty* last() const { return _last; }
    std::int32_t count() const { return _count; }
    CardProperty* At(std::int32_t index) const;            // null when out of range
    std::int32_t IndexOf(const CardProperty* card) const;  // -1 for a stranger and for null

    // From first to last. The current card may be moved or recycled meanwhile; the walk ends early
    // if that also takes the next one out of the pile.
    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = CardProperty*;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(CardProperty* card = nullptr);
        CardProperty* operator*() const { return _card; }
        Iterator& operator++();
        Iterator operator++(int) {
            const Iterator before = *this;
            ++*this;
            return before;
        }
        friend bool operator==(const Iterator& a, const Iterator& b) { return a._card == b._card; }

    private:
        CardProperty* _card;
        CardProperty* _next = nullptr;
        const CardPile* _pile = nullptr;
    };
    Iterator begin() const { return Iterator(_first); }
    Iterator end() const { return Iterator(); }

private:
    void InsertBefore(CardProperty& card, CardProperty* after);

    CardProperty* _first = nullptr;
    CardProperty* _last = nullptr;
    std::int32_t _count = 0;
};

}  // namespace rail::battle
