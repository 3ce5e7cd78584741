#include "battle/view/widget_parts.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/split.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_screen.h"
#include "battle/view/product_assets.h"
#include "core/bus/cbus.h"
#include "engine/animation/animator.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "resources/loading/res_manager.h"
#include "ui/components/ui_base.h"
#include "ui/panels/panel_root.h"

namespace rail::battle {

engine::Transform& RequireNode(engine::Transform& root, std::string_view path) {
    if (engine::Transform* found = root.Find(path)) return *found;
    LogMissingPart(root, path);
    const bool isWidget = root.GetComponent<engine::RectTransform>() != nullptr;
    engine::Transform* node = &root;
    for (const std::string_view name : Split(path, "/")) {
        if (engine::Transform* child = node->Find(name)) {
            node = child;
            continue;
        }
        engine::GameObject& made = engine::GameObject::Create(name, *node);
        if (isWidget) made.AddComponent<engine::RectTransform>();
        node = &made.GetTransform();
    }
    return *node;
}

void LogMissingPart(const engine::Transform& node, std::string_view what) {
    LogViewMistake(Format("\"{0}\" has no \"{1}\"", node.Owner().name, what));
}

engine::TextGraphic& RequireText(engine::Transform& root, std::string_view path) {
    const engine::Transform* node = path.empty() ? &root : root.Find(path);
    engine::TextGraphic* text = node == nullptr ? nullptr : node->GetComponent<engine::TextGraphic>();
    return text != nullptr ? *text : RequirePart<engine::Label>(root, path);
}

Object* LoadForWidget(const Object& user, std::string_view path, const Class& type) {
    auto* resources = CBus::Instance().Find<ResManager>();
    if (resources == nullptr || path.empty() || IsKnownMissing(path, type)) return nullptr;
    if (Object* asset = resources->GetRes(path, type, user)) return asset;
    LogViewMistake(Format("The battle screen's \"{0}\" was not found", path));
    RememberMissing(path, type);
    return nullptr;
}

engine::GameObject* InstantiateForWidget(const Object& user, std::string_view path, engine::Transform* parent) {
    const auto* prefab =
        static_cast<engine::GameObject*>(LoadForWidget(user, path, ClassIn(slotOf<engine::GameObject>)));
    return prefab ? &engine::GameObject::Instantiate(*prefab, parent) : nullptr;
}

void AdoptUIComponents(engine::GameObject& root) {
    auto* screen = dynamic_cast<ui::IPanelRoot*>(Peers().screen);
    for (ui::UIBase* component : root.GetComponentsInChildren<ui::UIBase>(engine::Inactive::Include)) {
        if (screen != nullptr) component->SetRoot(screen);
        component->LoadDefaultRes();
    }
}

void DestroyWidget(engine::GameObject* root) {
    if (root == nullptr) return;
    for (ui::UIBase* component : root->GetComponentsInChildren<ui::UIBase>(engine::Inactive::Include))
        component->ReleaseRes();
    engine::GameObject::DestroyImmediate(root);
}

void PlayState(const engine::GameObject& object, std::string_view state) {
    if (auto* animator = object.GetComponent<engine::Animator>()) animator->Play(state);
}

std::string SpriteDigits(std::int32_t number) {
    std::string text;
    for (const char digit : std::to_string(std::max(number, 0))) text.append("<sprite=").append(1, digit) += '>';
    return text;
}

void ReusedTween::Init(const Object& target, float seconds, engine::Ease ease, std::function<void(float)> show) {
    Stop();
    _tween = MakeShared<engine::ValueTween<float>>(
        &target, [] { return 0.0f; }, std::move(show), 1.0f, seconds);
    _tween->ease = ease;
}

void ReusedTween::Restart() {
    if (_tween) engine::Tweens::Get().Start(_tween)->Play();  // a pause may have caught its last run
}

}  // namespace rail::battle
