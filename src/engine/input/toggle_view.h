#pragma once

#include <cstdint>

namespace rail::engine {

// A key, button or finger as the frames see it, or as the fixed steps do. Each change shows in
// exactly one of them, the next to run; when both a press and its release precede it, the one
// after it shows the release. Clicks that came while nobody looked count as one.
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
