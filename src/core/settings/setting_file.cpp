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

constexpr std::string_view settingFile = "GameSetting.txt";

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

// Returns an empty text if the file or its key is missing.
std::string ReadSettings(const std::string& path) {
    const std::optional<std::string> content = FileTool::Read(path);
    try {
        return content ? HotfixSetting::Instance().DecryptTxt(*content).value_or("") : "";
    } catch (Exception& error) {
        error.AddPlace(path);
        throw;
    }
}

// Applies all of the settings or none. Returns false, after logging why, if the packaged ones hold.
bool LoadDownloaded(GameSetting& setting, const std::string& path) {
    try {
        // They can change which server the game trusts.
        if (!HotfixSetting::HasSignKey()) throw InvalidOperationException("the build has no public key to check it");
        const std::string text = ReadSettings(path);
        GameSetting().LoadSettingString(text);  // throws if a line is wrong
        setting.LoadSettingString(text);
        return true;
    } catch (const Exception& error) {
        engine::Log::Error(Format("The packaged settings hold instead of {0}: {1}", path, error.Message()));
        return false;
    }
}

}  // namespace

void GameSetting::LoadLocalSetting() {
    const HotfixSetting::FilePath found = HotfixSetting::Instance().FindFile(FileType::Config, settingFile);
    if (!found.isOnlyRead && LoadDownloaded(*this, found.path)) return;
    const std::string path = HotfixSetting::PackagedPath(FileType::Config, settingFile);
    if (const std::string text = ReadSettings(path); !text.empty()) {
        LoadSettingString(text);
    } else if (logSwitch_hotfix) {
        engine::Log::Info(Format("非必要文件: {0}: 不存在GameSetting.txt文件,", path));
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
