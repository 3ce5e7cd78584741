/*
 * Keeps references to characters and finds them by record, uid or place. Entries whose character
 * is gone may linger for a while, so the size of the vector isn't the number of characters; Count
 * visits them instead.
 */
#include "home/managers/character_list.h"

#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"

namespace rail::home {

HomeCharacter& CharacterList::Add(HomeCharacter& character) {
    // Dead entries are cleared out only when the vector is full, just before it would grow, so
    // most additions cost no sweep.
    if (_characters.size() == _characters.capacity()) {
        std::erase_if(_characters, [](const Ref<HomeCharacter>& each) { return Living(each) == nullptr; });
    }
    return *_characters.emplace_back(character);
}

bool CharacterList::Remove(const HomeCharacter& character) {
    return std::erase_if(_characters, [&](const Ref<HomeCharacter>& each) { return each.Get() == &character; }) > 0;
}

void CharacterList::RecycleAll() {
    // The list is emptied before the loop, so a Recycle that removes its character from this list
    // can't disturb the iteration.
    for (const Ref<HomeCharacter>& character : std::exchange(_characters, {})) {
        if (character) character->Recycle();
    }
}

HomeCharacter* CharacterList::FindByRecord(std::int32_t recordId) const {
    return FindIf([&](const HomeCharacter& character) { return character.ca().id == recordId; });
}

HomeCharacter* CharacterList::FindByUid(const String& uId) const {
    return FindIf([&](const HomeCharacter& character) { return character.uId == uId; });
}

HomeCharacter& CharacterList::At(std::int32_t place) const {
    // Counts the characters passed, so after a failed search it holds the number for the message.
    // A negative place matches none and throws as well.
    std::int32_t passed = 0;
    if (HomeCharacter* found = FindIf([&](const HomeCharacter&) { return passed++ == place; })) return *found;
    throw OutOfRangeException(Format("There are {0} characters, so none at the index {1}", passed, place));
}

std::int32_t CharacterList::PlaceOf(const HomeCharacter& character) const {
    std::int32_t place = -1;
    // The comma raises `place` before each comparison, so it starts at -1 and the first character
    // gets 0.
    return FindIf([&](const HomeCharacter& each) { return ++place, &each == &character; }) != nullptr ? place : -1;
}

std::int32_t CharacterList::Count() const {
    std::int32_t count = 0;
    Each([&](const HomeCharacter&) { ++count; });
    return count;
}

}  // namespace rail::home
