/*
 * Shows how a HOT_PATCH line at the head of a method lets BDHUManager act before and after the
 * body. Patches are registered by class name and can watch, or skip the body and supply the
 * result; a filled Lua slot replaces body and patches alike. The small classes count what their
 * bodies did, so a test can tell a skipped body from a changed result. The manager is shared, so
 * the fixture clears it after each test.
 */
#include "core/hotpatch/hot_patch.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "base/value/collection.h"
#include "core/hotpatch/bdhu_manager.h"

namespace rail {
namespace {

struct Size {  // not registered for scripts
    int holes;
};

class Whistle : public Object {
public:
    virtual int Blow(int times) {
        HOT_PATCH(Whistle, Blow, times);
        blown += times;
        return times * 10;
    }
    void Rest() {
        HOT_PATCH(Whistle, Rest);
        ++rests;
    }
    int Take(std::unique_ptr<int> pea, const Size& size) {
        // The patch line may look at pea but not take it, as the body still dereferences it.
        HOT_PATCH(Whistle, Take, pea, size);
        return *pea * size.holes;
    }
    void Polish(const String& cloth, Whistle* other) const { HOT_PATCH_UPPER(Whistle, Polish, cloth, other); }
    static int Price(int count) {
        HOT_PATCH_UPPER_STATIC(Whistle, Price, count);
        return count * 3;
    }
    int blown = 0;
    int rests = 0;
};

class Bell : public Object {
public:
    int Ring() {
        HOT_PATCH(Bell, Ring);
        return 9;
    }
};

class LoudWhistle : public Whistle {
public:
    // Adds 1 to whatever the patched base method returns, so a supplied 7 arrives as 8.
    int Blow(int times) override { return Whistle::Blow(times) + 1; }
};

class LuaStandIn : public Callable {
public:
    // The result tells the test how many arguments came in.
    Value Call(std::span<const Value> arguments) override { return static_cast<int>(arguments.size()) * 100; }
};

class HotPatchTest : public testing::Test {
protected:
    HotPatchTest() { BDHUManager::InitInstance(); }
    ~HotPatchTest() override { manager().Clear(); }
    static BDHUManager& manager() { return *BDHUManager::Instance(); }
    LoudWhistle whistle;
};

TEST_F(HotPatchTest, APatchSeesBothPointsOfTheBodyOnce) {
    std::vector<std::string> seen;
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_FUNC, "spy");
    // A single argument comes bare, and at the after point the result takes its place. Rest has
    // neither, so its points pass the object itself.
    manager().PushFunc("spy", [&](std::string_view, std::string_view label, Object* from, const Value& args) {
        EXPECT_EQ(from, &whistle);
        seen.push_back(std::string(label) + " " + (args.GetObject() == from ? "self" : std::to_string(args.Integer())));
    });
    EXPECT_EQ(whistle.Blow(2), 21);
    whistle.Rest();
    EXPECT_EQ(whistle.blown, 2);
    EXPECT_EQ(seen, (std::vector<std::string>{"beforeBlow 2", "afterBlow 20", "beforeRest self", "afterRest self"}));
}

TEST_F(HotPatchTest, TheUpperCaseLineCapitalisesItsPoints) {
    std::string seen;
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_FUNC, "spy");
    manager().PushFunc("spy", [&](std::string_view, std::string_view label, Object* from, const Value&) {
        seen += std::string(label) + (from == nullptr ? " (static) " : " ");
    });
    whistle.Polish("silk", &whistle);
    EXPECT_EQ(Whistle::Price(2), 6);
    EXPECT_EQ(seen, "BeforePolish AfterPolish BeforePrice (static) AfterPrice (static) ");
}

TEST_F(HotPatchTest, APatchGetsNullForUnregisteredTypes) {
    Value seen;
    manager().RegisterCSharpPatchs("Whistle", "beforeTake", [&](Object*, const Value& args) { seen = args; });
    EXPECT_EQ(whistle.Take(std::make_unique<int>(3), {.holes = 2}), 6);
    // Two arguments arrive as a collection. Types unknown to the class registry turn into nulls,
    // but the body still gets the real values: 3 * 2 = 6.
    const Collection* arguments = seen.GetCollection();
    ASSERT_TRUE(arguments != nullptr && arguments->Count() == 2);
    EXPECT_TRUE(arguments->At(0).IsNull() && arguments->At(1).IsNull());
}

TEST_F(HotPatchTest, APatchSkipsTheBodyAndSuppliesTheResult) {
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_PH_BREAK, "");
    manager().PushPlaceHolder("Whistle", "beforeBlow", 7);
    EXPECT_EQ(whistle.Blow(2), 8);
    EXPECT_EQ(whistle.blown, 0);
    whistle.Rest();  // its points have no stored value, so it runs
    EXPECT_EQ(whistle.rests, 1);

    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_PH_CONTINUE, "");
    // PH_CONTINUE lets the body run: 2 * 10, plus 1 from the override.
    EXPECT_EQ(whistle.Blow(2), 21);

    manager().RemovePatch("Whistle");
    EXPECT_FALSE(manager().HasBDID("Whistle"));
}

TEST_F(HotPatchTest, RegisteredActionsRunInOrderAndShareTheResult) {
    manager().RegisterCSharpPatchs("Whistle", "beforeBlow", [](Object*, const Value&) { BDHUManager::SetSaveRt(1); });
    manager().RegisterCSharpPatchs("Whistle", "beforeBlow", [&](Object*, const Value& times) {
        BDHUManager::SetSaveRt(static_cast<int>(BDHUManager::SaveRt().Integer() + times.Integer()));
        // Without the break flag the body would run after the actions. Here 1 + 4 = 5 is the saved
        // result, and the override makes it 6.
        manager().SetBreakFlag();
    });
    EXPECT_EQ(whistle.Blow(4), 6);
    EXPECT_EQ(whistle.blown, 0);
}

TEST_F(HotPatchTest, APatchKeepsItsResultWhileItCallsPatchedOperations) {
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_PH_BREAK, "");
    manager().PushPlaceHolder("Whistle", "BeforePrice", 50);
    for (const int step : {1, 2}) {
        manager().RegisterCSharpPatchs("Bell", "beforeRing", [step](Object*, const Value&) {
            // Price is patched too and supplies a result of its own in the middle of this action.
            // Its 50 must not replace what the two actions gather: 0 + 1, then 1 + 2 = 3.
            BDHUManager::SetSaveRt(static_cast<int>(BDHUManager::SaveRt().Integer() + step));
            EXPECT_EQ(Whistle::Price(1), 50);
            manager().SetBreakFlag();
        });
    }
    EXPECT_EQ(Bell().Ring(), 3);
}

TEST_F(HotPatchTest, AnOperationDoesntRunOnAnObjectThatItsPatchDestroyed) {
    // A plain Whistle, as LoudWhistle would add 1 to the result. Once the object is gone its
    // fields can't be touched, so Blow returns 0 rather than 40.
    auto lost = std::make_unique<Whistle>();
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_FUNC, "lose");
    manager().PushFunc("lose", [&](auto, auto, Object*, const Value&) { lost.reset(); });
    EXPECT_EQ(lost->Blow(4), 0);
}

TEST_F(HotPatchTest, ALuaSlotRunsInsteadOfTheOperationAndItsPoints) {
    manager().AddPatch("Whistle", BDHUManager::PATCH_TYPE_PH_BREAK, "");
    manager().PushPlaceHolder("Whistle", "beforeBlow", 7);
    // The slot goes before the stored 7: two arguments give 200, and the override adds 1. Emptying
    // the slot with null brings the stored value back.
    PatchPoint::FillSlot("Whistle", "Blow", MakeShared<LuaStandIn>());
    EXPECT_EQ(whistle.Blow(2), 201) << "the object and one argument";
    PatchPoint::FillSlot("Whistle", "Blow", nullptr);
    EXPECT_EQ(whistle.Blow(2), 8);
}

}  // namespace
}  // namespace rail
