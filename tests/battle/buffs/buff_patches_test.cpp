/*
 * Checks the points at which patches can step into a buff: that a kind reports its start under its
 * own name, and that a patch can watch, skip or answer for it. Each test registers a patch with
 * the one shared manager, casts the buff on the foe and reads what the patch saw or changed.
 * Patches have to be cleared between kinds and tests, as they would otherwise stay active.
 */
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/bdhu_manager.h"
#include "data/framework/factory_base.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class BuffPatches : public BuffDuel {
protected:
    // Runs after a failed test too. Some patches hold references to local variables of the test,
    // so they must not stay registered for the next one.
    ~BuffPatches() override { patches().Clear(); }
    static BDHUManager& patches() { return *BDHUManager::Instance(); }
};

TEST_F(BuffPatches, EveryKindHasAPointOfItsOwnAtItsStart) {
    const FactoryBase& factory = *CBus::Instance().GetFactory("BuffFactory");
    std::string missed;
    // Declared outside the loop, as the patch sets it. The exchange below reads and resets it for
    // the next kind.
    bool isReached = false;
    for (const String& name : factory.ModNames()) {
        const std::string kind = factory.GetMod(name)->productName.Str();
        patches().AddPatch(kind, BDHUManager::PATCH_TYPE_FUNC, "skip");
        patches().PushFunc("skip", [&](std::string_view, std::string_view label, Object*, const Value&) {
            // Kinds spell the label in one of two ways, and both count.
            if (label != "BeforeOnStart" && label != "beforeOnStart") return;
            isReached = true;
            patches().SetBreakFlag();
        });
        Give(Row(kind));
        // Gathers the names instead of failing at the first, so one run lists every kind without a
        // point.
        if (!std::exchange(isReached, false)) missed += kind + " ";
        foe->Dispel();
        Step();
        patches().Clear();
    }
    EXPECT_EQ(missed, "");
    EXPECT_EQ(Hp(*foe), 1000) << "none has started";
}

TEST_F(BuffPatches, KindsThatShareTheirStartHavePointsOfTheirOwn) {
    for (const char* kind :
         {"BuffSetHp", "BuffSetUnitTag", "BuffImmuneEffect", "BuffImmuneAlly", "BuffInvisibel", "BuffCommandTarget",
          "BuffDiscardCardByIndex", "BuffDrawGraveRandomCard", "BuffDrawCardById", "BuffTriggerFightEnd",
          "BuffBreakAction", "BuffFreeze", "BuffStrongShield"}) {
        SCOPED_TRACE(kind);
        std::string seen;
        patches().AddPatch(kind, BDHUManager::PATCH_TYPE_FUNC, "spy");
        patches().PushFunc("spy", [&](std::string_view, std::string_view label, Object*, const Value&) {
            if (label.ends_with("OnStart")) seen += Format("{0} ", label);
        });
        Give(Row(kind));
        foe->Dispel();
        Step();  // it would keep the next one away
        // Exactly one point before and one after, in one spelling. A start that reported twice
        // under this name would make the text longer and fail.
        EXPECT_TRUE(seen == "BeforeOnStart AfterOnStart " || seen == "beforeOnStart afterOnStart ") << seen;
        patches().Clear();
    }
}

TEST_F(BuffPatches, AnswerWhetherABuffShowsLastingEffects) {
    const std::int32_t burning = Lasting("BuffSustain");
    Give(burning);
    EXPECT_FALSE(Held(burning)->IsExistLastingEffect());
    // The patch must exist before it gets its answer for the label. The same buff that said false
    // above then says true.
    patches().AddPatch("BuffSustain", BDHUManager::PATCH_TYPE_PH_BREAK, "yes");
    patches().PushPlaceHolder("BuffSustain", "BeforeIsExistLastingEffect", true);
    EXPECT_TRUE(Held(burning)->IsExistLastingEffect());
}

TEST_F(BuffPatches, AKindWhoseStartWasSkippedChangesNothingAndStillEnds) {
    for (const char* kind : {"BuffSetHp", "BuffSetMaxAttribute", "BuffImmuneSpecialEffect", "BuffCantBeHit",
                             "BuffPolymorph", "BuffCommandTarget", "BuffImmuneDamage"}) {
        SCOPED_TRACE(kind);
        // The flag skips the kind's own start, so there is nothing to undo later. Dispelling must
        // cope with that.
        patches().RegisterCSharpPatchs(kind, "BeforeOnStart", [](Object*, const Value&) { patches().SetBreakFlag(); });
        EXPECT_EQ(Give(Row(kind)), 0);
        EXPECT_EQ(Hp(*foe), 1000);
        EXPECT_FALSE(foe->isCantBeHit);
        foe->Dispel();
        Step();
        patches().Clear();
    }
}

}  // namespace
}  // namespace rail::battle
