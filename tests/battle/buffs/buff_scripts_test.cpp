// What scripts do with buffs.

#include <gmock/gmock.h>

#include "records/unit_ca.h"
#include "tests/battle/buffs/buff_duel.h"

namespace rail::battle {
namespace {

// Runs Lua against the fixture's own factory and containers. In the first two tests the C++ side
// makes the records and passes their ids into the script text, the script makes the calls and
// checks them with assert, and the test then reads `errors` or the hit points. The last test does
// the same kind of misuse from a C++ listener.
class BuffScripts : public BuffDuel {
protected:
    // Runs it with the `hero` and `Make(id)`, which makes a buff for him.
    void Run(std::string_view script) {
        RunLua(Format(R"(
            local bus = Game.CBus.Instance
            local hero = bus:GetManager('UnitManager'):GetSpecifiedUnit({0})
            local function Make(id)
                return bus:GetFactory('BuffFactory'):Produce(id, hero, nil, nil, hero, Game.PointSN(0, 0, 0), false, 0, -1)
            end
            {1})",
                      hero->ca().id, script));
    }
};

// Two levels of 2 Def give 4, or 40000 in _SN form. After OnTimeUp has taken that back, AddLevel
// and SetLevel must not restore any of it, and the ended buff stays listed until UpdateBuff.
TEST_F(BuffScripts, ReadAndChangeLastingBuffs) {
    const int type = Row("BuffTypeOverlay");
    Run(Format("local id = {0}",
               Lasting("BuffSustain",
                       "levelMax=3 isSameAttribute=true attributeChangeList=[attributeType=Def value_SN=2] "
                       "buffTypeFO={0}",
                       type)) +
        R"(
            local buff, buffs = Make(id), hero.buffSystem
            assert(hero.buffSystem:AddBuff(buff) == 0)
            buff:AddLevel(1)
            assert(buff.Level == 2 and hero.property:GetValueSN('Def') == 40000)
            assert(buff:AdjustFrame(7) == 7 and buff.buffType:Overlay(buff, Make(id)))
            assert(#buffs:GetAllSpecifiedBuff(id) == 1 and buffs:GetSpecifiedBuff(id) == buff)
            buff:OnTimeUp()
            assert(buff.IsEnd and hero.property:GetValueSN('Def') == 0)
            buff:AddLevel(1)
            buff:SetLevel(2, true, false)
            assert(hero.property:GetValueSN('Def') == 0)
            buffs:UpdateBuff()
            assert(#buffs:GetAllSpecifiedBuff(id) == 0))");
    EXPECT_EQ(errors, "");
}

// pcall keeps the error of the second AddBuff inside the script. The 999 hit points show that the
// 1 point of damage came from the first call alone.
TEST_F(BuffScripts, CannotAddABuffTwice) {
    Run(Format("local ids = {{{0}, {1}}}", Lasting("BuffSustain", "overlayType=NotChange"), Points(1)) + R"(
            for _, id in ipairs(ids) do
                local buff = bus:GetFactory('BuffFactory'):Produce(id)  -- without a caster
                hero.buffSystem:AddBuff(buff)
                local isOk, message = pcall(hero.buffSystem.AddBuff, hero.buffSystem, buff)
                assert(not isOk and tostring(message):find('has been added before'), tostring(message))
            end)");
    EXPECT_EQ(Hp(*hero), 999);
}

// A script that a buff calls, such as a damage formula, may do so.
TEST_F(BuffScripts, CannotUpdateAContainerFromWithinItsUpdate) {
    struct Updater : Object {
        void OnLevelChange(BuffSustain* buff, std::int32_t) { buff->target()->UpdateBuff(); }
    } updater;
    const int id = Lasting("BuffSustain"), brief = Row("BuffSustain", "durationFrame=0");
    for (const int buff : {brief, id, brief}) Give(buff);
    // Listening starts after the buffs are given, so only the level change at a short buff's end
    // asks for the nested update. With 98 frames left after two steps, that request took no extra
    // frame.
    Peers().events->AddListener(Events::BuffLevelChange, updater, &Updater::OnLevelChange);
    Step(2);
    EXPECT_EQ(Held(id)->CurrentFrame, 98);
    EXPECT_EQ(Held(brief), nullptr);
}

}  // namespace
}  // namespace rail::battle
