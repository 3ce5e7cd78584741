/*
 * Moves the focus between input fields on a key press. Start appends the fields it finds to
 * `inputList`, whose order is the focus order, and Update looks up the selected object there and
 * selects its neighbour.
 */
#include "core/util/tabcoll.h"

#include <algorithm>

#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "engine/ui/event_system.h"
#include "engine/ui/input_field.h"

namespace rail {

using engine::Input;
using engine::Key;

void Tabcoll::Start() {
    for (engine::InputField* field : Owner().GetComponentsInChildren<engine::InputField>()) {
        inputList.emplace_back(field->Owner());
    }
}

void Tabcoll::Update() {
    const Input& input = Input::Get();
    if (!input.WasKeyPressed(Key::Tab) && !input.WasKeyPressed(Key::Return)) return;
    engine::EventSystem* system = engine::EventSystem::Current();
    if (system == nullptr || system->Selected() == nullptr) return;
    const auto selected = std::ranges::find(inputList, Ref<engine::GameObject>(system->Selected()));
    if (selected == inputList.end()) return;

    const std::size_t count = inputList.size();
    const auto place = static_cast<std::size_t>(selected - inputList.begin());
    // Adding `count - 1` steps back without going below zero: with 3 fields, place 0 gives (0 + 2)
    // % 3 = 2.
    system->SetSelected(inputList[(place + (isArrayType ? 1 : count - 1)) % count].Get());
}

}  // namespace rail
