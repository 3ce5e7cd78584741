/*
 * Registers the manager, the guidance and the bases of conditions and orders under string names,
 * together with the members that can be reached by name. DescribeGuidance adds these shared
 * classes first and then calls one function for each group of condition and order kinds.
 */
#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "data/framework/record_list.h"
#include "records/level_guildance_fvo.h"
#include "story/describe.h"
#include "story/guidance/condition_base.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/guildance.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/order_base.h"

namespace rail::story {

void DescribeGuidance(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Add<GuildanceManager, ManagerBase>("GuildanceManager")
        .Field("isGuild", &GuildanceManager::isGuild)
        .Property("lastGuildanceList", &GuildanceManager::lastGuildanceList)
        .Property("excutedGuildanceID", &GuildanceManager::excutedGuildanceID)
        .Method(
            "CreateStageStartGuildance",
            +[](GuildanceManager& manager, const RecordList<LevelGuildanceFVO>& list,
                std::function<void()> onComplete) {
                // The manager gets a view of the record list's elements, not a copy of them, while
                // the callback is moved on to it.
                manager.CreateStageStartGuildance({list.begin(), list.end()}, std::move(onComplete));
            })
        .Method("CreateGuildance", &GuildanceManager::CreateGuildance)
        .Method("RemoveGuildance", &GuildanceManager::RemoveGuildance)
        .Method("RemoveAllGuildanceExceptSefe", &GuildanceManager::RemoveAllGuildanceExceptSefe)
        .Method("ClearGuildance", &GuildanceManager::ClearGuildance)
        .Method("AddExcutedGuildance", &GuildanceManager::AddExcutedGuildance)
        .Method("Complete", &GuildanceManager::Complete)
        .Method("Update", &GuildanceManager::Update)
        .Method("UpdateCantPause", &GuildanceManager::UpdateCantPause);
    // A null condition equals none of the guidance's own, so UpgradeState then checks them in turn
    // until one fails.
    classes.Add<Guildance, Product>("Guildance")
        .Property("bGoing", &Guildance::bGoing)
        .Property("curOrderIndex", &Guildance::curOrderIndex)
        .Property("curOrder", &Guildance::curOrder)
        .Method("UpgradeState", &Guildance::UpgradeState, {nullptr})
        .Method("CreateOrder", &Guildance::CreateOrder)
        .Method("Update", &Guildance::Update);
    classes.Add<ConditionBase, Product>("ConditionBase")
        .Method("GetState", &ConditionBase::GetState)
        .Method("CheckCondition", &ConditionBase::CheckCondition)
        .Method("CheckAllConditions", &ConditionBase::CheckAllConditions)
        .Method("SetGuildance", &ConditionBase::SetGuildance);
    // The name OnStart leads to OrderBase::Start, which CreateOrder and OrderList also call, and
    // not straight to the OnStart that the kinds override.
    classes.Add<OrderBase, Product>("OrderBase").Field("IsEnd", &OrderBase::isEnd).Method("OnStart", &OrderBase::Start);

    // The condition and flow order kinds derive from ConditionBase and OrderBase, which have been
    // added by now.
    DescribeConditions(classes);
    DescribeCardOrders(classes);
    DescribeUnitOrders(classes);
    DescribeScreenOrders(classes);
    DescribeFlowOrders(classes);
    DescribeMediaOrders(classes);
}

}  // namespace rail::story
