#include "core/settings/setting_file.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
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

struct SettingLine {
    std::ptrdiff_t number;
    std::string_view name, value;
    bool hasValue;
};

std::vector<SettingLine> ReadLines(std::string_view text) {
    std::vector<SettingLine> lines;
    for (const std::string_view whole : Lines(text)) {
        const std::string_view statement = WithoutComment(whole);
        const std::string_view line = Trim(statement.substr(0, statement.rfind(';')));
        if (line.empty()) continue;
        const std::size_t equals = std::min(line.find('='), line.size());
        lines.push_back({.number = 1 + std::count(text.data(), whole.data(), '\n'),
                         .name = Trim(line.substr(0, equals)),
                         .value = Trim(line.substr(std::min(equals + 1, line.size()))),
                         .hasValue = equals < line.size()});
    }
    return lines;
}

// Returns false if there is no such setting.
bool Apply(GameSetting& settings, const SettingLine& line) {
    const Field* setting = settings.GetClass().FindField(line.name);
    if (setting == nullptr) return false;
    try {
        const Value value = ValueOf(line.value);
        // The general conversion would accept numbers as bools.
        if ((value.Kind() == ValueKind::Bool) != (setting->type->kind == ValueKind::Bool)) {
            throw InvalidCastException("the value has the wrong type");
        }
        setting->Set(&settings, value);
        return true;
    } catch (const Exception& error) {
        throw Exception(error.Kind(),
                        Format("{0} line {1}, {2}: {3}", settingFile, line.number, line.name, error.Message()));
    }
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
    for (const SettingLine& line : ReadLines(text)) {
        if (line.hasValue) Apply(*this, line);  // an unknown name is a setting from another game version
    }
}

std::vector<std::string> FindSettingFaults(std::string_view text) {
    GameSetting trial;
    std::vector<std::string_view> names;
    for (const Class* type = &trial.GetClass(); type != nullptr; type = type->Base()) {
        for (const Field* field : type->Fields()) names.push_back(field->name);
    }
    std::vector<std::string> faults;
    for (const SettingLine& line : ReadLines(text)) {
        try {
            const bool isKnown = line.hasValue && Apply(trial, line);
            // A text loses its last letter, whatever that is.
            const bool isOpen = line.value.starts_with('"') && (line.value.size() == 1 || !line.value.ends_with('"'));
            if (isKnown && !isOpen) continue;
            const std::string fault = !line.hasValue ? "expected \"name = value\""
                                      : !isKnown     ? "there is no such setting" + DidYouMean(line.name, names)
                                                     : Format("{0} stands there, expected a closing quote", line.value);
            faults.push_back(Format("{0} line {1}, {2}: {3}", settingFile, line.number, line.name, fault));
        } catch (const Exception& error) {
            faults.push_back(error.Message());
        }
    }
    return faults;
}

}  // namespace rail
