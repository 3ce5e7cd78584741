// The kinds of conditions.

#include <algorithm>
#include <cmath>

#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/units/formula.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/screen/battle_ui.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/platform/screen.h"
#include "engine/render/camera.h"
#include "engine/time/clock.h"
#include "records/card_ca.h"
#include "records/condition_choose_card_ca.h"
#include "records/condition_get_card_ca.h"
#include "records/condition_guild_ca.h"
#include "records/condition_hpca.h"
#include "records/condition_mouse_down_ca.h"
#include "records/condition_switch_action_by_id_ca.h"
#include "records/condition_time_ca.h"
#include "records/condition_use_card_area_ca.h"
#include "records/condition_use_card_ca.h"
#include "records/condition_use_card_fvo.h"
#include "story/guidance/condition_base.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/peers.h"

namespace rail::story {

using battle::Peers;

// Kinds that test a state, and do so again when they are checked

// A character of the player's side is low on health. A second hit below the limit clears the flag again.
class ConditionHP : public ProductOf<ConditionHPCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuildanceCondition_HP, &ConditionHP::CheckUnit);
    }
    void CheckCondition() override {
        HOT_PATCH(ConditionHP, CheckCondition);
        for (battle::Unit* unit : Peers().units->GetUnitList(1)) {
            CheckUnit(unit);
            if (GetState()) return;
        }
    }

private:
    void CheckUnit(battle::Unit* unit) {
        if (unit == nullptr || unit->selfMask != 1) return;
        const auto& attributes = unit->property();
        const std::int64_t ratio_SN = SafeMath::Division(attributes.GetValueSN(battle::Attribute::CurrentHp),
                                                         attributes.GetValueSN(battle::Attribute::HpMax));
        SetReached(SafeMath::SafeNumberToDouble(ratio_SN) <= ca().hpPercent && !GetState());
    }
};

// A certain guidance has completed in this battle.
class ConditionGuild : public ProductOf<ConditionGuildCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuildanceCondition_Guildance, &ConditionGuild::CheckCondition);
    }
    void CheckCondition() override {
        HOT_PATCH(ConditionGuild, CheckCondition);
        SetReached(Guidances().IsExcuted(ca().guildanceID.id));
    }
};

// A number of fixed steps have passed. Steps count during a pause too, but without `cantPause` it reports only after
// it.
class ConditionTime : public ProductOf<ConditionTimeCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        _initFrame = OEF::Instance().currentFrame;
        Listen(ca().cantPause ? Events::GuildanceCondition_TimeCantPause : Events::GuildanceCondition_Time,
               &ConditionTime::CheckCondition);
    }
    void CheckCondition() override {
        HOT_PATCH(ConditionTime, CheckCondition);
        const std::int32_t elapsed = OEF::Instance().currentFrame - _initFrame;
        if (elapsed < ca().frame || !GetState()) SetReached(elapsed >= ca().frame);
    }

private:
    std::int32_t _initFrame = 0;
};

// A press anywhere, after a delay.
class ConditionMouseDown : public ProductOf<ConditionMouseDownCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        _time = engine::Clock::Get().Time();
        Listen(Events::GuildanceCondition_MouseDown, &ConditionMouseDown::CheckCondition);
    }
    // `TimeToFrame` gives 1 for no time at all, which would pass the check at the guidance's creation without a press.
    void CheckCondition() override {
        HOT_PATCH(ConditionMouseDown, CheckCondition);
        const auto elapsed = static_cast<float>(engine::Clock::Get().Time() - _time);
        SetReached(elapsed > 0 && battle::Formula::TimeToFrame(elapsed) >= ca().frame);
    }

private:
    double _time = 0;
};

// Kinds that keep the result of their last event

// The card played last is one of the list, or with `isNot` any other.
class ConditionUseCard : public ProductOf<ConditionUseCardCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuildanceCondition_UseCard, &ConditionUseCard::CheckCard);
    }
    void CheckCondition() override {}

private:
    void CheckCard(battle::CardProperty* played) {
        HOT_PATCH(ConditionUseCard, CheckCard, played);
        if (played == nullptr || played->card() == nullptr) return SetReached(false);
        const auto isPlayed = [&](const ConditionUseCardFVO& row) { return row.cardID.id == played->card()->ca().id; };
        SetReached(std::ranges::any_of(ca().cardList, isPlayed) != ca().isNot);
    }
};

// A card is dropped inside a rectangle of the screen. It marks the place on the ground, and sends cards that are
// dropped elsewhere back to the hand.
class ConditionUseCardArea : public ProductOf<ConditionUseCardAreaCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        if (battle::BattleUI* screen = FindBattleUI()) {
            screen->overlays.CreateGroundArea(static_cast<float>(ca().groundAreaPosition_x),
                                              static_cast<float>(ca().scale_x));
            _hasMarker = true;
        }
        Listen(Events::GuildanceCondition_CardArea, &ConditionUseCardArea::CheckPosition);
    }
    // Resets `useSuccess`: after a last drop that missed, no card could be played for the rest of the battle.
    void RecyclePrivate() override {
        if (!CBus::Instance().IsClearing && Peers().control != nullptr) {
            Peers().control->useSuccess = true;
            if (battle::BattleUI* screen = _hasMarker ? FindBattleUI() : nullptr)
                screen->overlays.DestroyGuildanceArea();
        }
        _hasMarker = false;
        ConditionBase::RecyclePrivate();
    }
    void CheckCondition() override {}

private:
    void CheckPosition(engine::Vector3 ground) {
        HOT_PATCH(ConditionUseCardArea, CheckPosition, ground);
        const Ref<battle::BattleUI> screen = FindBattleUI();
        if (isRecycled || !screen) return;
        const bool isInside = Contains(ground);
        if (isInside) {
            screen->overlays.DestroyGuildanceArea();
            _hasMarker = false;
        } else {
            screen->overlays.RestoreScreenDark();
        }
        Peers().control->useSuccess = isInside;
        SetReached(isInside);
        if (screen) screen->overlays.ShowGroundArea(false);
    }

    // The rectangle is measured from the screen's centre. Only its x scales with the screen's height.
    bool Contains(engine::Vector3 ground) const {
        constexpr double designedHalfHeight = 540;
        const engine::Camera* camera = engine::Camera::Main();
        if (camera == nullptr) return false;
        const engine::Vector3 point = camera->WorldToScreenPoint(ground);
        const engine::Resolution size = engine::Screen::Get().resolution;
        const int halfWidth = size.width / 2;
        const int halfHeight = size.height / 2;
        const double centreX = halfWidth + halfHeight / designedHalfHeight * ca().position_x;
        const double centreY = halfHeight + ca().position_y;
        return std::abs(point.x - centreX) <= ca().half_width && std::abs(point.y - centreY) <= ca().half_height;
    }

    bool _hasMarker = false;
};

// Kinds that hold only at the moment of their event

class ConditionGetCard : public ProductOf<ConditionGetCardCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuildanceCondition_GetCardInHand, &ConditionGetCard::CheckCard);
    }

private:
    void CheckCard(battle::CardProperty* drawn) {
        HOT_PATCH(ConditionGetCard, CheckCard, drawn);
        SetReached(drawn != nullptr && drawn->card() != nullptr && drawn->card()->ca().id == ca().cardID.id);
    }
};

class ConditionChooseCard : public ProductOf<ConditionChooseCardCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::OnChooseCard, &ConditionChooseCard::ChooseCard);
    }

private:
    void ChooseCard(std::int32_t id) {
        HOT_PATCH(ConditionChooseCard, ChooseCard, id);
        if (id == ca().cardID.id) SetReached(true);
    }
};

class ConditionSwitchActionById : public ProductOf<ConditionSwitchActionByIdCA, ConditionBase> {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuidanceCondition_SwitchActionById, &ConditionSwitchActionById::SwitchActionById);
    }

private:
    void SwitchActionById(std::int32_t actionId) {
        HOT_PATCH(ConditionSwitchActionById, SwitchActionById, actionId);
        if (actionId == ca().actionId.id) SetReached(true);
    }
};

class ConditionLeaderChargeOver : public ConditionBase {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::LeaderChargeOver, &ConditionLeaderChargeOver::ChargeOver);
    }

private:
    void ChargeOver(bool isChargeOver) {
        HOT_PATCH(ConditionLeaderChargeOver, ChargeOver, isChargeOver);
        SetReached(isChargeOver);
    }
};

// The discard button is pressed.
class ConditionPressDiscardBtn : public ConditionBase {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::GuildanceCondition_PressDiscardCardBtn, &ConditionPressDiscardBtn::PressBtn);
    }

private:
    void PressBtn() {
        HOT_PATCH(ConditionPressDiscardBtn, PressBtn);
        SetReached(true);
    }
};

// The hand has been discarded and drawn anew.
class ConditionDiscardBtnConfirm : public ConditionBase {
public:
    void InitParams() override {
        ConditionBase::InitParams();
        Listen(Events::PressDiscardCardBtn, &ConditionDiscardBtnConfirm::PressBtn);
    }

private:
    void PressBtn() {
        HOT_PATCH(ConditionDiscardBtnConfirm, PressBtn);
        SetReached(true);
    }
};

void DescribeConditions(ClassRegistry& classes) {
    AddProducts<ConditionHP, ConditionGuild, ConditionTime, ConditionMouseDown, ConditionUseCard, ConditionUseCardArea,
                ConditionGetCard, ConditionChooseCard, ConditionSwitchActionById, ConditionLeaderChargeOver,
                ConditionPressDiscardBtn, ConditionDiscardBtnConfirm>(classes);
}

}  // namespace rail::story
