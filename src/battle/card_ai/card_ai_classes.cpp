/*
 * Describes the card AI's classes to a registry under string names, so that they can be reached by
 * name. The core comes with its state, its update and the methods that add and clear extra rules;
 * the actions and conditions come as base classes with the calls their kinds share. The kinds of
 * condition and of logic node are added by two further functions, called last.
 */
#include "battle/card_ai/card_ai_classes.h"

#include "base/registry/class_builder.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_condition.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/card_ai/card_ai_logic_cpu.h"
#include "battle/card_ai/card_ai_sensor.h"
#include "battle/cards/card.h"
#include "battle/teams/team_data.h"
#include "data/framework/product_rows.h"
#include "script/describe.h"

namespace rail::battle {

void DescribeCardAI(ClassRegistry& classes) {
    using ReplaceActionUnit = CardAICore::ReplaceActionUnit;
    classes.Add<ReplaceActionUnit>("CardAICore.ReplaceActionUnit")
        .Field("weight", &ReplaceActionUnit::weight)
        .Field("conditionId", &ReplaceActionUnit::conditionId)
        .Field("actionId", &ReplaceActionUnit::actionId)
        .Field("param", &ReplaceActionUnit::param);
    // The strings are separate from the C++ names and the compiler doesn't compare them, so a
    // renamed member keeps its old string unless that is changed too. teamData can be read but not
    // replaced. replaceCardAction goes through its getter; its entries are added and cleared by
    // methods that also raise the revision number.
    classes.Add<CardAICore, Product>("CardAICore")
        .ReadOnlyField("teamData", &CardAICore::teamData)
        .Field("currentCard", &CardAICore::currentCard)
        .Field("currentAction", &CardAICore::currentAction)
        .Field("currentActionValue", &CardAICore::currentActionValue)
        .Field("extraCardWeightDic", &CardAICore::extraCardWeightDic)
        .Property("replaceCardAction", &CardAICore::replaceCardAction)
        .Method("Update", &CardAICore::Update)
        .Method("OnInactive", &CardAICore::OnInactive)
        .Method("HandleCommonAdjustWeight", &CardAICore::HandleCommonAdjustWeight)
        .Method("AddCommonActionEx", &CardAICore::AddCommonActionEx)
        .Method("AddCommonCardAvailableConditionEx", &CardAICore::AddCommonCardAvailableConditionEx)
        .Method("AddCommonCardAdjustWeightEx", &CardAICore::AddCommonCardAdjustWeightEx)
        .Method("AddCardWeightEx", &CardAICore::AddCardWeightEx)
        .Method("AddCardCondEx", &CardAICore::AddCardCondEx)
        .Method("AddCardReplaceAction", &CardAICore::AddCardReplaceAction)
        .Method("ClearCommonActionEx", &CardAICore::ClearCommonActionEx)
        .Method("ClearCommonCardAvailableConditionEx", &CardAICore::ClearCommonCardAvailableConditionEx)
        .Method("ClearCommonCardAdjustWeightEx", &CardAICore::ClearCommonCardAdjustWeightEx)
        .Method("ClearCardWeightEx", &CardAICore::ClearCardWeightEx)
        .Method("ClearCardCondEx", &CardAICore::ClearCardCondEx)
        .Method("ClearCardReplaceAction", &CardAICore::ClearCardReplaceAction)
        .Method("SetBlackboard", &CardAICore::SetBlackboard)
        .Method("IsBlackboardContainsKey", &CardAICore::IsBlackboardContainsKey)
        .Method("GetBlackboardValueByKey", &CardAICore::GetBlackboardValueByKey);

    // Excute is virtual, so this one entry reaches each kind's own version.
    classes.Add<CardAIActionBase, Product>("CardAIActionBase")
        .Field("weight", &CardAIActionBase::weight)
        .Field("value", &CardAIActionBase::value)
        .ReadOnlyField("card", &CardAIActionBase::card)
        .Method("Excute", &CardAIActionBase::Excute);
    AddProducts<CardAIActionDiscardBtn, CardAIActionUseCard, CardAISensor>(classes);

    // Only the outer Excute is described, so a call through it gets the record's inversion as
    // well.
    classes.Add<CardAICondition, Product>("CardAICondition")
        .Method("Excute", &CardAICondition::Excute)
        .Method("SetValue", &CardAICondition::SetValue);
    classes.Include(DescribeScript);
    classes.Add<CardAILogicCPU, logic::LogicCpu>("CardAILogicCPU");
    // The condition kinds are defined in a source file, not a header, so a function in that file
    // has to list them.
    DescribeCardAIConditions(classes);
    DescribeCardAILogicNodes(classes);
}

}  // namespace rail::battle
