/*
 * Builds a table from command codes to handlers at compile time and looks commands up in it. Each
 * row of the included command list fills the entry at its code; codes without a row keep an empty
 * handler.
 */
#include <array>

#include "script/vm/commands/flow_commands.h"
#include "script/vm/commands/host_commands.h"
#include "script/vm/commands/member_commands.h"
#include "script/vm/commands/value_commands.h"

namespace rail::gs {

namespace {

struct NoHandler {};

template <class Type>
constexpr Handler MakeHandler() {
    Handler handler;
    if constexpr (!std::is_same_v<Type, NoHandler>) handler.run = Type::Run;
    if constexpr (requires(Emitter& emitter) { Type::Emit(emitter); }) {
        handler.emit = [](Emitter& emitter) { Type::Emit(emitter); };
    }
    return handler;
}

constexpr auto handlersByCode = [] {
    std::array<Handler, commandCodeLimit> handlers{};
#define GS_COMMAND(code, name, aliases, roles, block, ...) handlers[code] = MakeHandler<__VA_ARGS__>();
#include "script/compiler/commands.inc"
#undef GS_COMMAND
    return handlers;
}();

}  // namespace

const Handler& HandlerOf(Command code) {
    static constexpr Handler none;
    // A negative code becomes a huge index, so the one check below covers both ends.
    const auto index = static_cast<std::size_t>(code);
    return index < handlersByCode.size() ? handlersByCode[index] : none;
}

}  // namespace rail::gs
