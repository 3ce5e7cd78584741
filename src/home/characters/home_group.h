#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"

namespace rail::home {

class HomeCharacter;

enum class GroupSta : std::int32_t { idle, working, moving };

// Characters that act together. Only the leader's tree runs, and drives them all. The members' group parts own it.
class HomeGroup final : public Object {
public:
    void Join(HomeCharacter& master);
    void Leave(const HomeCharacter& master);
    void BreakUp();
    HomeCharacter* leader() const;  // the member that has been there longest; null if there is none

    std::vector<Ref<HomeCharacter>> member;
    GroupSta curSta = GroupSta::idle;  // for the tree nodes
};

}  // namespace rail::home
