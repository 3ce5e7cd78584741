#pragma once

// The corner of the battle screen that shows the weather and the environments on the ground.

#include <cstdint>
#include <vector>

#include "base/containers/ordered_map.h"
#include "battle/buffs/listening.h"
#include "battle/view/widget_parts.h"
#include "records/weather_base_ca.h"

namespace rail::ui {
class UIImg;
}

namespace rail::battle {

// The icon of the two weathers, and up to four lines on what they do.
class WeatherDetails {
public:
    void Bind(ui::UIImg& icon, engine::Transform* lines);  // each child of `lines` has a picture and a text
    void Set(const WeatherBaseCA* weather, bool isNormal) { (isNormal ? _caNormal : _caSecond) = weather; }
    void Refresh() const;
    bool IsEmpty() const { return !_caNormal && !_caSecond; }

private:
    Ref<ui::UIImg> _icon;
    Ref<engine::Transform> _lines;
    Ref<const WeatherBaseCA> _caNormal, _caSecond;
};

// One icon for the weather and one for each kind of environment. A tap folds their descriptions in or out.
class BattleUIEnvironment final : public Object {
public:
    void Init(engine::Transform& environmentUI);
    void Destroy();

    void SetEnvironmentUIActive(bool isActive);
    void SetWeatherUIActive(bool isActive);
    void SetWeatherUIDetails(const WeatherBaseCA* ca, bool isNormal);  // null clears that slot
    void RefreshWeatherUIDetails();
    void OnEnvTrigger(std::int32_t envId, bool isShow);
    void onClickBtnIcon();

    bool isDesShow = false;
    bool isActiveEnvBtn = true;  // tutorials clear either to lock the button
    bool isActiveWeatherBtn = true;

private:
    struct envFVO {
        std::int32_t envId = 0;
        Ref<engine::GameObject> iconGo, desGo;
    };

    void AddEnvironmentUIDetails(std::int32_t envId);
    void RemoveEnvironmentUIDetails(std::int32_t envId);
    envFVO TakePair();
    void Fold(const engine::GameObject& description) const;

    Ref<engine::Transform> _iconParent, _desParent, _iconTemplate, _desTemplate;
    Ref<engine::Transform> _weatherIconParent, _weatherDesGroup, _weatherDesParent;
    WeatherDetails _weather;
    std::vector<envFVO> _usingEnvList, _waittingEnvList;
    OrderedMap<std::int32_t, std::int32_t> _envDic;  // how many of each are running
    BuffListeners _listeners;
};

// The weather alone, with a button for its details. The battle screen itself doesn't use it.
class BattleUIWeather final : public Object {
public:
    void Init(engine::Transform& weatherUI);

    void SetWeatherUIActive(bool isActive);
    void SetWeatherUIDetails(const WeatherBaseCA* ca, bool isNormal);
    void WeatherDetailButtonClick();
    void SetScale();  // from the design resolution to the screen's

    bool isActiveWeatherBtn = true;

private:
    Ref<engine::Transform> _root, _introduction;
    WeatherDetails _weather;
    bool _showWeatherDetail = false;
};

}  // namespace rail::battle
