#include "home/characters/home_group.h"

#include <algorithm>
#include <utility>

#include "home/characters/home_character.h"

namespace rail::home {

void HomeGroup::Join(HomeCharacter& master) {
    if (!master.isRecycled && std::count(member.begin(), member.end(), &master) == 0) member.emplace_back(master);
}

void HomeGroup::Leave(const HomeCharacter& master) { std::erase(member, &master); }

// The last part that forgets the group destroys it, so the loop walks a list of its own.
void HomeGroup::BreakUp() {
    for (const Ref<HomeCharacter>& former : std::exchange(member, {})) {
        if (former) former->groupPart().group = nullptr;
    }
}

HomeCharacter* HomeGroup::leader() const { return member.empty() ? nullptr : member.front().Get(); }

}  // namespace rail::home
