/*
 * Fills the level's clock, wave counter and core buff view. The clock and the wave remember what
 * they last showed and skip equal values, so they can be fed in every step; Init clears that
 * memory and both maxima, so the maxima must be set after it. The core buff view stays hidden
 * until InitCoreBuffView, which reads its icon and texts from script tables, while RefreshCount
 * only rewrites the count.
 */
#include "battle/view/info/level_displays.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/conversion.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level.h"
#include "battle/levels/level_manager.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "engine/lua/value.h"
#include "engine/ui/text/label.h"
#include "records/level_ca.h"
#include "ui/components/ui_img.h"

namespace rail::battle {

namespace {

// Null when the scripts have no such record or column.
String ScriptColumn(std::string_view factory, std::int32_t id, std::string_view column) {
    const LuaManager* lua = Peers().lua;
    // A missing manager, function or record all end as a null record, so callers need no checks of
    // their own.
    const Shared<engine::LuaTable> record = lua == nullptr || !lua->GetCA ? nullptr : lua->GetCA(id, String(factory));
    const Value value = record ? record->Get(column) : Value();
    return value.IsNull() || value.IsUndefined() ? String() : TextOf(value);
}

}  // namespace

void TimerAndWave::Init(engine::Transform& transform) {
    *this = {};
    _timer = &RequireText(transform, "Countdown");
    _wave = &RequireText(transform, "Img_Wave/Txt_Wave");
}

void TimerAndWave::SetWaveMax(std::int32_t waves) {
    _waveMax = waves;
    // The text contains the maximum, so the same wave must be written again: "3" may have to
    // become "3/5".
    _shownWave = -1;
}

void TimerAndWave::SetTime(std::int32_t time) {
    // With a maximum of 1600, time 100 leaves 1500 frames, which at a frame time of 0.05 are 75
    // seconds, shown as 01:15. Past the maximum it stays at 0.
    const std::int32_t frames = _timeMax < 1 ? time : std::max(_timeMax - time, 0);
    const auto seconds = static_cast<std::int64_t>(static_cast<float>(frames) * GameSetting::Instance().frameTime);
    if (std::exchange(_shownSeconds, seconds) != seconds)
        _timer->SetText(Format("{0:00}:{1:00}", seconds / 60 % 60, seconds % 60));
}

void TimerAndWave::SetWave(std::int32_t wave) {
    if (std::exchange(_shownWave, wave) == wave) return;
    // A wave beyond the maximum is held at it, so wave 6 of 5 reads 5/5.
    _wave->SetText(_waveMax < 1 ? ToText(wave) : Format("{0}/{1}", std::min(wave, _waveMax), _waveMax));
}

void BattleUICoreBuff::Init(engine::Transform& tf) {
    _root = &tf;
    _buffCountItem = &RequireNode(tf, "BattleBuffCount");
    tf.Owner().SetActive(false);
}

void BattleUICoreBuff::InitCoreBuffView() {
    _root->Owner().SetActive(true);
    const std::int32_t id = Peers().levels->currentLevel->ca().levelCoreId.id;
    if (id < 1) return;
    RequirePart<ui::UIImg>(*_buffCountItem, "Icon").SetSprite(ScriptColumn("EnginrCoreFactory", id, "coreIconPath"));
    for (const auto& [column, child] : {std::pair{"battleNum", "Buff"}, std::pair{"battleName", "LevelName"}}) {
        // The column holds the id of a text, not the text itself, hence the second lookup. Without
        // a readable id the label keeps what it has.
        const std::int32_t textId = TryParse<std::int32_t>(ScriptColumn("EnginrCoreFactory", id, column)).value_or(-1);
        if (textId != -1) SetText(child, ScriptColumn("TextFactory", textId, "text"));
    }
    SetText("Count", "0");
}

void BattleUICoreBuff::RefreshCount() { SetText("Count", Peers().levels->currentLevel->GetCoreBuffStr()); }

void BattleUICoreBuff::SetText(std::string_view child, const String& text) {
    RequireText(*_buffCountItem, child).SetText(text);
}

}  // namespace rail::battle
