#pragma once

#include <cstdint>
#include <vector>

#include "home/characters/home_character.h"

namespace rail::home {

// Characters in the order they were added. A recycled one no longer counts as a member.
class CharacterList {
public:
    HomeCharacter& Add(HomeCharacter& character);
    bool Remove(const HomeCharacter& character);  // false if it wasn't a member
    void Clear() { _characters.clear(); }
    void RecycleAll();

    template <class Visit>
    void Each(const Visit& visit) const {  // the visitor may change the list, but may then miss a member
        for (std::size_t i = 0; i < _characters.size(); ++i) {
            if (HomeCharacter* character = Living(_characters[i])) visit(*character);
        }
    }
    template <class Test>
    HomeCharacter* FindIf(const Test& test) const {
        for (const Ref<HomeCharacter>& each : _characters) {
            HomeCharacter* character = Living(each);
            if (character != nullptr && test(*character)) return character;
        }
        return nullptr;
    }
    HomeCharacter* FindByRecord(std::int32_t recordId) const;
    HomeCharacter* FindByUid(const String& uId) const;
    HomeCharacter& At(std::int32_t place) const;                 // throws OutOfRangeException
    std::int32_t PlaceOf(const HomeCharacter& character) const;  // -1 if it isn't a member
    bool Contains(const HomeCharacter& character) const { return PlaceOf(character) != -1; }
    std::int32_t Count() const;

private:
    static HomeCharacter* Living(const Ref<HomeCharacter>& each) {
        HomeCharacter* character = each.Get();
        return character == nullptr || character->isRecycled ? nullptr : character;
    }

    std::vector<Ref<HomeCharacter>> _characters;
};

}  // namespace rail::home
