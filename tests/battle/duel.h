#pragma once

#include <memory>
#include <ostream>
#include <string>
#include <utility>
#include <vector>

#include "battle/actions/unit_action.h"
#include "tests/battle/battle_fixture.h"

namespace rail::battle {

class BulletBase;

// A running fight between a hero at x = 0 and a foe at x = 5 metres, both at z = -3. They neither move, attack nor
// draw random numbers by themselves, so all that happens is what the test starts.
class Duel : public BattleFixture {
public:
    explicit Duel(const std::string& heroColumns = "");
    ~Duel();

    Unit& AddUnit(int side, double x, const std::string& columns = "");  // one more that stands still
    void Place(Unit& unit, double x, Direction facing);                  // takes a step
    // Puts a lasting buff on the unit that only marks, taunts, or bans moving or normal attacks.
    void Mark(Unit& unit, SpecialEffect key, Unit* caster = nullptr);

    // An action of the level `NormalSkill` against enemies, of one state.
    std::int32_t Skill(const std::string& stateColumns, const std::string& columns = "");
    // An item of a `frameEventList` that hits all enemies within 20 metres for 10 points.
    std::string HitAt(int frame, const std::string& columns = "");
    UnitAction& Play(std::int32_t actionId);  // the hero, at the foe; the next step shows its frame 0
    // Fires as a frame event of the hero does, with a buff of 10 points of damage.
    BulletBase& Fire(std::int32_t bulletId, PointSN from, Unit* target, PointSN point = {});

    // Runs `steps` steps and returns the number of the step, from 1, of each 10 points that the unit lost.
    std::vector<int> HitSteps(Unit& unit, int steps);
    static int DrawsIn(const std::function<void()>& action);  // from the battle stream
    std::string TakeShown() {
        return std::exchange(_shown, {});
    }  // a line for each effect and sound since the last call

    std::int32_t Effect(std::string_view name, const std::string& columns = "");  // a row that is shown under that name

    Unit* hero = nullptr;
    Unit* foe = nullptr;
    std::int32_t damage = 0;  // a buff

private:
    class Stage;

    std::string _still;  // the columns of a unit that stands still
    std::string _shown;
    std::unique_ptr<Stage> _stage;
};

constexpr PointSN Metres(double x, double y, double z = -3) {
    const auto scaled = [](double metres) {
        return static_cast<std::int64_t>(metres * 10000 + (metres < 0 ? -0.5 : 0.5));
    };
    return {scaled(x), scaled(y), scaled(z)};
}

}  // namespace rail::battle

namespace rail {
void PrintTo(const PointSN& point, std::ostream* out);
}
