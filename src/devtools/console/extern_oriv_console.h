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
        std::string name;  // as the console's list shows it
        std::string cmd;   // what is typed; the console itself knows those without a handler
        Handler func;
    };

    static void ClearCommandDic();
    static void Add(std::string_view name, std::string_view cmd, Handler func = nullptr);  // replaces one of that word
    static const std::vector<Command>& Commands();  // in the order they were added

    // What a typed line answers. Throws when no command of that word has a handler.
    static Value Run(std::string_view line);
};

}  // namespace rail
