/*
 * Brings a test into a running battle, freezes it there and offers short ways to build lessons and
 * look at their effect. Conditions, orders and guidances are rows that Row writes on the spot, and
 * the ids it returns tie them together. A guidance goes through the manager, while StartOrder
 * starts a single order without one. The battle stays paused until a test or an order lifts the
 * pause, but app.Frames still drives the lessons.
 */
#pragma once

#include <gmock/gmock.h>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/events.h"
#include "battle/units/unit_manager.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "records/card_ca.h"
#include "story/guidance/guildance.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/order_base.h"
#include "story/guidance/peers.h"
#include "story/produce_from.h"
#include "tests/battle/view/touched_battle.h"

namespace rail::story {

using battle::Peers;

// The sample battle on its screen, paused at the start of its first fight. Tests write their own guidances.
class GuidedBattle : public testing::Test, public battle::TouchedBattle, public battle::BattleTables {
protected:
    using Ids = std::vector<std::int32_t>;

    // Rows of the sample game.
    static constexpr std::int32_t stoker = 10000002;
    static constexpr std::int32_t shovelSkill = 12300004, coalSkill = 12300012, briquetteSkill = 12300013;
    static constexpr std::int32_t shovelCard = 10600004, coalCard = 10600012, briquetteCard = 10600013;
    static constexpr std::int32_t shovelAction = 10100012;

    GuidedBattle() {
        Enter();
        // Cards are in the hand and lie still before the pause begins, so hand indices and card
        // positions are settled when a test starts.
        RunUntil([] { return IsFighting() && cards().GetHandCardNum() > 0 && IsHandAtRest(); });
        SetPaused(true);
        app.Frames(60);
    }

    // Guidances() is the key of this pause, which is why OrderCancelPause can end the one that the
    // constructor has set.
    static void SetPaused(bool isPaused) { OEF::Instance().pauses.Set(Guidances(), isPaused); }  // as lessons do
    static battle::CardSystem& cards() { return team().cardSystem(); }
    static std::int32_t CardIdAt(std::int32_t handIndex) {
        return Ref(cards().GetCardPropertyByHandIndex(handIndex))->card()->ca().id;
    }
    static battle::Unit& Ally(std::int32_t id) { return *Ref(Peers().units->GetSpecifiedUnit(id)); }
    static bool IsShown(std::string_view path) { return Node(path).Owner().IsActiveInHierarchy(); }

    std::int32_t Guidance(const Ids& conditions, const Ids& orders = {}) {
        return Row("Guildance", "conditionList={0} orderList={1}", List(conditions), List(orders));
    }
    // Creates a guidance without orders, which completes as soon as its conditions hold.
    std::int32_t WaitFor(const Ids& conditions) {
        const std::int32_t id = Guidance(conditions);
        Guidances().CreateGuildance(id);
        return id;
    }
    static bool IsDone(std::int32_t guidanceId) { return Guidances().IsExcuted(guidanceId); }

    static OrderBase& StartOrder(std::int32_t id) {
        auto& order = ProduceFrom<OrderBase>("GuildanceOrderFactory", id);
        order.Start();
        return order;
    }
    template <class... A>
    OrderBase& StartOrder(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return StartOrder(Row(kind, columns, arguments...));
    }
    // For an order that must end at once, without an error.
    template <class... A>
    void Do(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        EXPECT_TRUE(StartOrder(kind, columns, arguments...).isEnd) << kind;
        EXPECT_EQ(faults, "") << kind;
    }
    // The screen's centre is (960, 540), so this lands near the left edge at half height.
    void Tap() { finger.Click({5, 540}); }

    engine::PointerScript finger;
};

}  // namespace rail::story
