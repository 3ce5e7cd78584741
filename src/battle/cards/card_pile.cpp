/*
 * Keeps cards in a doubly linked list whose links lie in the cards themselves, so a card is in one
 * pile at most. Each way of adding first unlinks the card from its old pile, which makes a move a
 * single call. Destroying a pile only unlinks its cards, while Clear recycles them too.
 */
#include "battle/cards/card_pile.h"

#include <algorithm>

#include "battle/cards/card_property.h"

namespace rail::battle {

CardPile::~CardPile() {
    while (_first != nullptr) Remove(*_first);
}

void CardPile::AddFirst(CardProperty& card) {
    Remove(card);
    InsertBefore(card, _first);
}

void CardPile::AddLast(CardProperty& card) {
    Remove(card);
    InsertBefore(card, nullptr);
}

void CardPile::AddByIndex(CardProperty& card, std::int32_t index) {
    Remove(card);
    // Looked up after the removal: moving A to index 2 in A, B, C finds nothing in B, C and gives
    // B, C, A.
    InsertBefore(card, At(std::max(index, 0)));
}

void CardPile::InsertBefore(CardProperty& card, CardProperty* after) {
    CardProperty* before = after == nullptr ? _last : after->_pre;
    card._pile = this;
    card._pre = before;
    card._next = after;
    (before == nullptr ? _first : before->_next) = &card;
    (after == nullptr ? _last : after->_pre) = &card;
    ++_count;
}

void CardPile::Remove(CardProperty& card) {
    CardPile* pile = card._pile;
    if (pile == nullptr) return;
    (card._pre == nullptr ? pile->_first : card._pre->_next) = card._next;
    (card._next == nullptr ? pile->_last : card._next->_pre) = card._pre;
    --pile->_count;
    card._pile = nullptr;
    card._pre = card._next = nullptr;
}

void CardPile::Clear() {
    while (CardProperty* card = _first) {
        Remove(*card);
        card->Recycle();
    }
}

CardProperty* CardPile::At(std::int32_t index) const {
    if (index < 0 || index >= _count) return nullptr;
    CardProperty* card = _first;
    for (; index > 0; --index) card = card->_next;
    return card;
}

std::int32_t CardPile::IndexOf(const CardProperty* card) const {
    if (card == nullptr || card->pile() != this) return -1;
    std::int32_t index = 0;
    for (; card->pre() != nullptr; card = card->pre()) ++index;
    return index;
}

CardPile::Iterator::Iterator(CardProperty* card) : _card(card) {
    if (card == nullptr) return;
    _next = card->next();
    _pile = card->pile();
}

CardPile::Iterator& CardPile::Iterator::operator++() {
    // If the saved next card has meanwhile left the pile, the walk ends early.
    return *this = Iterator(_next != nullptr && _next->pile() == _pile ? _next : nullptr);
}

}  // namespace rail::battle
