// The player's graphics settings, stored as one string: "version=1&fps=1&…".

#include <string>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/platform/application.h"
#include "engine/platform/player_prefs.h"

namespace rail {

namespace {

// Ties a name in the stored string to the field that holds its level and the setter that applies
// it. Loading and saving both go through this, so they can't disagree on names.
struct PlayerChoice {
    std::string_view name;
    std::int32_t GameSettingFields::*current;
    void (*apply)(GameSetting& setting, std::int32_t level);
};

constexpr bool isInternalCall = true;  // a stored level needn't be saved again

// Turns a setter into a plain function for the table. The parameter's type also picks the
// two-argument overload of `SetAntiAliasing`.
template <void (GameSetting::*set)(std::int32_t level, bool internalCall)>
void Apply(GameSetting& setting, std::int32_t level) {
    (setting.*set)(level, isInternalCall);
}

// `SetVisualFPS` takes a third argument, so it doesn't fit `Apply`.
template <bool isTrain>
void ApplyFPS(GameSetting& setting, std::int32_t level) {
    setting.SetVisualFPS(level, isInternalCall, isTrain);
}

// The order here is the order written by `SavePlayerConfig`, and so the order in which saved
// levels are applied. Renaming an entry loses the stored level, because unknown names are skipped.
constexpr PlayerChoice playerChoices[] = {
    {"fps", &GameSetting::currentVisualFPS, ApplyFPS<false>},
    {"trainFps", &GameSetting::currentVisualTrainFPS, ApplyFPS<true>},
    {"visualQuality", &GameSetting::currentVisualQuality, Apply<&GameSetting::SetVisualQuality>},
    {"shadowQuality", &GameSetting::currentVisualShadow, Apply<&GameSetting::SetShadowQuality>},
    {"farValue", &GameSetting::currentVisualFar, Apply<&GameSetting::SetFarValue>},
    {"visualBloom", &GameSetting::currentVisualBloom, Apply<&GameSetting::SetVisualbloom>},
    {"textureLimit", &GameSetting::currentTextureLimit, Apply<&GameSetting::SetTextureLimit>},
    {"antiAliasing", &GameSetting::currentAntiAliasing, Apply<&GameSetting::SetAntiAliasing>},
};

std::string ConfigKey() {
    auto* lua = CBus::Instance().Find<LuaManager>();
    // The key changes once `GetPid` is available, so levels saved earlier stay under the plain
    // "playerConfig".
    return lua != nullptr && lua->GetPid ? "playerConfig" + lua->GetPid().Str() : "playerConfig";
}

}  // namespace

template <class Action>
void GameSetting::ForEachSavedLevel(const Action& action) {
    // Uses the defaults that `Init` sets, so callers must run it first. They have the stored
    // format, so one parser handles both.
    const std::string defaults = Format(
        "version=1&fps=1&trainFps=1&shadowQuality={0}&visualBloom={1}&visualQuality={2}&farValue={3}&textureLimit={4}&"
        "antiAliasing={5}",
        defaultShadow, defaultBloom, defaultQuality, defaultDriveHorizon, defaultTextureQuality, defaultAntiAliasing);
    const std::string stored = engine::PlayerPrefs::Get().GetString(ConfigKey(), defaults);
    std::string_view rest = stored;
    while (!rest.empty()) {
        // For the last pair `find` returns `npos`, and `substr` then takes the whole rest.
        const std::string_view pair = rest.substr(0, rest.find('&'));
        rest.remove_prefix(std::min(pair.size() + 1, rest.size()));
        const std::size_t equals = pair.find('=');
        if (equals == pair.npos) throw FormatException(Format("the player's settings have no value at \"{0}\"", pair));
        const auto level = Parse<std::int32_t>(pair.substr(equals + 1));
        for (const PlayerChoice& choice : playerChoices) {
            // "version" matches no entry and is passed over.
            if (choice.name == pair.substr(0, equals)) action(choice, level);
        }
    }
}

void GameSetting::LoadPlayerConfig() {
    Init();
    // The setters run as internal calls. Otherwise the first one would save all the fields while
    // the others still waited to be loaded.
    ForEachSavedLevel([this](const PlayerChoice& choice, std::int32_t level) { choice.apply(*this, level); });
}

// A player may change one setting before the others were first loaded. Saving it must not reset those.
void GameSetting::PrepareChange(bool internalCall) {
    if (internalCall || _setConfigCA) return;
    const FactoryBase* tables = CBus::Instance().FindFactory("ConfigFactory");
    // Without table data `Init` can't run yet, so the fields keep their values.
    if (tables == nullptr || !tables->hasData()) return;
    Init();
    // Fills the fields without applying them. The calling setter then overwrites its own field,
    // and its save writes a complete set.
    ForEachSavedLevel([this](const PlayerChoice& choice, std::int32_t level) { this->*choice.current = level; });
}

void GameSetting::SavePlayerConfig() {
    std::string text = "version=1";
    // Writes all the levels, not just the changed one, giving "version=1&fps=1&trainFps=1" and so
    // on.
    for (const PlayerChoice& choice : playerChoices) text += Format("&{0}={1}", choice.name, this->*choice.current);
    engine::PlayerPrefs::Get().SetString(ConfigKey(), text);
}

void GameSetting::Quit() { engine::Application::Get().Quit(); }

}  // namespace rail
