/*
 * Sets up a fight between two units that stand still, so that tests can play single actions,
 * bullets and effects step by step. The constructor lets both walk in, pins them to their places,
 * and only then swaps the effect factory and the sound manager for ones that write lines of text
 * into _shown. Skill, HitAt and Effect write rows and return what other rows or calls need to
 * refer to them. Play and Fire then start an action or a bullet of the hero, and HitSteps and
 * DrawsIn measure what follows.
 */
#include "tests/battle/duel.h"

#include <algorithm>
#include <deque>
#include <map>

#include "battle/bullets/bullet_base.h"
#include "battle/control/ai_controller.h"
#include "battle/units/snapshot.h"
#include "battle/view/effect_base.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "records/effect_ca.h"
#include "records/unit_ca.h"
#include "ui/audio/sound_manager.h"

namespace rail {

// Googletest finds this by argument-dependent lookup, so it has to stay in the namespace of
// PointSN. It prints the raw _SN values, not metres.
void PrintTo(const PointSN& point, std::ostream* out) {
    *out << Format("({0}, {1}, {2})", point.x_SN, point.y_SN, point.z_SN);
}

}  // namespace rail

namespace rail::battle {

namespace {

// Collects what the setters are told and writes it as one line on Excute, so facing, owner and
// position count only if they are set before. Without a call of SetLocalPosition the line has no
// place.
struct NotedEffect final : EffectBase {
    void Init() override {}
    void InitParams() override {}
    void SetDirection(Direction facing) override { direction = facing; }
    void SetOwner(Unit* unit) override { isOwned = unit != nullptr; }
    void SetLocalPosition(float x, float y, float z) override {
        place = Format(" at {0:0.##} {1:0.##} {2:0.##}", x, y, z);
    }
    void Excute() override {
        *lines += name + place + (direction == Direction::left ? " left" : "") + (isOwned ? " owned\n" : "\n");
    }
    void Recycle() override {
        isRecycled = true;
        *lines += name + " ends\n";
    }

    std::string name, place;
    bool isOwned = false;
    std::string* lines = nullptr;
};

// Hands out the same sound object for each request, so a line names the id that was requested
// last. A stop is noted only if it has a fade.
struct NotedSounds final : ui::SoundManager {
    struct Noted final : ui::Sound {
        void Play() override { *lines += Format("sound {0}\n", id); }
        void Stop() override {
            if (delayDuration > 0) *lines += Format("sound {0} fades for {1} s\n", id, delayDuration);
        }
        void SetOwner(ui::SoundOwner*) override {}

        std::int32_t id = 0;
        std::string* lines = nullptr;
    };

    ui::Sound* CreateSound(std::int32_t id, const String&) override {
        sound.id = id;
        return &sound;
    }

    Noted sound;
};

}  // namespace

// Stands in for the effect factory.
class Duel::Stage final : public FactoryBase {
public:
    // Shares the data of the real table, so lookups through this factory find the same rows.
    Stage(FactoryBase& table, std::string& lines) : _table(table), _lines(lines) { SetData(table.GetFactoryData()); }

    using FactoryBase::Produce;
    // Only ids that went through Duel::Effect can be produced, as names.at throws for others.
    Product* Produce(std::int32_t id) override {
        NotedEffect& effect = _effects.emplace_back();
        effect.SetUp(*_table.GetCA(id));
        effect.name = names.at(id);
        effect.lines = &_lines;
        return &effect;
    }

    std::map<std::int32_t, std::string> names;

private:
    FactoryBase& _table;
    std::string& _lines;
    // A deque, because adding to its end leaves the effects already handed out where they are.
    // They are not reused and live as long as the stage.
    std::deque<NotedEffect> _effects;
};

Duel::Duel(const std::string& heroColumns) {
    const std::int32_t state = Row("UnitState", "actionLevel=Stand totalFrame=1000000");
    const std::string stands =
        Format("actionStandID={0}", Row("UnitAction", "actionLevel=Stand stateIdList=[{0}]", state));
    // Applied only after StartFight, because without a move action the units could not walk to
    // their places.
    _still = stands + " actionMoveID=-1";
    damage = Damage();
    StartFight({Hero("{0} {1}", stands, heroColumns)}, {Enemy("{0}", stands)});  // they have to walk to their places
    hero = &Ally();
    foe = &Foe();
    for (Unit* unit : {hero, foe}) Set(unit->ca().id, "{0}", _still);
    Place(*foe, 5, Direction::left);
    Place(*hero, 0, Direction::right);
    Step(10);  // until both have searched for a target again

    // The stage has to take the real factory before the pointer is replaced in the next line, as
    // it still reads rows from it. Effects of the walk and of the first steps are not noted.
    _stage = std::make_unique<Stage>(*Peers().effectFactory, _shown);
    const_cast<BattlePeers&>(Peers()).effectFactory = _stage.get();
    auto sounds = Make<NotedSounds>();
    sounds->sound.lines = &_shown;
    CBus::Instance().RegManager(std::move(sounds), CBus::OperationType::None);
}

// Ends the battle in the body, while the stage and the text that its effects write to still exist.
Duel::~Duel() { End(); }

Unit& Duel::AddUnit(int side, double x, const std::string& columns) {
    // The row is an enemy's on either side, and only the argument decides whom the unit fights
    // for.
    Unit& unit = Spawn(Enemy("{0} {1}", _still, columns), side, x);
    unit.z_SN = -30000;
    return unit;
}

// Also takes one step, so the battle moves on with each call.
void Duel::Place(Unit& unit, double x, Direction facing) {
    const PointSN at = Metres(x, 0);
    unit.SetCoordinate(at.x_SN, at.y_SN, at.z_SN, facing);
    unit.ChangeAction(BaseAction::Stand, true);
    Step();
}

// Without a caster the unit casts the buff on itself. Other effects than the four listed make at()
// throw.
void Duel::Mark(Unit& unit, SpecialEffect key, Unit* caster) {
    static const std::map<SpecialEffect, const char*> kinds = {
        {SpecialEffect::MarkTarget, "BuffMarkTarget"},
        {SpecialEffect::Taunt, "BuffTaunt"},
        {SpecialEffect::BanMove, "BuffCantMove"},
        {SpecialEffect::BanNormalAttack, "BuffCantNormalAttack"},
    };
    Cast(Row(kinds.at(key), "bForever=true"), caster != nullptr ? *caster : unit, unit);
}

std::int32_t Duel::Skill(const std::string& stateColumns, const std::string& columns) {
    const std::int32_t state = Row("UnitState", "actionLevel=NormalSkill {0}", stateColumns);
    return Row("UnitAction", "actionLevel=NormalSkill targetType=Enemy stateIdList=[{0}] {1}", state, columns);
}

// Ends with ";", so that several hits can be joined into one list. Each call writes an event row
// of its own, with the common damage buff.
std::string Duel::HitAt(int frame, const std::string& columns) {
    return Format("{0} triggerFrame={1} wHalf_SN=20 hHalf_SN=20 {2};", Row("FrameEventAttack", "buffId={0}", damage),
                  frame, columns);
}

UnitAction& Duel::Play(std::int32_t actionId) {
    UnitAction& action = hero->GetAction(actionId);
    // The target is set before the hero changes to the action, so it is there when the action
    // begins.
    action.SetTarget(foe, 0, 0, 0);
    hero->ChangeAction(action, true);
    return action;
}

// The hero must be in an action that has a snapshot, since the bullet takes both from it.
BulletBase& Duel::Fire(std::int32_t bulletId, PointSN from, Unit* target, PointSN point) {
    BulletBase& bullet = *Peers().bulletFactory->Produce<BulletBase>(bulletId);
    bullet.SetOwner(hero);
    bullet.action = hero->currentAction;
    bullet.SetPositionSN(from.x_SN, from.y_SN, from.z_SN);
    bullet.SetSnapshot(*hero->currentAction->snapshot);
    bullet.SetTarget(target, point.x_SN, point.y_SN, point.z_SN, hero->hitMask);
    bullet.SetBuffId(damage);
    return bullet;
}

// Gives the step of each hit, counted from 1, taking every 10 points lost as one hit. A fall from
// 100 to 80 in step 3 gives 3 twice, and a loss below 10 gives nothing. The unit must not gain 10
// or more in a step, as a negative count would become a huge size.
std::vector<int> Duel::HitSteps(Unit& unit, int steps) {
    std::vector<int> hits;
    for (int step = 1; step <= steps; ++step) {
        const std::int64_t before = Hp(unit);
        Step();
        hits.insert(hits.end(), static_cast<std::size_t>((before - Hp(unit)) / 10), step);
    }
    return hits;
}

// Counts the draws by stepping a copy of the seed until it meets the new one, which requires the
// battle generator to use this same formula. The low 16 bits depend only on each other, so they
// suffice: from 0, one draw leads to 12345. They repeat after 65536 draws, so the count is right
// only below that.
int Duel::DrawsIn(const std::function<void()>& action) {
    std::int64_t state = SRandom::GetRandSeed(SRandom::RandomType::battle);
    action();
    const std::int64_t end = SRandom::GetRandSeed(SRandom::RandomType::battle);
    int draws = 0;
    for (; (state & 0xffff) != (end & 0xffff); ++draws) state = (state * 1103515245 + 12345) & 0xffff;
    return draws;
}

std::int32_t Duel::Effect(std::string_view name, const std::string& columns) {
    const std::int32_t id = Row("SpineEffect", "{0}", columns);
    // Has to be noted before the effect is first produced, because the stage looks the name up
    // there.
    _stage->names[id] = name;
    return id;
}

}  // namespace rail::battle
