#pragma once

#include <cstdint>

namespace rail::engine {

// The state of a key, button or finger as seen by frames or by fixed steps. Each change is reported in exactly one
// update. If a press and its release both precede an update, the release is reported in the following one. Several
// clicks between two updates count as one.
class ToggleView {
public:
    void Toggle() { _unseen = _unseen == 2 ? 1 : _unseen + 1; }
    void Advance() {
        _hasChanged = _unseen > 0;
        if (!_hasChanged) return;
        --_unseen;
        _isHeld = !_isHeld;
    }

    bool IsHeld() const { return _isHeld; }
    bool IsUpAndSeen() const { return !_isHeld && _unseen == 0; }
    bool WasPressed() const { return _hasChanged && _isHeld; }
    bool WasReleased() const { return _hasChanged && !_isHeld; }

private:
    std::uint8_t _unseen = 0;
    bool _isHeld = false;
    bool _hasChanged = false;
};

}  // namespace rail::engine
