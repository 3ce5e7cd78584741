/*
 * Moves or lifts finger 0 and then runs one frame, so the game has seen the input when the call
 * returns. Each method returns the script, so calls can be chained.
 */
#include "engine/testing/pointer_script.h"

#include "engine/input/input.h"
#include "engine/time/loop.h"

namespace rail::engine {

PointerScript& PointerScript::Press(Vector2 position) {
    Input::Get().MoveFinger(0, position);
    return Show();
}

PointerScript& PointerScript::Move(Vector2 position) {
    Input::Get().MoveFinger(0, position);
    return Show();
}

PointerScript& PointerScript::Release() {
    Input::Get().LiftFinger(0);
    return Show();
}

PointerScript& PointerScript::Show() {
    Loop::Get().Frame(_frame);
    return *this;
}

}  // namespace rail::engine
