/*
 * Shows the player's team buff levels as five coloured lights with numbers, and a legend in the
 * same colours. PlayerBuff's Init ties each colour's node to a buff ID and an effect from the
 * battle config; HandleBuffStatus then asks the current player's team for each level and passes it
 * to SetLevel, which redraws on a change. Both Init methods take their node names from
 * teamBuffColors, and both widgets switch the lights through LightColor.
 */
#include "battle/view/info/player_buff.h"

#include "base/text/number_text.h"
#include "battle/buffs/buff_system.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/ui/text/label.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

namespace {

struct TeamBuffColor {
    std::string_view name;  // of its node
    FactoryOrder BattleConfigCA::*buff;
    FactoryOrder BattleConfigCA::*effect;
};
constexpr TeamBuffColor teamBuffColors[] = {
    {"Red", &BattleConfigCA::playerBuffRedID, &BattleConfigCA::playerBuffEffectRedID},
    {"Blue", &BattleConfigCA::playerBuffBlueID, &BattleConfigCA::playerBuffEffectBlueID},
    {"Yellow", &BattleConfigCA::playerBuffYellowID, &BattleConfigCA::playerBuffEffectYellowID},
    {"Green", &BattleConfigCA::playerBuffGreenID, &BattleConfigCA::playerBuffEffectGreenID},
    {"Purple", &BattleConfigCA::playerBuffPurpleID, &BattleConfigCA::playerBuffEffectPurpleID},
};

void LightColor(engine::Transform& node, bool isOn) {
    RequireNode(node, "On").Owner().SetActive(isOn);
    RequireNode(node, "Off").Owner().SetActive(!isOn);
}

}  // namespace

void PlayerBuff::PlayerBuffUnit::SetLevel(std::int32_t level) {
    // The exchange stores the new level and tests the old one in one step: 2 after 2 returns, 3
    // after 2 redraws. Without a node nothing is stored or drawn.
    if (!node || std::exchange(shownLevel, level) == level) return;
    LightColor(*node, level > 0);
    engine::TextGraphic& number = RequireText(*node, "Num");
    number.SetText(rail::ToText(level));
    number.Owner().SetActive(level > 0);
}

void PlayerBuff::Init() {
    HOT_PATCH(PlayerBuff, Init);
    if (Peers().config == nullptr) throw InvalidOperationException("PlayerBuff.Init: no battle is running");
    for (std::size_t i = 0; i < _colors.size(); ++i) {
        const TeamBuffColor& color = teamBuffColors[i];
        // The old effect is released before a new one is made, so a repeated Init doesn't hold two
        // for one colour.
        _colors[i].effect.Reset();
        engine::Transform& node = RequireNode(GetTransform(), color.name);
        EffectBase* effect = CreateEffect((Peers().config->*color.effect).id);
        if (effect != nullptr) effect->SetParent(&RequireNode(node, "Effect"));
        // The fresh unit has a shownLevel of -1, so the next status check draws even level 0.
        _colors[i] = {.buffId = (Peers().config->*color.buff).id, .node = &node, .effect = HeldEffect(effect)};
    }
}

void PlayerBuff::HandleBuffStatus() {
    HOT_PATCH(PlayerBuff, HandleBuffStatus);
    // With no battle control or no current team, level 0 turns all the lights off.
    TeamData* team = Peers().control == nullptr ? nullptr : Peers().control->currentPlayerTeamData;
    for (PlayerBuffUnit& color : _colors)
        color.SetLevel(team == nullptr ? 0 : team->buffSystem().GetBuffLevel(color.buffId));
}

void PlayerBuff::OnDestroy() {
    for (PlayerBuffUnit& color : _colors) color.effect.Reset();
}

void PlayerBuff::OnPointerDown(engine::PointerEvent&) {
    // The local copy stays alive even if the callback replaces the stored one while it runs.
    if (const auto callback = _mouseDownCallBack) callback();
}

void PlayerBuff::OnPointerUp(engine::PointerEvent&) {
    if (const auto callback = _mouseUpCallBack) callback();
}

void PlayerBuffDes::Init() {
    for (const TeamBuffColor& color : teamBuffColors) SetColorActive(color.name, true);
}

void PlayerBuffDes::SetColorActive(std::string_view color, bool isActive) {
    LightColor(RequireNode(GetTransform(), color), isActive);
}

}  // namespace rail::battle
