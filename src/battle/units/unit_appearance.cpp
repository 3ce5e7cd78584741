// What a unit looks and sounds like: its view and skin, the forms that polymorph buffs give it, and its voice.

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "base/value/collection.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/actions/unit_state.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_roles.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/effect_base.h"
#include "battle/view/unit_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "records/ai_controller_ca.h"
#include "records/buff_polymorph_ca.h"
#include "records/buff_polymorph_fvo.h"
#include "records/unit_ca.h"
#include "records/unit_view_ca.h"
#include "records/unti_view_exchange_bullet_fvo.h"
#include "records/unti_view_exchange_effect_fvo.h"
#include "records/unti_view_exchange_sound_fvo.h"

namespace rail::battle {

namespace {

// Keeps the unit's view, its polymorph form and its sounds in step with its skin and buffs.
// `ChangeView` replaces the view, and `SetSkin`, `Polymorph` and `DispelPolymorph` go through it.
// A polymorph also sets a second record and a second controller in `_form`, which stay until
// `DropPolymorphForm`; the unit's own controller remains beside them. After a change of form the
// unit is forced into a base action and its buff effects are renewed, in that order and after the
// view. The exchange lookups read the record of the current view, so they follow each change of
// it.
template <class Item>
std::int32_t ExchangedId(const UnitViewCA* skin, RecordList<Item> UnitViewCA::*list, FactoryOrder Item::*from,
                         FactoryOrder Item::*to, std::int32_t id) {
    if (skin == nullptr || id < 1) return id;
    // The first match counts and its result isn't looked up again: with 7 to 9 and 9 to 11 in the
    // list, 7 gives 9.
    for (const Item& item : skin->*list) {
        if ((item.*from).id == id) return (item.*to).id;
    }
    return id;
}

// The voice columns are added by scripts, so they have no fields: a list is a collection of maps.
std::vector<const Collection*> ItemsOfColumn(const CABase& record, std::string_view column) {
    // A column that holds no list gives an empty result, and entries that aren't maps are left
    // out, so callers need only test for emptiness.
    std::vector<const Collection*> items;
    const Value value = record.GetValue(column);
    const auto* list = dynamic_cast<const Collection*>(value.GetObject());
    for (std::size_t i = 0; list != nullptr && i < list->Count(); ++i) {
        if (const auto* item = dynamic_cast<const Collection*>(list->At(i).GetObject())) items.push_back(item);
    }
    return items;
}

FactoryOrder ReferenceIn(const Collection& item, std::string_view key) {
    const Value value = item.Find(Value(key));
    return value.IsUndefined() ? FactoryOrder() : Convert<FactoryOrder>::Unbox(value);
}

}  // namespace

UnitViewBase* Unit::ChangeView(std::int32_t viewId) {
    HOT_PATCH(Unit, ChangeView, viewId);
    // An id below 1 leaves the present view in place. A caller that wants it gone has to call
    // `DropView` itself.
    if (viewId < 1 || isRecycled) return nullptr;
    // Looked up before the old view is dropped, so that a failing lookup leaves the unit as it
    // was.
    const auto& record = GetReferenced<UnitViewCA>(*Peers().unitViewFactory, viewId, ca(), "viewId");
    DropView();
    _form.viewCA = &record;
    view = Peers().unitViewFactory->Produce<UnitViewBase>(viewId);
    if (view == nullptr) return nullptr;
    view->SetOwner(*this);
    // The hit point is that of the unit's own record, also when the view belongs to a polymorph
    // creature.
    view->SetHitPoint(ca().hitPointX_SN, ca().hitPointY_SN, 0);
    // The old view has started the current animation already, and the new one has to as well.
    if (currentAction != nullptr && currentAction->currentState != nullptr)
        currentAction->currentState->bPlayAni = true;
    return view.Get();
}

void Unit::DropView() {
    _form.viewCA = nullptr;
    if (view == nullptr) return;
    // The effects hang on the view and have to go before it is recycled.
    ReleaseViewEffects();
    view->hideBossStatus(false);
    // `view` is cleared first, so the unit no longer points at the view while that is being
    // recycled.
    std::exchange(view, nullptr)->Recycle();
}

void Unit::SetSkin(std::int32_t id) {
    HOT_PATCH(Unit, SetSkin, id);
    // Set first, because `GetViewId` reads it. An id of 0 or less brings back the view of the
    // unit's record.
    skinId = id;
    ChangeView(GetViewId());
}

void Unit::Polymorph(PolymorphRole& buff) {
    HOT_PATCH(Unit, Polymorph, buff);
    if (isRecycled) return;
    const RecordList<BuffPolymorphFVO>& forms = buff.ca().list;
    if (forms.empty()) {
        Peers().buffFactory->ReportMistake(Format("{0}: list has no form to take", buff.ca().DebugName()));
        return;
    }
    // Each call draws anew. A buff that comes back into force through `DispelPolymorph` may
    // therefore take another form from its list than before.
    const BuffPolymorphFVO& form = forms[SafeMath::RandomIndex(forms.size())];
    const auto* creature = FindCA<UnitCA>(*Peers().unitFactory, form.targetCreatureId.id);
    // Counts a missing creature as having its own controller, so that the next line doesn't read
    // through a null pointer. Otherwise a `targetControllerId` of 5 gives 5, and one of 0 gives
    // the creature's controller.
    const bool hasOwnController = creature == nullptr || form.targetControllerId.id > 0;
    const std::int32_t controllerId = (hasOwnController ? form.targetControllerId : creature->controllerId).id;
    // Both records are tested before anything changes, so a mistake in the list leaves the present
    // form as it is.
    if (creature == nullptr || FindCA<AIControllerCA>(*Peers().controllerFactory, controllerId) == nullptr) {
        return buff.ReportMistake("list names a creature or controller that doesn't exist");
    }
    if (UnitViewBase* made = ChangeView(creature->viewId.id)) made->isPolymorph = true;

    // An earlier polymorph may still be in force, and its controller has to be recycled before the
    // pointer to it is overwritten.
    DropPolymorphForm();
    AIController& thinker = ProduceController(controllerId);
    thinker.SetNormalAttackDis(controller->normalAttackDistance_SN);
    thinker.SetOwner(this);
    thinker.isMainController = true;
    _form.polymorphCA = creature;
    _form.polymorphController = &thinker;
    // Comes after `polymorphCA` is set, since the stand action is taken from that record.
    ForceAction(BaseAction::Stand);
    RenewBuffEffects();
}

void Unit::DispelPolymorph(PolymorphRole& buff) {
    HOT_PATCH(Unit, DispelPolymorph, buff);
    if (isRecycled) return;
    bool isInForce = false;  // only the newest polymorph is
    PolymorphRole* other = nullptr;
    // Ended buffs are included, because the one being dispelled may have ended already. With C, B
    // and A from newest to oldest, dispelling B while C lives stops at C and leaves the look
    // alone. Dispelling C finds it first and then B, which takes over.
    for (PolymorphRole& listed : _buffSystem->GetSpecialLink<SpecialEffect::Polymorph>().WithEnded().NewestFirst()) {
        if (&listed == &buff) {
            isInForce = true;
        } else if (!listed.IsEnd()) {
            other = &listed;
            break;
        }
    }
    if (isInForce) {
        buff.PlayDispelPolymorphEffect(*this);
        if (other != nullptr) {
            Polymorph(*other);
        } else {
            // Needed besides `ChangeView`, which would keep the creature's view if the unit has no
            // view id of its own.
            DropView();
            ChangeView(GetViewId());
            DropPolymorphForm();
        }
    }
    // Runs also when a newer polymorph stays in force. A dead unit goes back to its death action,
    // even if `Polymorph` has just made it stand.
    ForceAction(isAlive ? BaseAction::Stand : BaseAction::Dead);
    RenewBuffEffects();
}

void Unit::DropPolymorphForm() {
    _form.polymorphCA = nullptr;
    if (AIController* thinker = std::exchange(_form.polymorphController, nullptr)) thinker->Recycle();
}

// Lasting effects hang on the view, so they are made anew for a new one.
void Unit::RenewBuffEffects() {
    for (const BuffLink<> link : _buffSystem->BothLinks()) {
        for (BuffSustain& buff : link.WithEnded()) buff.OnLevelChangeEffect();
    }
}

const UnitCA& Unit::FormCA() const { return _form.polymorphCA != nullptr ? *_form.polymorphCA : ca(); }

void Unit::ChangeViewStatus(ViewStatus status) {
    HOT_PATCH(Unit, ChangeViewStatus, status);
    if (status == ViewStatus::GetHit) {
        // A hit during the flash neither restarts nor prolongs it, and it doesn't replace another
        // status.
        if (viewStatus != ViewStatus::Normal) return;
        _life.hitFlashSteps = GameSetting::Instance().hitEffectFrame;
    }
    viewStatus = status;
}

void Unit::UpdateViewStatus() {
    // The count falls before the test: from 3 it goes to 2, 1 and 0 with the flash still on, and
    // the fourth update ends it.
    if (viewStatus == ViewStatus::GetHit && --_life.hitFlashSteps < 0) viewStatus = ViewStatus::Normal;
}

void Unit::AddBindEffect(std::int32_t effectId) {
    HOT_PATCH(Unit, AddBindEffect, effectId);
    EffectBase* effect = isRecycled ? nullptr : CreateEffect(effectId);
    if (effect == nullptr) return;
    // Only effects that count the state's height are raised by the animation's offset.
    // `PeekActionOffset` reads it without changing what the axis queries answer.
    const PointSN position{x_SN, effect->isCountStateY() ? y_SN + PeekActionOffset().y_SN : y_SN, z_SN};
    const engine::Vector3 place = position.ExchangeToVector3();
    effect->SetOwner(this);
    effect->SetDirection(direction());
    effect->SetLocalPosition(place.x, place.y, place.z);
    effect->Excute();
    // An effect can end within `Excute`; binding it then would keep a recycled object.
    if (!effect->isRecycled) AddBindEffect(*effect);
}

void Unit::AddRoleShakeEffect(RoleShake& effect) {
    HOT_PATCH(Unit, AddRoleShakeEffect, effect);
    if (!effect.isRecycled && TakeShake(effect)) effect.SetOwner(this);
}

std::int32_t Unit::GetBattleSound(std::string_view sound_type) {
    HOT_PATCH(Unit, GetBattleSound, sound_type);
    const std::vector<const Collection*> files = ItemsOfColumn(ca(), "fileList");
    if (files.empty()) return -1;
    // Without an entry for the present skin the first one in the list serves.
    const auto ofSkin = std::ranges::find_if(
        files, [this](const Collection* file) { return ReferenceIn(*file, "skinId").id == skinId; });
    const CABase* voices = ReferenceIn(**(ofSkin != files.end() ? ofSkin : files.begin()), "file").GetCA();
    if (voices == nullptr) return -1;

    std::vector<const Collection*> lines = ItemsOfColumn(*voices, "BattleAudio");
    // Any other sound type is treated as "Advance".
    const std::string_view wanted = sound_type == "Attack" ? "Attack" : "Advance";
    std::erase_if(lines,
                  [&](const Collection* line) { return line->Find(Value("AudioType")).Text().View() != wanted; });
    // The draw is made only when a line fits, even if there is just one. A change to this
    // condition would shift the later draws of the battle.
    return lines.empty() ? -1 : ReferenceIn(*lines[SafeMath::RandomIndex(lines.size())], "id2").id;
}

std::int32_t Unit::GetViewId() const { return skinId > 0 ? skinId : ca().viewId.id; }

// This and the two lookups below use the view that the unit has now, so a polymorph brings the
// exchanges of its creature's view. Without a view record the id comes back unchanged.
std::int32_t Unit::GetViewExchangeEffect(std::int32_t effectId) const {
    using Item = UntiViewExchangeEffectFVO;
    return ExchangedId(viewCA(), &UnitViewCA::exchangeEffectList, &Item::effectId, &Item::changeEffectId, effectId);
}

std::int32_t Unit::GetViewExchangeBullet(std::int32_t bulletId) const {
    using Item = UntiViewExchangeBulletFVO;
    return ExchangedId(viewCA(), &UnitViewCA::exchangeBulletList, &Item::bulletId, &Item::changeBulletId, bulletId);
}

std::int32_t Unit::GetViewExchangeSound(std::int32_t soundId) const {
    using Item = UntiViewExchangeSoundFVO;
    return ExchangedId(viewCA(), &UnitViewCA::exchangeSoundList, &Item::SoundId, &Item::changeSoundId, soundId);
}

String Unit::GetEnergyBarColorStr() const {
    // Null when no controller is at hand; the fixed colour then serves, as it does for a
    // controller that uses no energy or names no colour.
    const AIController* thinker = ThinkingController();
    const bool hasOwn =
        thinker != nullptr && thinker->ca().isUseEnergy && !thinker->ca().energyBarColor.IsNullOrEmpty();
    return hasOwn ? thinker->ca().energyBarColor : "#FFB200";
}

bool Unit::IsVisible() const { return controller == nullptr || controller->isVisible; }

}  // namespace rail::battle
