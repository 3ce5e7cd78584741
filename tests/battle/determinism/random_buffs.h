#pragma once

#include <cstdint>
#include <map>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "base/object/ref.h"
#include "tests/battle/battle_fixture.h"

namespace rail {
class ModPropertyVO;
class ModVO;
}  // namespace rail

namespace rail::battle {

// Writes rows with random values in all the columns that their kinds have, on top of the tables that are there. A
// reference names any row of its table, of whatever kind, and now and then none or a missing one.
class RandomRows {
public:
    RandomRows(BattleRows& tables, std::uint32_t seed);

    // A buff of each kind, and weathers, environments and cards. They refer to each other and not to earlier calls'.
    void Write(const std::vector<std::string>& buffKinds);
    // One that refers to no other buff.
    std::int32_t WriteAlone(const std::string& buffKind);
    const BattleRows::Ids& Written(const std::string& factory) { return _pools[factory]; }

private:
    std::string Cells(const std::vector<ModPropertyVO*>& columns);
    std::string Cell(const ModPropertyVO& column);  // empty for the default
    std::string Items(const ModPropertyVO& list);
    std::string Reference(const std::string& factory);
    void WriteCards();
    void Fill(std::int32_t rowId, const ModVO& kind);
    template <class T>
    T AnyOf(const std::vector<T>& items) {
        return items[_random() % items.size()];
    }

    BattleRows& _tables;
    std::mt19937 _random;
    std::map<std::string, BattleRows::Ids> _pools;  // what references may name, by factory
};

// Casts buffs in the running battle, one every few steps, from any unit on any carrier. It draws from its own seed, so
// it does the same in a playback.
class BuffRain : public Object {
public:
    // Call it from `BattleFixture::beforeLoading`.
    void Start(const BattleRows::Ids& buffs, std::uint32_t seed);

    std::set<std::string> startedKinds;

private:
    void TakeStep();
    BuffCarrier& AnyCarrier(const std::vector<Unit*>& units);

    Ref<BattleControlManager> _control;
    BattleRows::Ids _buffs;
    std::size_t _castCount = 0;
    std::mt19937 _random;
};

}  // namespace rail::battle
