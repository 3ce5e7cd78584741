/*
 * Shows the weather and the environments in force, with icons and descriptions that fold in and
 * out. WeatherDetails turns up to two weather records into one icon and a few lines, and both
 * widgets use it. BattleUIEnvironment also listens for environment events, counts each kind in
 * _envDic and moves its widgets between a list in use and a waiting list. Its isDesShow covers
 * weather and environments alike: a tap flips it, and it is cleared once neither is left. Init
 * must come first, as it finds the nodes that the other methods use.
 */
#include "battle/view/info/weather_widgets.h"

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text/label.h"
#include "records/battle_config_ca.h"
#include "records/environment_base_ca.h"
#include "records/weather_base_ca.h"
#include "records/weather_description_fvo.h"
#include "ui/components/ui_btn.h"
#include "ui/components/ui_img.h"
#include "ui/components/ui_txt.h"

namespace rail::battle {

namespace {

const EnvironmentBaseCA* FindEnvironment(std::int32_t id) {
    return FindCA<EnvironmentBaseCA>(*CBus::Instance().GetFactory("WeatherFactory"), id);
}

void WriteDescription(engine::Transform& root, std::string_view path, const String& text) {
    RequirePart<ui::UITxt>(RequireText(root, path).GetTransform()).SetText(text);
}

}  // namespace

void WeatherDetails::Bind(ui::UIImg& icon, engine::Transform* lines) {
    _icon = &icon;
    _lines = lines;
}

void WeatherDetails::Refresh() const {
    constexpr int mostLines = 4;
    // With no weather the old icon and lines stay as they were; the widgets hide them instead.
    if (IsEmpty()) return;
    // A pair has an icon of its own, named with the normal weather first: a path of "w/" with
    // "sun" and "rain" gives "w/sun_rain". Otherwise the normal weather's icon is used, or the
    // second's if that is alone.
    const bool hasBoth = _caNormal && _caSecond && Peers().config != nullptr;
    _icon->SetSprite(hasBoth ? String(Format("{0}{1}_{2}", Peers().config->combinedWeatherIconPath,
                                             _caNormal->combinePath, _caSecond->combinePath))
                             : (_caNormal ? _caNormal : _caSecond)->iconResUrl);

    // The pointers lead into the records' own lists and are used only within this call. The normal
    // weather's details come first.
    std::vector<const WeatherDescriptionFVO*> details;
    for (const WeatherBaseCA* weather : {_caNormal.Get(), _caSecond.Get()}) {
        if (weather == nullptr) continue;
        for (const WeatherDescriptionFVO& detail : weather->weatherDetailList) details.push_back(&detail);
    }
    // With 3 + 2 details and four lines, the fifth detail is dropped; with one detail, the other
    // three lines are hidden. Children past the fourth aren't touched.
    for (int i = 0; _lines && i < std::min(_lines->ChildCount(), mostLines); ++i) {
        engine::Transform& line = _lines->GetChild(i);
        line.Owner().SetActive(i < std::ssize(details));
        if (i >= std::ssize(details) || line.ChildCount() < 2) continue;
        const WeatherDescriptionFVO& detail = *details[static_cast<std::size_t>(i)];
        RequirePart<ui::UIImg>(line.GetChild(0)).SetSprite(detail.resUrl);
        WriteDescription(line.GetChild(1), {}, detail.text);
    }
}

void BattleUIEnvironment::Init(engine::Transform& environmentUI) {
    HOT_PATCH(BattleUIEnvironment, Init, environmentUI);
    _iconParent = &RequireNode(environmentUI, "Group_Icon/IconList");
    _desParent = &RequireNode(environmentUI, "DesList");
    _iconTemplate = &RequireNode(environmentUI, "Icon");
    _desTemplate = &RequireNode(environmentUI, "DesItem");
    _weatherIconParent = &RequireNode(environmentUI, "Group_Icon/WeatherIconList");
    _weatherDesGroup = &RequireNode(environmentUI, "Group_WeatherDes");
    _weatherDesParent = &RequireNode(*_weatherDesGroup, "WeatherDesList");
    _weather.Bind(RequirePart<ui::UIImg>(*_weatherIconParent, "Icon"), _weatherDesParent.Get());
    if (const engine::Transform* node = environmentUI.Find("Group_Icon/Btn_Click")) {
        if (auto* button = node->GetComponent<ui::UIBtn>()) {
            button->SetClickFunction([self = Ref<BattleUIEnvironment>(this)](ui::UIBtn*, const String&) {
                if (self) self->onClickBtnIcon();
            });
        }
    }
    _listeners.Add(Events::OnEnvTrigger.id, EventListener(*this, &BattleUIEnvironment::OnEnvTrigger));
    // Environments show their group themselves when one is added, while the weather group waits
    // for a call of SetWeatherUIActive.
    SetEnvironmentUIActive(false);
    SetWeatherUIActive(false);
}

void BattleUIEnvironment::Destroy() {
    HOT_PATCH(BattleUIEnvironment, Destroy);
    // Listening ends first, so that no event adds a pair while the lists are emptied. Waiting
    // pairs are destroyed as well as those in use.
    _listeners.RemoveAll();
    for (std::vector<envFVO>* pairs : {&_usingEnvList, &_waittingEnvList}) {
        for (const envFVO& pair : std::exchange(*pairs, {})) {
            DestroyWidget(pair.iconGo.Get());
            DestroyWidget(pair.desGo.Get());
        }
    }
    _envDic.Clear();
}

void BattleUIEnvironment::SetEnvironmentUIActive(bool isActive) {
    _iconParent->Owner().SetActive(isActive);
    _desParent->Owner().SetActive(isActive);
}

void BattleUIEnvironment::SetWeatherUIActive(bool isActive) {
    _weatherIconParent->Owner().SetActive(isActive);
    _weatherDesGroup->Owner().SetActive(isActive);
}

void BattleUIEnvironment::SetWeatherUIDetails(const WeatherBaseCA* ca, bool isNormal) {
    HOT_PATCH(BattleUIEnvironment, SetWeatherUIDetails, ca, isNormal);
    _weather.Set(ca, isNormal);
    RefreshWeatherUIDetails();
}

// Hides the group when both weathers are gone, but doesn't show it when one is set; that takes
// SetWeatherUIActive(true).
void BattleUIEnvironment::RefreshWeatherUIDetails() {
    HOT_PATCH(BattleUIEnvironment, RefreshWeatherUIDetails);
    if (_weather.IsEmpty()) {
        // The folding state goes back to closed only if no environment is using it either.
        if (_usingEnvList.empty()) isDesShow = false;
        return SetWeatherUIActive(false);
    }
    _weather.Refresh();
    Fold(_weatherDesParent->Owner());
}

// Environments of one kind share an icon, which is removed with the last of them.
void BattleUIEnvironment::OnEnvTrigger(std::int32_t envId, bool isShow) {
    HOT_PATCH(BattleUIEnvironment, OnEnvTrigger, envId, isShow);
    const EnvironmentBaseCA* record = FindEnvironment(envId);
    // These are turned away before the count, so _envDic holds only environments that get an icon.
    if (record == nullptr || !record->isTipTrigger) return;
    // Two starts and two ends give counts of 1, 2, 1 and 0: the icon is added at the first start
    // and removed at the last end. An end without a start stays at 0 and finds no pair to remove.
    const std::int32_t before = _envDic[envId];
    _envDic[envId] = isShow ? before + 1 : std::max(before - 1, 0);
    if (isShow && before == 0) AddEnvironmentUIDetails(envId);
    if (!isShow && before <= 1) RemoveEnvironmentUIDetails(envId);
}

void BattleUIEnvironment::AddEnvironmentUIDetails(std::int32_t envId) {
    SetEnvironmentUIActive(true);
    // The reference is good until _usingEnvList next changes, so nothing below may add or remove a
    // pair.
    envFVO& pair = _usingEnvList.emplace_back(TakePair());
    pair.envId = envId;
    pair.iconGo->SetActive(true);
    pair.desGo->SetActive(true);
    engine::Transform& description = pair.desGo->GetTransform();
    if (isDesShow) {
        Fold(*pair.desGo);
    } else {
        // A closed description is made invisible directly, since Fold would play its closing
        // animation.
        RequirePart<engine::CanvasGroup>(description).alpha = 0;
    }

    // OnEnvTrigger has already found this record; any new caller must check for it first.
    const EnvironmentBaseCA& record = *FindEnvironment(envId);
    RequirePart<ui::UIImg>(pair.iconGo->GetTransform()).SetSprite(record.environIconPath);
    RequirePart<ui::UIImg>(description, "icon").SetSprite(record.environIconPath);
    WriteDescription(description, "Name", record.environName);
    WriteDescription(description, "DesGroup/Txt", record.environDetail);
}

BattleUIEnvironment::envFVO BattleUIEnvironment::TakePair() {
    if (!_waittingEnvList.empty()) {
        // A pooled pair still has its last environment's ID, icon and texts, which the caller
        // overwrites.
        const envFVO pooled = _waittingEnvList.back();
        _waittingEnvList.pop_back();
        return pooled;
    }
    const auto copy = [](const engine::Transform& original, engine::Transform& parent) {
        engine::GameObject& made = engine::GameObject::Instantiate(original.Owner(), &parent);
        made.GetTransform().SetLocalScale({1, 1, 1});
        AdoptUIComponents(made);
        return &made;
    };
    return {.iconGo = copy(*_iconTemplate, *_iconParent), .desGo = copy(*_desTemplate, *_desParent)};
}

void BattleUIEnvironment::RemoveEnvironmentUIDetails(std::int32_t envId) {
    const auto shown = std::ranges::find(_usingEnvList, envId, &envFVO::envId);
    if (shown != _usingEnvList.end()) {
        shown->iconGo->SetActive(false);
        // The description isn't deactivated like the icon, so that the closing animation has an
        // active object to play on.
        if (isDesShow) PlayState(*shown->desGo, "DesItemDisappear");
        // Copied before the erase, which invalidates the iterator.
        _waittingEnvList.push_back(*shown);
        _usingEnvList.erase(shown);
    }
    if (!_usingEnvList.empty()) return;
    SetEnvironmentUIActive(false);
    if (_weather.IsEmpty()) isDesShow = false;
}

void BattleUIEnvironment::onClickBtnIcon() {
    HOT_PATCH(BattleUIEnvironment, onClickBtnIcon);
    // Either lock blocks the tap, as one button folds both kinds of description.
    if (!isActiveEnvBtn || !isActiveWeatherBtn) return;
    // Flipped before the loop, because Fold reads the new state.
    isDesShow = !isDesShow;
    for (const envFVO& pair : _usingEnvList) Fold(*pair.desGo);
    Fold(_weatherDesParent->Owner());
}

void BattleUIEnvironment::Fold(const engine::GameObject& description) const {
    PlayState(description, isDesShow ? "DesItemShow" : "DesItemDisappear");
}

void BattleUIWeather::Init(engine::Transform& weatherUI) {
    HOT_PATCH(BattleUIWeather, Init, weatherUI);
    _root = &weatherUI;
    // May be null: the details then have no lines, and the button flips only its flag.
    _introduction = weatherUI.Find("Introduce");
    _weather.Bind(RequirePart<ui::UIImg>(weatherUI, "Icon"), _introduction.Get());
    RequirePart<ui::UIBtn>(weatherUI, "Dianji")
        .SetClickFunction([self = Ref<BattleUIWeather>(this)](ui::UIBtn*, const String&) {
            if (self) self->WeatherDetailButtonClick();
        });
    SetWeatherUIActive(false);
}

void BattleUIWeather::SetWeatherUIActive(bool isActive) {
    if (_root) _root->Owner().SetActive(isActive);
}

void BattleUIWeather::SetWeatherUIDetails(const WeatherBaseCA* ca, bool isNormal) {
    HOT_PATCH(BattleUIWeather, SetWeatherUIDetails, ca, isNormal);
    _weather.Set(ca, isNormal);
    _weather.Refresh();
    if (_weather.IsEmpty()) SetWeatherUIActive(false);
}

void BattleUIWeather::WeatherDetailButtonClick() {
    HOT_PATCH(BattleUIWeather, WeatherDetailButtonClick);
    if (!isActiveWeatherBtn) return;
    _showWeatherDetail = !_showWeatherDetail;
    if (_introduction) _introduction->Owner().SetActive(_showWeatherDetail);
}

// Call it once per layout, as the position is scaled in place. With rates of 1.5 and 1.2, a
// position of (100, 50) becomes (150, 60), and both axes take the larger scale, 1.5, which keeps
// the proportions; a second call would move it to (225, 72).
void BattleUIWeather::SetScale() {
    HOT_PATCH(BattleUIWeather, SetScale);
    const GameSetting& screen = GameSetting::Instance();
    const engine::Vector3 at = _root->LocalPosition();
    const float scale = std::max(screen.screenWidthRate, screen.screenHeightRate);
    _root->SetLocalPosition({at.x * screen.screenWidthRate, at.y * screen.screenHeightRate, at.z});
    _root->SetLocalScale({scale, scale, _root->LocalScale().z});
}

}  // namespace rail::battle
