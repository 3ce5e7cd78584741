/*
 * Builds and tears down what is seen of a piece of furniture: models, colliders, touch handlers,
 * status icons, animations and creatures. Load sets the skin, then creates the models, which the
 * later steps search, and brings back the creatures and the animation state. UnloadRes undoes this
 * but keeps animationState and the creatures' parent object, so a reload continues where the piece
 * stood. Touch handlers forward to the piece's click and pointer methods. Update must run
 * regularly, as it is what notices the end of an animation and calls back.
 */
#include "home/furniture/furniture_view.h"

#include <algorithm>
#include <utility>

#include "base/text/split.h"
#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "engine/animation/timeline_player.h"
#include "engine/lua/environment.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/layers.h"
#include "home/furniture/box_fitting.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/render_layer.h"
#include "records/home_furniture_animation_info.h"
#include "records/home_furniture_res_fvo.h"
#include "resources/loading/held_assets.h"
#include "train/touch/touch_handler.h"
#include "ui/components/ui_sprite.h"
#include "ui/support/extension.h"

namespace rail::home {

using engine::BoxCollider;
using engine::GameObject;
using engine::Transform;
using train::TouchHandler;
using ui::Extension;

namespace {

constexpr std::int32_t genderedSkinId = 90400201;  // has a model for a male captain, then one for a female

// Touches may still arrive between the piece's recycling and its destruction.
TouchHandler::Action ForwardTouch(HomeFurniture& piece, void (HomeFurniture::*action)()) {
    // The piece is held by a reference that is tested at each touch, so the handler may outlive
    // it.
    return [target = Ref(piece), action](const Value&) {
        if (target && !target->isRecycled) ((*target).*action)();
    };
}

void AttachModel(GameObject& model, const GameObject& parent, const HomeFurnitureResFVO& entry) {
    model.GetTransform().SetParent(&parent.GetTransform(), engine::Placement::KeepLocal);
    model.GetTransform().SetLocalPosition(
        {static_cast<float>(entry.offsetX), static_cast<float>(entry.offsetY), static_cast<float>(entry.offsetZ)});
}

// Compares the names of the controller's states, in all layers.
bool HasClipNamed(const engine::Animator& animator, const String& name) {
    if (!animator.controller) return false;
    return std::ranges::any_of(animator.controller->layers, [&](const engine::AnimatorLayer& layer) {
        return std::ranges::count(layer.states, name, &engine::AnimatorState::name) > 0;
    });
}

}  // namespace

void HomeFurnitureViewPart::Load(HomeFurnitureSkinCA& ca) {
    if (IsLoaded() || !master.view) return;
    // Set before anything is loaded, because the helpers below read the skin from here.
    curCA = ca;
    LuaManager& scripts = master.Manager().Scripts();
    const String status = scripts.GetFurtureStatusIcon(master.ca().id);
    // The pieces are views into `status`, which therefore has to live until LoadModels returns.
    LoadModels(status.IsNull() ? std::vector<std::string_view>() : Split(status, ":"));
    // The creatures' parent survives unloading, so after a reload it would come before the new
    // models and shift their indices below the view.
    if (_viewChildCreature) _viewChildCreature->GetTransform().SetAsLastSibling();
    if (!ca.baseResList.empty()) LoadBase();
    master.SettleStack();
    master.ReSpawnAllCreature();
    if (modelLayer == "Store") SetModelProbeOff();
    // Scripts are asked only if no state is remembered. A state chosen before an unload wins.
    if (animationState == -1 && !ca.animationList.empty()) {
        animationState = scripts.GetFurnitureAnimationState(master.ufid);
    }
    // Time 1 is the end of the clip, so the piece appears in its final pose and does not play the
    // movement again.
    PlayAnimationByState(animationState, 1);
    // A piece without a ufid is shown, but gets neither the live refresh nor the sleep buttons.
    if (master.ufid.IsNullOrEmpty()) return;
    scripts.RefreshLiveFurniture(master.ufid);
    // Has to come after the models are loaded, as it replaces the clickUpAction that LoadModel
    // gave the berths.
    AddSleepButtons();
}

void HomeFurnitureViewPart::UnloadRes() {
    if (!curCA.WasSet()) return;
    curCA = nullptr;
    RemoveAllCreature();
    // Detached at once, because models are found by their index below the view, also right after a reload.
    for (const Ref<GameObject>& model : std::exchange(viewList, {})) {
        if (!model) continue;
        model->SetActive(false);
        model->GetTransform().SetParent(nullptr);
        GameObject::Destroy(model.Get());
    }
    baseView = nullptr;
    _animators.clear();
    boxColliders.clear();
    baseBoxColliders.clear();
    spriteList.clear();
}

void HomeFurnitureViewPart::ChangeSkin(HomeFurnitureSkinCA& ca) {
    // Unloading comes first because Load does nothing while a skin is loaded. Passing the present
    // skin therefore reloads it.
    UnloadRes();
    Load(ca);
}

void HomeFurnitureViewPart::SetSubViewNum(std::int32_t num, HomeFurnitureSkinCA& ca) {
    // Stored before the reload, which uses it to choose the models.
    subViewNum = num;
    ChangeSkin(ca);
}

void HomeFurnitureViewPart::Update() {
    if (!_animatorCompleteCallBack || !curAnimator) return;
    const engine::Animator::StateInfo playing = curAnimator->CurrentState();
    // The callback is taken out before it is called. It runs once, and it may start another
    // animation with a new callback without that one being cleared afterwards. The name check
    // keeps the end of some other clip from counting.
    if (playing.normalizedTime >= 1 && playing.IsName(curAniName)) std::exchange(_animatorCompleteCallBack, {})();
}

void HomeFurnitureViewPart::Destroy() {
    UnloadRes();
    // Unlike UnloadRes, this forgets the state and a waiting callback, so a later Load asks the
    // scripts again.
    animationState = -1;
    _animatorCompleteCallBack = nullptr;
}

void HomeFurnitureViewPart::PlayAnimation(const String& name, float time) {
    // Each animator that has the clip plays it, and the last of them becomes curAnimator, the one
    // that Update watches. If none has it, the former curAnimator and name stay.
    for (const Ref<engine::Animator>& animator : _animators) {
        if (!animator || name.IsNullOrEmpty() || !HasClipNamed(*animator, name)) continue;
        curAnimator = animator;
        curAniName = name;
        animator->Play(name, 0, time);
    }
}

void HomeFurnitureViewPart::PlayAnimationByState(std::int32_t state, float time) {
    if (!curCA || curCA->animationList.empty()) return;
    // With 3 animations, state 2 is kept, while 3 and -1 both become 0. The corrected number is
    // what gets remembered.
    animationState = state >= 0 && std::cmp_less(state, curCA->animationList.size()) ? state : 0;
    PlayAnimation(curCA->animationList[static_cast<std::size_t>(animationState)].animationName, time);
}

void HomeFurnitureViewPart::PlayAnimationWithCallBackByState(std::int32_t state, float time,
                                                             std::function<void()> callBack) {
    // Without animations the callback is not stored, so it will not be called.
    if (!curCA || curCA->animationList.empty()) return;
    PlayAnimationByState(state, time);
    if (curAnimator) curAnimator->Advance(0);  // starts the new run now: the end of the previous one must not call back
    _animatorCompleteCallBack = std::move(callBack);
}

bool HomeFurnitureViewPart::SetFurnitureTL(const String& tlPath) {
    if (viewList.empty()) return false;
    if (auto* player = viewList.front()->GetComponent<engine::TimelinePlayer>()) {
        player->Stop();
        player->asset = LoadAsset<engine::TimelineAsset>(tlPath, master);
        player->Play();
    }
    // True means only that there is a first model. One without a player leaves the timeline
    // unchanged and still gives true.
    return true;
}

bool HomeFurnitureViewPart::SetFurnitureEffectVisible(bool isVisible) {
    if (viewList.empty()) return false;
    // Only the first model is searched, and one without this child is left as it is.
    if (const Transform* effects = viewList.front()->GetTransform().Find("Effect_Group")) {
        effects->Owner().SetActive(isVisible);
    }
    return true;
}

void HomeFurnitureViewPart::SetModelProbeOff() {
    for (const Ref<GameObject>& model : viewList) {
        // The base is in viewList too, so if it has been loaded its renderers are included.
        for (auto* renderer : model->GetComponentsInChildren<engine::MeshRenderer>()) {
            renderer->lightProbeUse = renderer->reflectionProbeUse = engine::ProbeUse::Off;
        }
    }
}

bool HomeFurnitureViewPart::CalcBoxCollider(GameObject& go) const { return FitBoxCollider(go); }

Transform& HomeFurnitureViewPart::LoadViewCreature() {
    if (!_viewChildCreature) _viewChildCreature = GameObject::Create("Creatures", master.view->GetTransform());
    return _viewChildCreature->GetTransform();
}

void HomeFurnitureViewPart::RemoveAllCreature() {
    // The list is emptied before the creatures are recycled, so changes to lstCreatures during
    // Recycle cannot disturb the loop.
    for (const Ref<FurnitureCreature>& creature : std::exchange(lstCreatures, {})) {
        if (creature) creature->Recycle();
    }
}

void HomeFurnitureViewPart::RemoveCreatureByIndex(std::int32_t index) {
    // An index of -1 removes nothing, even if creatures carry it. If several creatures match, the
    // one added last goes.
    if (index != -1) RemoveLastCreature([&](const FurnitureCreature& creature) { return creature.Index == index; });
}

void HomeFurnitureViewPart::RemoveCreatureById(std::int32_t id) {
    RemoveLastCreature([&](const FurnitureCreature& creature) { return creature.ca().id == id; });
}

Shared<engine::LuaTable> HomeFurnitureViewPart::SetLuaTable(engine::Component& self) const {
    const engine::LuaEnvironment& lua = CBus::Instance().luaEnv();
    Shared<engine::LuaTable> table = lua.NewTable();
    table->Set("self", &self);
    for (int i = 0; i < self.GetTransform().ChildCount(); ++i) {
        auto* child = self.GetTransform().GetChild(i).GetComponent<ui::UIBase>();
        // Each child's table is built by the same method, under the child's name. A child without
        // a UI component is left out with everything below it, and of two children with the same
        // name the later one replaces the earlier.
        if (child != nullptr) table->Set(child->Owner().name, SetLuaTable(*child));
    }
    table->SetMetatable(lua.Global()->GetTable("dravn_mt").Get());
    return table;
}

std::string HomeFurnitureViewPart::ToText() const {
    return "HomeFurnitureViewPart(" + std::string(master.ca().DebugName()) + ")";
}

void HomeFurnitureViewPart::LoadModels(StatusIcon icon) {
    const HomeFurnitureSkinCA& skin = *curCA;
    if (skin.id == genderedSkinId) {
        // This skin loads one of its two models, whatever subViewNum says.
        LoadModel(skin.resList[master.Manager().Scripts().IsMale() ? 0 : 1], icon);
    } else {
        std::int32_t index = 0;
        for (const HomeFurnitureResFVO& entry : skin.resList) {
            // The comparison uses the index before it is raised, less 1. With subViewNum 0 the
            // entries give -1, 0 and 1, so the first two are loaded and the third is not.
            if (subViewNum == -1 || index++ - 1 <= subViewNum) LoadModel(entry, icon);
        }
    }
    // Position 2 counts the models that did load, so a missing one shifts it. The base is not in
    // the list yet and cannot be taken for the third model.
    if (!icon.empty() && viewList.size() > 2) viewList[2]->SetActive(icon[0] == "1");
}

void HomeFurnitureViewPart::LoadModel(const HomeFurnitureResFVO& entry, StatusIcon icon) {
    GameObject* model = Instantiate(entry);
    if (model == nullptr) return;
    // An unset or unknown layer name leaves the model on the layers it came with.
    if (const int layer = engine::Layers::Find(modelLayer); !modelLayer.IsNullOrEmpty() && layer >= 0) {
        SetLayerOfTree(*model, layer);
    }
    if (auto* animator = model->GetComponent<engine::Animator>()) _animators.emplace_back(animator);
    const bool isTouchable =
        master.ca().autoAddCollider && (model->GetComponent<BoxCollider>() || FitBoxCollider(*model) || entry.uiSprite);
    viewList.emplace_back(model);
    AttachModel(*model, *master.view, entry);
    if (!isTouchable) return;

    TouchHandler& touches = AddTouchHandler(*model);
    touches.enterAction = ForwardTouch(master, &HomeFurniture::OnPointerEnterAction);
    touches.exitAction = ForwardTouch(master, &HomeFurniture::OnPointerExitAction);
    // Finds the existing or fitted collider, or adds one for a sprite that has neither.
    auto& collider = Extension::GetOrAddComponent<BoxCollider>(*model);
    if (entry.uiSprite) {
        ShowStatusIcon(*model, icon);
    } else {
        // An icon's collider takes touches but is not listed, so ClickUpAction treats a piece that
        // has only icons as one without boxes.
        boxColliders.emplace_back(collider);
    }
}

void HomeFurnitureViewPart::LoadBase() {
    // Hangs below the piece itself and not below its view, so the base does not count among the
    // models that are found by index.
    baseView = GameObject::Create("BaseView", master.GetTran());
    viewList.push_back(baseView);
    for (const HomeFurnitureResFVO& entry : curCA->baseResList) {
        GameObject* model = Instantiate(entry);
        if (model == nullptr) continue;
        if (master.ca().autoAddCollider && FitBoxCollider(*model)) {
            // Base models react to pressing and letting go, but get no enter or exit action, so
            // they do not start a stacking preview.
            AddTouchHandler(*model);
            baseBoxColliders.emplace_back(model->GetComponent<BoxCollider>());
        }
        AttachModel(*model, *baseView, entry);
    }
}

GameObject* HomeFurnitureViewPart::Instantiate(const HomeFurnitureResFVO& entry) const {
    GameObject* model = TrySpawn(entry.resPath, master);
    if (model == nullptr) return nullptr;
    for (auto* renderer : model->GetComponentsInChildren<engine::SpriteRenderer>()) {
        if (const auto* source = renderer->GetComponent<ui::UISprite>()) {
            // Sprites are loaded separately, from the path that the UISprite beside the renderer
            // holds.
            renderer->sprite = LoadAsset<engine::Sprite>(source->resPath, master);
        }
    }
    return model;
}

TouchHandler& HomeFurnitureViewPart::AddTouchHandler(GameObject& model) const {
    // Returns the handler already on the model, if there is one, so a second call sets the actions
    // again and adds nothing.
    auto& touches = Extension::GetOrAddComponent<TouchHandler>(model);
    touches.data = &master;
    touches.clickDownAction = ForwardTouch(master, &HomeFurniture::ClickDownAction);
    touches.clickUpAction = ForwardTouch(master, &HomeFurniture::ClickUpAction);
    return touches;
}

void HomeFurnitureViewPart::ShowStatusIcon(GameObject& model, StatusIcon icon) {
    spriteList.emplace_back(model);
    const auto show = [&](Transform& part, std::size_t pathIndex) {
        auto& renderer = Extension::GetOrAddComponent<engine::SpriteRenderer>(part);
        // With too few parts the renderer is still there but keeps its sprite.
        if (pathIndex >= icon.size()) return;
        renderer.sprite = LoadAsset<engine::Sprite>(icon[pathIndex], master);
    };
    // A status split into "1", "p" and "q" puts p on the first child and q on the model itself.
    if (model.GetTransform().ChildCount() > 0) show(model.GetTransform().GetChild(0), 1);
    show(model.GetTransform(), 2);
    if (curCA->specialFurIcon) master.Manager().Scripts().ShowSpecialFurnitureStatus(master.ufid, &model);
}

// Every model after the first that has a bubble is a berth, and a tap on it sends its sleeper to bed.
void HomeFurnitureViewPart::AddSleepButtons() const {
    const Transform& models = master.view->GetTransform();
    // Starts at 1 to pass over the first model. The index is also what GotoSleep receives, so the
    // order of the view's children decides which berth is meant.
    for (int i = 1; i < models.ChildCount(); ++i) {
        const Transform& berth = models.GetChild(i);
        auto* touches = berth.GetComponent<TouchHandler>();
        if (touches == nullptr || berth.ChildCount() == 0 || berth.GetChild(0).Find("ToolBubble") == nullptr) continue;
        touches->frameIndex = i;
        touches->clickUpAction = [piece = Ref(master), i](const Value&) {
            const HomeManager& home = piece->Manager();
            // In design mode the tap does nothing, and the usual release action is gone from this
            // berth.
            if (home.homeMode != HomeMode::DesignMode) home.Scripts().GotoSleep(piece->ufid, i);
        };
    }
}

void HomeFurnitureViewPart::RemoveLastCreature(const std::function<bool(const FurnitureCreature&)>& matches) {
    const auto last = std::find_if(lstCreatures.rbegin(), lstCreatures.rend(),
                                   [&](const Ref<FurnitureCreature>& creature) { return matches(*creature); });
    if (last == lstCreatures.rend()) return;
    FurnitureCreature& creature = **last;
    // A reverse iterator's base is one element further on. For a match at index 2 it points to 3,
    // and stepping back gives 2. The creature leaves the list before it is recycled, so Recycle no
    // longer finds it there.
    lstCreatures.erase(std::prev(last.base()));
    creature.Recycle();
}

}  // namespace rail::home
