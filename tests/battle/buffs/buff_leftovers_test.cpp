// Whatever a lasting buff changes, its end takes back.

#include <random>

#include "battle/control/ai_controller.h"
#include "battle/skills/skill_factory.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "data/framework/factory_base.h"
#include "records/ai_controller_ca.h"
#include "records/skill_base_ca.h"
#include "tests/battle/buffs/buff_duel.h"
#include "tests/battle/determinism/random_buffs.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

// What a unit shows the rest of the battle, but for its health, energy and place. Factors are rounded, as dividing one
// out again is inexact.
std::string StateOf(Unit& unit) {
    // Sorted, so the order in which attributes entered the dictionary makes no difference.
    std::set<std::string> lines;
    for (const PropertyUnit& value : unit.property().propertyDic()) {
        using enum Enum_Unit::AttributeType;
        // These move in any fight, so they say nothing about what a buff left behind.
        if (value.type == Attribute::CurrentHp || value.type == Energy || value.type == GetHitDmgRecord) continue;
        const bool isFactor = Property::IsMultiplier(value.type);
        // A factor is stored times 10000 and shown with one decimal: 20000 gives 2, and 10001,
        // left over from a division, gives 1 like 10000.
        const std::string text =
            Format("{0} {1:0.#} {2} {3} {4:0.#}", value.type.Text(),
                   static_cast<double>(value.baseNumber_SN()) / (isFactor ? 10000 : 1), value.basePercent_SN(),
                   value.basePercentDown_SN(), static_cast<double>(value.baseMultiplier_SN()) / 10000);
        // Numbers of 0 with a multiplier of 1 change nothing. Leaving them out makes an attribute
        // that a buff added and took back equal to one that never existed.
        if (!text.ends_with(" 0 0 0 1")) lines.insert(text);
    }
    std::string state;
    for (const std::string& line : lines) state += line + '\n';
    state += Format("hidden {0} out of reach {1} {2} {3}\n", unit.isInvisible, unit.isCantBeHit, unit.isImmuneAlly,
                    unit.isImmuneEnemy);
    state +=
        Format("controller {0} frozen {1} stunned {2}\n", unit.controller->ca().id, unit.IsFreezed(), unit.IsStun());
    state += Format("tags {0} extra attacks {1} stagger bar {2}\n", unit.extraTagList.size(),
                    unit.property().snapshot().additionalBuffIDs.size(), unit.property().energyBuff != nullptr);
    state += Format("buffs {0} {1}\n", unit.buffSystem().GetBuffLink().WithEnded().size(),
                    unit.buffSystem().GetCannotBeDispelledBuffLink().WithEnded().size());
    // The pause belongs to the whole battle and not to the unit, but a buff that holds the battle
    // must release it too.
    return state + Format("battle held {0}\n", OEF::Instance().isEffectPause);
}

using LastingBuffFuzz = BuffDuel;

TEST_F(LastingBuffFuzz, LeavesItsCarrierAsItWasHoweverItEnds) {
    // The amounts below reach past these limits: for the percentage of Atk, 2 is above 0.6 and
    // -0.5 is below -0.3. Taking back a change must also work when the limit had cut it.
    Config(
        "attCtrlList=[name=Atk type=Percent isUseMax=true numMax=0.6 isUseMin=true numMin=-0.3;"
        "name=Cri type=Number isUseMax=true numMax=1 isUseMin=true numMin=-1]");
    std::mt19937 random(Damage::Seed());
    const auto maybe = [&random] { return random() % 2 == 0; };
    RandomRows rows(*this, static_cast<std::uint32_t>(random()));
    AddUnit(1, -9);  // or the hero's death would end the battle
    const auto& skill = Peers().skillFactory->GetCA<SkillBaseCA>(Row("SkillActive"));
    // This buff stays on the carrier throughout. A tested buff that reset the damage factor to 1,
    // instead of taking out its own share, would wipe this 2 and be noticed.
    const int doubled = Lasting("BuffSustain",
                                "attributeChangeList=[attributeType=MakeDamageMultiplier "
                                "numberType=Multiplier value_SN=2]");
    Set(doubled, "bForever=true cantBeDispelled=true");
    // Some entries carry a second column, as the text is pasted right behind attributeType=.
    const char* attributes[] = {"Atk numberType=Percent", "Atk numberType=Multiplier", "Cri", "MakeDamageMultiplier",
                                "MakeDamageMultiplier numberType=Percent"};
    const char* amounts[] = {"-0.5", "0", "0.5", "2"};
    const int tagged = Enemy("hp_SN=1000 tagList=[{0}]", Row("Tag"));
    for (const String& kind : CBus::Instance().GetFactory("BuffFactory")->ModNames()) {
        if (kind == "单位平移") continue;  // moves its carrier for good
        const int id = rows.WriteAlone(kind.Str());
        // Whether a kind lasts is known only from a product, so one is made for the question and
        // given back at once.
        BuffBase& probe = *Peers().buffFactory->Produce<BuffBase>(id);
        const bool isLasting = probe.AsSustain() != nullptr;
        probe.Recycle();
        if (!isLasting) continue;

        // One way to end per kind and run, drawn at random, so repeated runs with other seeds
        // cover the rest.
        enum End { Dispelled, TimedOut, Died, Reused } const end = End(random() % 4);
        // Only a buff that is to time out gets a limited life. The others last until something
        // ends them.
        Set(id, "level={0} levelMax=3 bForever={1} sourceBase=FixedValue durationFrame=30", 1 + random() % 3,
            end != TimedOut);
        Set(id,
            "baseRateTag=A attributeChangeList=[attributeType={0} value_SN={1}; attributeType={2} value_SN={3} "
            "level=2]",
            attributes[random() % 5], amounts[random() % 4], attributes[random() % 5], amounts[random() % 4]);
        SCOPED_TRACE(Format("{0}, end {1}", kind, static_cast<int>(end)));
        // A recycled unit is gone for good, so that case uses one of its own. The other cases
        // share the hero from kind to kind.
        Unit* carrier = end == Reused ? &Spawn(tagged, 2, 9) : hero;
        // Runs before both readings, so that passing effects are over and the standing buff is
        // there each time. Death, dispelling or a new unit may have removed it, and it is cast
        // again only when missing, so it never doubles.
        const auto settle = [&] {
            Step(60);
            if (carrier->buffSystem().GetBuffLevel(doubled) == 0) Cast(doubled, *carrier, *carrier);
        };
        settle();
        const std::string before = StateOf(*carrier);
        for (int casts = 1 + static_cast<int>(random() % 3); casts > 0; --casts) {
            // Casts differ in their parameter, 1 or 2, and in the skill rate, so a buff that takes
            // back the latest amount instead of the one it applied is caught.
            Snapshot& snapshot = NewSnapshot("A", maybe() ? 10000 : 20000);
            snapshot.target = foe;
            if (maybe()) snapshot.SetSkillRateSN(&skill, 2);
            Peers().buffFactory->Apply(id, {.owner = hero, .snapshot = &snapshot}, carrier);
            // A point of damage wakes the buffs that react to a hit.
            if (maybe()) Cast(Points(1), *foe, *carrier);
            if (maybe()) carrier->Dispel(id, 1, true);
            if (maybe()) Step();
        }

        if (end == Dispelled) carrier->DispelAll();
        // Even three casts of 30 frames end to end take 90, so 200 leave ample time.
        if (end == TimedOut) Step(200);
        if (end == Died) {
            Kill(*carrier);
            Step(3);
        }
        if (end == Reused) {
            carrier->Recycle();
            Step();
            // The old pointer must not be used after Recycle. The new unit has the same row, so
            // its state can be compared with the first one's.
            carrier = &Spawn(tagged, 2, 9);  // from the pool
        }
        carrier->Revive();  // also one whose buff has killed it
        settle();
        ASSERT_EQ(StateOf(*carrier), before);
        // Otherwise the battle would fill up with one unit for each kind that ends this way.
        if (end == Reused) carrier->Recycle();
    }
}

}  // namespace
}  // namespace rail::battle
