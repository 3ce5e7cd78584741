/*
 * Turns battle events into running numbers on sliding banners: the damage of one action, and how
 * often a configured buff came from a Team1 unit. The constructors register the listeners, and
 * `Destroy` has to remove them before the nodes go. For buffs, an event finds or makes a banner
 * and adds one to it, while `Update` moves banners that have finished from `_shown` to a pool for
 * reuse.
 */
#include "battle/view/info/counters.h"

#include <algorithm>

#include "battle/buffs/buff_base.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/battle_config_buff_count_fvo.h"
#include "records/battle_config_ca.h"
#include "records/tag_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

// A free function, because the base class needs these parts before the body of a derived
// constructor runs.
SlidingCounter::Parts PartsOfCounter(engine::GameObject& object, std::string_view fader, std::string_view shaken,
                                     std::string_view number) {
    auto& root = RequirePart<engine::RectTransform>(object.GetTransform());
    return {root, RequirePart<engine::CanvasGroup>(root, fader), RequireNode(root, shaken), RequireText(root, number)};
}

}  // namespace

DamageCount::DamageCount(engine::GameObject& panel)
    : SlidingCounter(PartsOfCounter(panel, "", "Group", "Group/NumBox/Nums"),
                     {.scale = 2.4f, .seconds = 0.1f, .fadesUp = true}, Peers().config->damageCountDurarion) {
    AdoptUIComponents(panel);
    // Puts the panel in its idle state, hidden and without an action, before the first event can
    // arrive.
    FadeOutComplete();
    _listeners.Add(Events::Record_CutIn_Damage.id, EventListener(*this, &DamageCount::Listener));
}

void DamageCount::Destroy() {
    HOT_PATCH(DamageCount, Destroy);
    // From here on no event can reach the panel that is about to go.
    _listeners.RemoveAll();
    if (_banner) DestroyWidget(&_banner->Owner());
}

// Ignores an earlier card's damage over time, which would interrupt the count of the latest.
void DamageCount::Listener(std::int32_t damage, std::int32_t cardId, String uniqueId, bool isDot) {
    HOT_PATCH(DamageCount, Listener, damage, cardId, uniqueId, isDot);
    constexpr std::int32_t damageMax = 999'999'999;
    if (cardId < 0) return;
    if (uniqueId != _uniqueId) {
        // Damage over time may start a count when none is running, and it may add to its own, but
        // it doesn't replace another action's.
        if (isDot && !_uniqueId.IsNullOrEmpty()) return;
        StartNewCount();
        _uniqueId = uniqueId;
    }
    // Keeps the total within nine digits: at 999,999,900 a hit of 500 adds 99. Counting a negative
    // target as 0 keeps the subtraction from overflowing.
    AddNum(std::min(damage, damageMax - std::max(targetNum(), 0)));
}

void DamageCount::FadeOutComplete() {
    Init();
    // With no action remembered, damage over time can start a count again.
    _uniqueId = "";
    _banner->Owner().SetActive(false);
}

BuffCount::BuffCount(engine::GameObject& banner, std::int32_t duration)
    : SlidingCounter(PartsOfCounter(banner, "Img_Back", "Img_Back/Group", "Img_Back/Group/RightBox/Nums"),
                     {.scale = 2, .seconds = 0.133f, .fadesUp = false}, duration),
      _icon(&RequirePart<engine::Image>(*_shaken, "LeftBox/Icon/Img_BuffIcon")),
      _buffName(&RequireText(*_shaken, "LeftBox/Txt/Txt_BuffName")) {
    // The template is switched off, so a banner copied from it has to be switched on.
    banner.SetActive(true);
    Init();
}

void BuffCount::Destroy() {
    Recycle();
    if (_banner) DestroyWidget(&_banner->Owner());
}

void BuffCount::SetParams(std::int32_t tagId, std::int32_t slot) {
    HOT_PATCH(BuffCount, SetParams, tagId, slot);
    index = slot;
    // Slots go downwards: with an interval of 60, slot 2 rests at -120.
    _restPosition.y = -static_cast<float>(slot) * static_cast<float>(Peers().config->buffCountYInterval);
    const auto* tag = FindCA<TagCA>(*Peers().tagFactory, tagId);
    // The number follows this text, as in "name x" and then 3. Without a tag record only the "x"
    // remains, and the icon is cleared.
    _buffName->SetText(tag == nullptr ? "x" : tag->tagName.Str() + " x");
    _icon->SetSprite(tag == nullptr ? nullptr : LoadForWidget<engine::Sprite>(*this, tag->icon));
}

void BuffCount::Recycle() { ReleaseAllAssets(*this); }

BuffCountMain::BuffCountMain(engine::GameObject& node)
    : _gameObject(&node), _buffCountTemplate(&RequireNode(node.GetTransform(), "BuffComboCount").Owner()) {
    AdoptUIComponents(node);
    _buffCountTemplate->SetActive(false);
    _listeners.Add(Events::Record_Buff.id, EventListener(*this, &BuffCountMain::AddBuff));
}

void BuffCountMain::Destroy() {
    HOT_PATCH(BuffCountMain, Destroy);
    _listeners.RemoveAll();
    // Pooled banners gave their assets back when they left `_shown`, so just the visible ones
    // still hold some. The banner objects are children of the node and go with it.
    for (const auto& banner : std::exchange(_shown, {})) banner->Recycle();
    _buffCountPool.clear();
    DestroyWidget(_gameObject.Get());
}

void BuffCountMain::AddBuff(BuffBase* buff) {
    HOT_PATCH(BuffCountMain, AddBuff, buff);
    if (buff->owner() == nullptr || buff->owner()->Side() != Enum_Unit::Side::Team1) return;
    const std::int32_t buffId = buff->ca().id;
    for (const BattleConfigBuffCountFVO& entry : Peers().config->buffCountList) {
        if (entry.buffId.id != buffId) continue;
        // A tag id of -1 keeps a listed buff from being shown.
        if (entry.tagId.id == -1) return;
        const auto shown = std::ranges::find_if(_shown, [&](const auto& banner) { return banner->buffId == buffId; });
        // The free slot is worked out before the new banner joins `_shown`; a reused banner's old
        // `index` would otherwise count as taken.
        BuffCount& banner = shown != _shown.end() ? **shown : GetBuffCount(entry.tagId.id, GetBuffCountIndex());
        banner.buffId = buffId;
        return banner.AddNum(1);
    }
}

void BuffCountMain::Update() {
    for (std::unique_ptr<BuffCount>& banner : _shown) {
        banner->Update();
        if (banner->isShow()) continue;
        banner->Recycle();
        // Moving leaves a null entry behind, which is erased after the loop so that the iteration
        // isn't disturbed.
        _buffCountPool.push_back(std::move(banner));
    }
    std::erase(_shown, nullptr);
}

std::int32_t BuffCountMain::GetBuffCountIndex() const {
    // With slots 0 and 2 taken the result is 1, so a new banner fills a gap before it extends the
    // column.
    std::int32_t slot = 0;
    while (std::ranges::any_of(_shown, [&](const auto& banner) { return banner->index == slot; })) ++slot;
    return slot;
}

BuffCount& BuffCountMain::GetBuffCount(std::int32_t tagId, std::int32_t index) {
    if (_buffCountPool.empty()) {
        auto& made = engine::GameObject::Instantiate(*_buffCountTemplate, &_gameObject->GetTransform());
        AdoptUIComponents(made);
        _buffCountPool.push_back(std::make_unique<BuffCount>(made, Peers().config->buffCountDuration));
    }
    // The banner is owned through a pointer, so the returned reference survives a later growth of
    // `_shown`. The emptied pool entry is dropped next.
    BuffCount& banner = *_shown.emplace_back(std::move(_buffCountPool.back()));
    _buffCountPool.pop_back();
    // Replaces the slot, name and icon left from an earlier use.
    banner.SetParams(tagId, index);
    return banner;
}

}  // namespace rail::battle
