#pragma once

#include <functional>
#include <string_view>
#include <utility>

#include "base/text/string.h"

namespace rail {

// Plays the sample game's start as a player who has just installed it: accepts the user agreement and the download, and
// enters. No script runs yet that could do this. Call `Act` before each frame.
class NewPlayer {
public:
    explicit NewPlayer(std::function<void(std::string_view)> tell) : _tell(std::move(tell)) {}

    void Act();
    // The question that stays, however often it is confirmed; otherwise empty.
    String UnansweredQuestion() const { return _timesAsked > mostRepeats ? _question : ""; }

private:
    static constexpr int mostRepeats = 3;

    std::function<void(std::string_view)> _tell;
    bool _isPressing = false;
    String _question = "";
    int _timesAsked = 0;
};

}  // namespace rail
