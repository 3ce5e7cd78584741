/*
 * Sets up the plot side of a test game: a plot manager, a table of plots and a table of
 * paragraphs, on top of the panels and files of PanelGame. The constructor registers the manager
 * and the tables before it calls InitParams, and fetches the Lua global last, because the manager
 * must exist by then.
 */
#pragma once

#include <string>
#include <string_view>
#include <utility>

#include "story/plot/plot_factory.h"
#include "story/plot/plot_manager.h"
#include "tests/ui/media_game.h"
#include "tests/ui/panel_game.h"

namespace rail::story {

// A game with a few plot records and two paragraphs. The Lua global `plots` is its plot manager.
class PlotGame : public ui::PanelGame {
public:
    // The list paragraph names its plots in its row; the script paragraph has none there.
    static constexpr int listParagraph = 20700001, scriptParagraph = 20700002;

    explicit PlotGame(const Sources& sources = {}) : PanelGame(sources) {
        CBus::Instance().RegManager(Make<PlotManager>());
        // Tests rely on these ids and names: 20601979 is reached as --1979, and 头像/乙/笑 is the key
        // under which a speaker's face is looked up.
        ui::MediaGame::AddTable("PlotFactory", Make<PlotFactory>(&tables::PlotFactory), R"(
            <item id="20601979" idCN="空文本"><mod>文本剧情</mod></item>
            <item id="20600001" idCN="问候"><mod>文本剧情</mod><contextList>
                <_item><speakerName>甲</speakerName><content>早</content></_item>
                <_item><speakerName>乙</speakerName><content>好</content></_item></contextList></item>
            <item id="20600002" idCN="登场"><mod>角色</mod><unitID>10000001</unitID></item>
            <item id="20600003" idCN="头像/乙/笑"><mod>切换表情</mod></item>
            <item id="20600004" idCN="界面"><mod>设置UI</mod></item>
            <item id="20600005" idCN="跳"><mod>跳跃命令</mod></item>)");
        ui::MediaGame::AddTable("ParagraphFactory", Make<FactoryBase>(&tables::ParagraphFactory), R"(
            <item id="20700001" idCN="list"><mod>段落</mod><plotList><_item><plotID>20600002</plotID></_item>
                <_item><plotID>20600001</plotID></_item><_item><plotID>20600005</plotID></_item></plotList></item>
            <item id="20700002" idCN="script"><mod>段落脚本</mod></item>)");
        CBus::Instance().InitParams();
        Lua(R"(plots = Game.CBus.Instance:GetManager("PlotManager"))");
    }

    static PlotManager& plots() { return CBus::Instance().Get<PlotManager>(); }
};

}  // namespace rail::story
