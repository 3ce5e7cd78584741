/*
 * Looks up objects by their path below a parent and sets their text or click handler, turning a
 * failed lookup into an exception. Both setters go through RequireControl, which rests on
 * RequirePart, so a missing object and a missing component give different messages.
 */
#include "ui/startup/plain_controls.h"

#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text/label.h"

namespace rail::ui {

namespace {

template <class T>
T& RequireControl(const engine::Transform& parent, std::string_view path, std::string_view kind) {
    auto* control = RequirePart(parent, path).GetComponent<T>();
    if (control == nullptr) throw NullReferenceException(Format("{0}/{1} is no {2}", parent.Owner().name, path, kind));
    return *control;
}

}  // namespace

engine::Transform& RequirePart(const engine::Transform& parent, std::string_view path) {
    engine::Transform* part = parent.Find(path);
    if (part == nullptr) throw NullReferenceException(Format("{0} has no child {1}", parent.Owner().name, path));
    return *part;
}

void SetPartText(const engine::Transform& parent, std::string_view path, const String& text) {
    RequireControl<engine::TextGraphic>(parent, path, "text").SetText(text);
}

void SetPartClick(const engine::Transform& parent, std::string_view path, std::function<void()> onClick) {
    auto& button = RequireControl<engine::Button>(parent, path, "button");
    // A fresh event drops the earlier listeners; otherwise a dialog that is filled again would run
    // its old callbacks as well.
    button.onClick = {};
    button.onClick.Add(std::move(onClick));
}

}  // namespace rail::ui
