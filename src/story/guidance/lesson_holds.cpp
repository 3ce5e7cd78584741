/*
 * Releases what guidance orders still hold when the orders that would release it won't run.
 * `Collect` walks from a record through the records it refers to and fills a flat list without
 * duplicates. `GiveBack` compares the list of what is dropped with that of what remains, row by
 * row against the table `Kind::all`, and runs the release of a row found only among the dropped.
 * `GiveBackAll` runs the whole table without looking at records. Mixers need state of their own:
 * their fades are kept in `_fades` and undone from the newest to the oldest.
 */
#include "story/guidance/lesson_holds.h"

#include <algorithm>
#include <array>
#include <string_view>
#include <utility>

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/screen/battle_ui.h"
#include "core/bus/cbus.h"
#include "records/guildance_ca.h"
#include "records/guildance_order_fvo.h"
#include "records/order_create_guildance_ca.h"
#include "records/order_list_ca.h"
#include "records/order_list_fvo.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/peers.h"
#include "ui/components/panel_guide.h"

namespace rail::story {

using battle::BattleUI;

// What may be held, and the kinds of the orders that take it or give it back.
struct LessonHolds::Kind {
    std::array<std::string_view, 4> orders;
    void (*onScreen)(BattleUI&) = nullptr;
    void (*elsewhere)(GuildanceManager&) = nullptr;

    // One matching record is enough, and it doesn't matter whether that order takes the hold or
    // gives it back, since both kinds stand in the same row.
    bool IsIn(const Records& records) const {
        return std::ranges::any_of(
            records, [&](const CABase* record) { return std::ranges::count(orders, record->mod.View()) > 0; });
    }
    // Without a screen only `onScreen` is skipped; `elsewhere` still runs, so its callbacks have
    // to check for themselves whatever may be absent.
    void GiveBack(GuildanceManager& manager) const {
        BattleUI* screen = CBus::Instance().IsClearing ? nullptr : FindBattleUI();  // its objects may be gone
        if (onScreen != nullptr && screen != nullptr) onScreen(*screen);
        if (elsewhere != nullptr) elsewhere(manager);
    }

    // Only declared here, because an array of `Kind` needs the complete type.
    static const std::array<Kind, 11> all;
};

// `GiveBackAll` and `GiveBack` go through the rows from top to bottom. The lambdas capture
// nothing, which lets them convert to the plain function pointers.
const std::array<LessonHolds::Kind, 11> LessonHolds::Kind::all = {{
    {.orders = {"暂停游戏", "取消暂停"}, .elsewhere = [](GuildanceManager& manager) { manager.PauseGame(false); }},
    {.orders = {"禁卡牌", "解禁卡牌"}, .onScreen = [](BattleUI& screen) { screen.SetCardEnable(); }},
    {.orders = {"选指定卡"}, .onScreen = [](BattleUI& screen) { screen.SetGiudeChooseCardId(-1); }},
    {.orders = {"控制系统发牌"},
     .elsewhere =
         [](GuildanceManager&) {
             if (battle::Peers().control != nullptr) battle::Peers().control->ControlDrawCard(false);
         }},
    {.orders = {"全屏变暗", "全屏变暗指定卡牌", "指定UI高亮", "全屏正常"},
     .onScreen = [](BattleUI& screen) { screen.SetScreenNormal(); }},
    {.orders = {"禁用点击", "解禁点击"},
     .elsewhere =
         [](GuildanceManager& manager) {
             // The entry is cleared under the same manager for which `OrderClickForbid` sets it.
             if (auto* guide = CBus::Instance().Find<ui::PanelGuide>()) guide->clickForbidders.Set(manager, false);
         }},
    {.orders = {"展示暂停按钮"},
     .onScreen = [](BattleUI& screen) { screen.SetBtnState(true, true, true, true, true, true); }},
    {.orders = {"显示提示框", "隐藏提示框"}, .onScreen = [](BattleUI& screen) { screen.HideTips(true); }},
    {.orders = {"显示手势", "隐藏手势"}, .onScreen = [](BattleUI& screen) { screen.SetFingerHide(); }},
    {.orders = {"拖拽提示", "点击提示"},
     .onScreen =
         [](BattleUI& screen) {
             // Both hints share this row, so dropping an order for either of them hides both.
             screen.DragFinger(false, 0, 0, 0, 0);
             screen.ClickTip(false, false, 0, 0);
         }},
    {.orders = {"设置混音器"}, .elsewhere = [](GuildanceManager& manager) { manager.holds.RestoreMixers(); }},
}};

// Goes depth first and adds a record before its children. If A leads to B and B back to A, the
// second A is already in `found` and the recursion stops. Calls with the same `found` add up to
// one list.
void LessonHolds::Collect(const CABase* record, Records& found) {
    if (record == nullptr || std::ranges::count(found, record) > 0) return;
    found.push_back(record);
    if (const auto* guidance = dynamic_cast<const GuildanceCA*>(record)) {
        for (const GuildanceOrderFVO& row : guidance->orderList) Collect(row.orderID.GetCA(), found);
    } else if (const auto* list = dynamic_cast<const OrderListCA*>(record)) {
        for (const OrderListFVO& row : list->orderList) Collect(row.orderID.GetCA(), found);
    } else if (const auto* creation = dynamic_cast<const OrderCreateGuildanceCA*>(record)) {
        Collect(creation->guildanceID.GetCA(), found);
    }
}

// If a dropped order forbids clicks and a remaining one would release them, the row is in both
// lists and the lock stays for that order to lift. If no remaining record is of either kind, it is
// lifted here.
void LessonHolds::GiveBack(GuildanceManager& manager, const Records& dropped, const Records& remaining) {
    for (const Kind& kind : Kind::all) {
        if (kind.IsIn(dropped) && !kind.IsIn(remaining)) kind.GiveBack(manager);
    }
}

// Runs each release even if nothing is held, so a new row's callbacks must tolerate that.
void LessonHolds::GiveBackAll(GuildanceManager& manager) {
    for (const Kind& kind : Kind::all) kind.GiveBack(manager);
}

// The list is emptied first, so a second call finds nothing to undo.
void LessonHolds::RestoreMixers() {
    const std::vector<MixerFade> fades = std::exchange(_fades, {});
    // With two fades of one parameter, from 0 to -20 and then to -40, `before` is 0 and -20. Going
    // backwards writes -20, then 0, the value before both; going forwards would leave -20.
    for (auto each = fades.rbegin(); each != fades.rend(); ++each) {
        // The fade has to stop first, or its next step would overwrite the restored value.
        each->fade->Kill();
        each->mixer->SetFloat(each->parameter, each->before);
    }
}

}  // namespace rail::story
