// Orders that steer the battle and the tutorial itself.

#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/order_create_guildance_ca.h"
#include "records/order_list_ca.h"
#include "records/order_list_fvo.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/order_base.h"
#include "story/guidance/peers.h"
#include "story/produce_from.h"

namespace rail::story {

using battle::Peers;

class OrderPauseGame : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderPauseGame, OnStart);
        Guidances().PauseGame(!Peers().levels->IsGameOver());  // a pause doesn't outlast the battle
        Peers().events->Broadcast(Events::BattleStatus_Pause);
    }
};

class OrderCancelPause : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderCancelPause, OnStart);
        Guidances().PauseGame(false);
    }
};

// Starts several orders in one step, and waits for none of them.
class OrderList : public ProductOf<OrderListCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderList, OnStart);
        RequireNoCycle();
        for (const OrderListFVO& row : ca().orderList)
            ProduceFrom<OrderBase>("GuildanceOrderFactory", row.orderID.id).Start();
    }
};

// The battle is lost, unless the level always counts as won.
class OrderGameOver : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderGameOver, OnStart);
        Peers().levels->GameOver(false, true);
    }
};

class OrderCreateGuildance : public ProductOf<OrderCreateGuildanceCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderCreateGuildance, OnStart);
        RequireNoCycle();
        Guidances().CreateGuildance(ca().guildanceID.id);
    }
};

void DescribeFlowOrders(ClassRegistry& classes) {
    AddProducts<OrderPauseGame, OrderCancelPause, OrderList, OrderGameOver, OrderCreateGuildance,
                OrderRemoveGuildanceExceptSelf>(classes);
}

}  // namespace rail::story
