#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "tests/battle/battle_tables.h"

namespace rail::battle {

// The rows that most battle tests need. Each helper returns a record id, and takes further columns that replace its
// own.
class BattleRows : public BattleTables {
public:
    using Ids = std::vector<std::int32_t>;

    void Reset();  // empties the tables, then writes what every battle needs

    // Characters with 1000 hit points, 10 attack and a hit rectangle of 1 by 2 metres. They stand, walk 0.1 metres a
    // frame and die in 10 frames, but attack only with a `controllerId` from `AttacksWith`.
    template <class... A>
    std::int32_t Hero(std::string_view columns = "", const A&... arguments) {
        return Figure("玩家角色", "CardController", Format(columns, arguments...));
    }
    template <class... A>
    std::int32_t Enemy(std::string_view columns = "", const A&... arguments) {
        return Figure("敌方角色", "AIController", Format(columns, arguments...));
    }
    // The same for any kind of unit, a "Summon" say.
    std::int32_t Figure(std::string_view kind, std::string_view controllerKind, const std::string& columns);

    std::int32_t Damage(const std::string& columns = "");  // a buff: real damage of the attacker's attack
    // An action of 30 frames against enemies 2 metres away, with the frame event at frame 10 in a rectangle from 0 to
    // 3 metres in front.
    std::int32_t Action(std::int32_t frameEventId, const std::string& columns = "");
    std::int32_t Strike(std::int32_t buffId, const std::string& columns = "");  // such an action with an attack event
    // A controller, for heroes and enemies alike, whose normal attack is a strike with that buff.
    std::int32_t AttacksWith(std::int32_t buffId, const std::string& columns = "");
    // An active skill for a hero's `skillList`, with a free card that strikes with that buff. The columns are the
    // card's.
    std::int32_t CardSkill(std::int32_t buffId, const std::string& columns = "");

    std::int32_t Wave(const Ids& enemies, const std::string& columns = "");  // at x = 5, 7, 9 … from the centre
    std::int32_t Level(const Ids& waves, const std::string& columns = "", std::string_view kind = "Level");

private:
    std::int32_t Pose(std::string_view level, const std::string& stateColumns);

    std::string _poses;  // the action columns of every figure
    std::int32_t _background = 0;
};

}  // namespace rail::battle
