// The settings file, which overrides settings by name at startup.

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/trim.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"

namespace rail {

namespace {

// "//" starts a comment, except in a URL: after a colon or as part of "///".
std::string_view WithoutComment(std::string_view line) {
    for (std::size_t at = line.find("//"); at != line.npos; at = line.find("//", at)) {
        const std::size_t end = std::min(line.find_first_not_of('/', at), line.size());
        const bool isAddress = (at > 0 && line[at - 1] == ':') || end - at > 2;
        if (!isAddress) return line.substr(0, at);
        at = end;
    }
    return line;
}

Value ValueOf(std::string_view text) {
    if (text.starts_with('"')) return text.size() < 2 ? std::string_view() : text.substr(1, text.size() - 2);
    if (text == "null") return {};
    if (text == "true" || text == "True") return true;
    if (text == "false" || text == "False") return false;
    return Parse<std::int32_t>(text);
}

}  // namespace

void GameSetting::LoadLocalSetting() {
    HotfixSetting& files = HotfixSetting::Instance();
    HotfixSetting::FilePath found = files.FindFile(FileType::Config, "GameSetting.txt");
    auto content = FileTool::Read(found.path);
    // The file can change which server the game trusts, so any but the packaged one must be signed.
    if (!found.isOnlyRead && !files.IsSigned(content.value_or(""), FileTool::Read(found.path + ".sig"))) {
        engine::Log::Error(found.path + " has no valid signature, so the packaged file is used");
        found.path = HotfixSetting::PackagedPath(FileType::Config, "GameSetting.txt");
        content = FileTool::Read(found.path);
    }
    std::optional<std::string> text;
    try {
        if (content) text = files.DecryptTxt(*content);
    } catch (Exception& error) {
        error.AddPlace(found.path);
        throw;
    }
    if (text && !text->empty()) {
        LoadSettingString(*text);
    } else if (logSwitch_hotfix) {
        engine::Log::Info(Format("非必要文件: {0}: 不存在GameSetting.txt文件,", found.path));
    }
}

void GameSetting::LoadSettingString(std::string_view text) {
    const std::string_view whole = text;
    while (!text.empty()) {
        const std::size_t start = whole.size() - text.size();
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        std::string_view line = WithoutComment(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
        line = Trim(line.substr(0, line.rfind(';')));
        const std::size_t equals = line.find('=');
        if (equals == line.npos) continue;
        const std::string_view name = Trim(line.substr(0, equals));
        const Field* setting = GetClass().FindField(name);
        if (setting == nullptr) continue;  // a setting from another game version
        try {
            const Value value = ValueOf(Trim(line.substr(equals + 1)));
            // The general conversion would accept numbers as bools.
            if ((value.Kind() == ValueKind::Bool) != (setting->type->kind == ValueKind::Bool)) {
                throw InvalidCastException("the value has the wrong type");
            }
            setting->Set(this, value);
        } catch (const Exception& error) {
            const std::ptrdiff_t linesBefore = std::ranges::count(whole.substr(0, start), '\n');
            throw Exception(error.Kind(),
                            Format("GameSetting.txt line {0}, {1}: {2}", linesBefore + 1, name, error.Message()));
        }
    }
}

}  // namespace rail
