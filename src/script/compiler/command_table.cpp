#include "script/compiler/command_table.h"

#include <array>
#include <string>
#include <unordered_map>

#include "base/text/split.h"
#include "script/dynamic/script_error.h"

namespace rail::gs {

namespace {

constexpr CommandInfo commandInfos[] = {
#define GS_COMMAND(code, name, aliases, roles, block, ...) {Command::name, #name, aliases, roles, Block::block},
#include "script/compiler/commands.inc"
#undef GS_COMMAND
};

constexpr auto commandsByCode = [] {
    std::array<const CommandInfo*, commandCodeLimit> byCode{};
    for (const CommandInfo& info : commandInfos) byCode[static_cast<std::size_t>(info.code)] = &info;
    return byCode;
}();

std::unordered_map<std::string_view, Command> IndexCommandNames() {
    std::unordered_map<std::string_view, Command> byName;
    for (const auto& [name, code] : directives) byName.emplace(name, code);
    for (const CommandInfo& info : commandInfos) {
        if (info.code == Command::cpuExec0) continue;  // has no spelling in the source
        byName.emplace(info.name, info.code);
        for (const std::string_view alias : Split(info.aliases, " ")) byName.emplace(alias, info.code);
    }
    return byName;
}

}  // namespace

Role CommandInfo::RoleAt(std::size_t position) const {
    const std::size_t star = roles.find('*');
    if (position < star) return position < roles.size() ? static_cast<Role>(roles[position]) : Role::Value;
    const std::string_view repeated = roles.substr(star + 1);
    return static_cast<Role>(repeated[(position - star) % repeated.size()]);
}

std::span<const CommandInfo> AllCommands() { return commandInfos; }

const CommandInfo* FindCommand(Command code) {
    const auto index = static_cast<std::size_t>(code);
    return index < commandCodeLimit ? commandsByCode[index] : nullptr;
}

const CommandInfo& GetCommand(Command code) {
    const CommandInfo* info = FindCommand(code);
    if (info == nullptr) throw as3r::Error("no command has the code " + std::to_string(static_cast<int>(code)));
    return *info;
}

Command getCommandCode(std::string_view cmd, std::size_t numArgs) {
    static const auto byName = IndexCommandNames();
    std::string name(cmd);
    name += numArgs < 10 ? static_cast<char>('0' + numArgs) : 'N';
    auto found = byName.find(name);
    if (found == byName.end()) {
        name.back() = 'N';
        found = byName.find(name);
    }
    return found == byName.end() ? Command::intN : found->second;
}

}  // namespace rail::gs
