/*
 * Arranges the banners of played cards in a column, and fills a full-screen layer with a skill's
 * video, figure and name. A new banner enters at slot 0 and sets a flag, and the next `Update`
 * drops ended banners from the front and then moves the older ones along.
 */
#include "battle/view/info/cut_ins.h"

#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/view/cut_in.h"
#include "battle/view/effect_base.h"
#include "core/hotpatch/hot_patch.h"
#include "records/battle_config_ca.h"
#include "resources/loading/held_assets.h"
#include "ui/components/ui_spine.h"
#include "ui/media/ui_video.h"

namespace rail::battle {

CutInController::CutInController(engine::GameObject& node) : _gameObject(&node) { AdoptUIComponents(node); }

void CutInController::Destroy() {
    _cutInQueue.clear();
    DestroyWidget(_gameObject.Get());
}

void CutInController::AddCutIn(EffectBase& cutIn) {
    cutIn.SetParent(&_gameObject->GetTransform());
    // The cast to a reference demands a `CutIn`; any other effect makes it throw.
    dynamic_cast<CutIn&>(cutIn).SetSlot(0, false);
    _cutInQueue.emplace_back(&cutIn);
    _hasNew = true;
}

void CutInController::HandlePosition() {
    for (std::size_t newer = 1; newer < _cutInQueue.size(); ++newer) {
        if (auto* older = dynamic_cast<CutIn*>(_cutInQueue[_cutInQueue.size() - 1 - newer].Get())) {
            // With three banners and an interval of 100, the newest stays at 0, the one before it
            // goes to -100 and the oldest to -200.
            older->SetSlot(-Peers().config->cutInInterval * static_cast<std::int32_t>(newer), true);
        }
    }
}

void CutInController::Update() {
    while (!_cutInQueue.empty() && _cutInQueue.front().Get() == nullptr) _cutInQueue.pop_front();
    // However many banners arrived since the last step, the column is rearranged once.
    if (std::exchange(_hasNew, false)) HandlePosition();
}

CutinUnit::CutinUnit(engine::GameObject& object) : _object(&object) {}

void CutinUnit::Destroy() {
    ReleaseAllAssets(*this);
    DestroyWidget(_object.Get());
}

void CutinUnit::SetParams(const String& videoPath, const String& effectPath, const String& skillNamePath) {
    HOT_PATCH(CutinUnit, SetParams, videoPath, effectPath, skillNamePath);
    engine::Transform& root = _object->GetTransform();
    AdoptUIComponents(*_object);
    RequirePart<ui::UIVideo>(root, "CutinMask/Video_Cutin").Play(videoPath, {.isLoop = true, .isStopBGM = true});
    RequirePart<ui::UISpine>(root, "Spine_CutinEffect").SetData(effectPath);
    // The previous name goes first, so repeated calls don't pile names up.
    engine::GameObject::DestroyImmediate(_skillName.Get());
    _skillName = InstantiateForWidget(*this, skillNamePath, &RequireNode(root, "SkillName"));
}

}  // namespace rail::battle
