#pragma once

namespace rail {

// Plays the sample game's start as a player who has just installed it: accepts the user agreement and the download, and
// enters. No script runs yet that could do this. Call `Act` before each frame.
class NewPlayer {
public:
    void Act();

private:
    bool _isPressing = false;
};

}  // namespace rail
