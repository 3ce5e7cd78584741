// Caches the game-wide settings from the config tables.

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "core/bus/cbus.h"
#include "core/bus/peers.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "data/manager/translate_config.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "records/battle_config_att_ctrl_fvo.h"
#include "records/damage_formula_constant_config.h"
#include "records/default_config.h"
#include "records/exp_config.h"
#include "records/guide_config.h"
#include "records/home_config.h"
#include "records/train_camera_config.h"
#include "records/train_config.h"
#include "records/ui_bgm_config.h"
#include "resources/loading/res_manager.h"

namespace rail {

namespace {

constexpr std::string_view textIcons = "TextIcon/Data/Icon_Data";

template <class T>
void Take(FactoryBase& factory, Ref<T>& config) {
    // decltype gets the type of ca() without creating a T. The reference is stripped because a
    // static member can't be named through a reference type.
    config = factory.Produce<T>(std::remove_reference_t<decltype(std::declval<T>().ca())>::recordId);
}

}  // namespace

// Runs the scripts in two steps around the generated registration: PropertyRegister comes last,
// and so can build on what the other two scripts and the bus have registered.
void DataManager::RegFactoryProperty() {
    HOT_PATCH(DataManager, RegFactoryProperty);
    engine::LuaEnvironment& scripts = _cbus->luaEnv();
    scripts.Require("FactoryRegister/FactoryRegister");
    scripts.Require("FactoryRegister/ModRegister");
    _cbus->RegFactoryProperties();
    scripts.Require("FactoryRegister/PropertyRegister");
}

void DataManager::LoadLanguage() {
    HOT_PATCH(DataManager, LoadLanguage);
    // The cast also gives null for a null pointer, so without a translator on the bus no language
    // is loaded.
    if (auto* languages = dynamic_cast<TableTranslator*>(_cbus->GetManager(TableTranslator::busName))) {
        constexpr bool useCache = true, lazyExpand = false;
        languages->LoadLanguage("readPlayerPrefs", useCache, lazyExpand);
    }
}

void DataManager::CreateDefaultConfig(bool useCache) {
    HOT_PATCH(DataManager, CreateDefaultConfig, useCache);
    // Only defaultConfig is tested, on behalf of the whole group. The reference is weak, so once a
    // script has destroyed that record, the next call fetches the group again even with
    // `useCache`.
    if (useCache && defaultConfig != nullptr) {
        engine::Log::Warning(
            "DataManager/CreateDefaultConfig::默认配置重复创建，可能在其他流程已创建过，跳过了此次操作");
        return;
    }
    FactoryBase& factory = *_cbus->GetFactory("ConfigFactory");
    Take(factory, defaultConfig);
    Take(factory, battleConfig);
    Take(factory, damageConfig);
    Take(factory, homeConfig);
    Take(factory, uiBgmConfig);
    Take(factory, roleExpConfig);
    Take(factory, guideConfig);
    Take(factory, translateConfig);
    Take(factory, trainConfig);
    Take(factory, trainCameraConfig);

    // These are copies, so a later change of a record reaches the settings only through another
    // call. One alphaTime serves for both opening and closing.
    GameSetting& setting = GameSetting::Instance();
    setting.uiOpenStartAlpha = static_cast<float>(defaultConfig->ca().startAlpha);
    setting.uiOpenTweenTime = setting.uiCloseTweenTime = static_cast<float>(defaultConfig->ca().alphaTime);
    setting.uiCloseEndAlpha = static_cast<float>(defaultConfig->ca().endAlpha);
    setting.uiTxtPerCharSpeed = static_cast<float>(battleConfig->ca().perCharSpeed);
    LoadTextIcons();
}

// The file is tab-separated: a header line, then key, number, x, y and size for each icon.
void DataManager::LoadTextIcons() {
    // Cleared before the early returns, so that no icons of an earlier load remain when the asset
    // is gone.
    textIconConfig.Clear();
    auto* resources = _cbus->Find<ResManager>();
    if (resources == nullptr) return;  // a server shows no texts
    const auto* asset = resources->GetRes<engine::TextAsset>(textIcons, nullptr);
    if (asset == nullptr) {
        engine::Log::Warning(Format("{0} is missing, so texts show no icons", textIcons));
        return;
    }
    std::string_view text = asset->Text();
    for (int number = 1; !text.empty(); ++number) {
        std::string_view line = text.substr(0, text.find('\n'));
        // The minimum covers a last line without a line break. From "ab\ncd" the first pass
        // removes 3 characters; the second would remove 3 of the remaining 2, and is held to 2.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        if (number == 1 || line.empty()) continue;
        std::string_view fields[5];
        for (std::string_view& field : fields) {
            // Missing fields come out empty, and what follows the fifth is ignored. A line "a\t1"
            // gives "a", "1" and three empty fields, so testing the last one is enough.
            field = line.substr(0, line.find('\t'));
            line.remove_prefix(std::min(field.size() + 1, line.size()));
        }
        if (fields[4].empty())
            throw FormatException(Format("{0} line {1} has fewer than five fields", textIcons, number));
        textIconConfig.Add(
            fields[0], {.x = Parse<float>(fields[2]), .y = Parse<float>(fields[3]), .size = Parse<float>(fields[4])});
    }
}

const BattleConfigAttCtrlFVO* DataManager::GetAttCtrlFVO(std::string_view type) const {
    // Null also before CreateDefaultConfig has run. Otherwise the result points into the record's
    // list, so it mustn't be kept after the record is replaced or destroyed.
    if (battleConfig == nullptr) return nullptr;
    const BattleConfigAttCtrlFVO* last = nullptr;  // a later row replaces an earlier one
    for (const BattleConfigAttCtrlFVO& row : battleConfig->ca().attCtrlList) {
        if (row.name.Text() == type) last = &row;
    }
    return last;
}

}  // namespace rail
