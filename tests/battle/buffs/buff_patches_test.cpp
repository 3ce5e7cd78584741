#include "core/hotpatch/bdhu_manager.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

class BuffPatches : public BuffDuel {
protected:
    ~BuffPatches() override { patches().Clear(); }
    static BDHUManager& patches() { return *BDHUManager::Instance(); }
};

TEST_F(BuffPatches, KindsThatShareTheirStartHavePointsOfTheirOwn) {
    for (const char* kind : {"BuffSetHp", "BuffSetUnitTag", "BuffImmuneEffect", "BuffImmuneAlly", "BuffInvisibel",
                             "BuffCommandTarget", "BuffDiscardCardByIndex", "BuffDrawGraveRandomCard"}) {
        SCOPED_TRACE(kind);
        std::string seen;
        patches().AddPatch(kind, BDHUManager::PATCH_TYPE_FUNC, "spy");
        patches().PushFunc("spy", [&](std::string_view, std::string_view label, Object*, const Value&) {
            if (label.ends_with("OnStart")) seen += Format("{0} ", label);
        });
        Give(Row(kind));
        foe->Dispel();
        Step();  // it would keep the next one away
        EXPECT_TRUE(seen == "BeforeOnStart AfterOnStart " || seen == "beforeOnStart afterOnStart ") << seen;
        patches().Clear();
    }
}

TEST_F(BuffPatches, AKindWhoseStartWasSkippedChangesNothingAndStillEnds) {
    for (const char* kind : {"BuffSetHp", "BuffSetMaxAttribute", "BuffImmuneSpecialEffect", "BuffCantBeHit",
                             "BuffPolymorph", "BuffCommandTarget"}) {
        SCOPED_TRACE(kind);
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
