#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/value/value.h"

namespace rail {

// The commands that the game adds to the developer console.
class ExternOrivConsole {
public:
    using Handler = std::function<Value(std::deque<std::string> arguments)>;

    struct Command {
        std::string name;  // shown in the console's list
        std::string cmd;   // the word to type; without a handler, a line for the console to run
        Handler func;
    };

    static void Show();         // opens the console with its list of commands
    static void ShowAndHide();  // opens it reduced to one button

    static void ClearCommandDic();
    // Replaces a command with the same word.
    static void Add(std::string_view name, std::string_view cmd, Handler func = nullptr);
    static const std::vector<Command>& Commands();  // in the order they were added

    // Runs a line and returns its result: a registered command, a command of `OrivConsoleCpu`, or else a script.
    static Value Run(std::string_view line);
};

}  // namespace rail
