#include "app/commands/table_command.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/assets/bundle_file.h"
#include "engine/platform/files.h"
#include "records/item_ca.h"
#include "records/level_bg_fvo.h"
#include "records/level_ca.h"
#include "records/set_config_ca.h"
#include "records/set_resolution_fvo.h"
#include "tests/core/started_game.h"
#include "tests/damage.h"

namespace rail {
namespace {

class SampleTablesTest : public testing::TestWithParam<const char*> {};

TEST_P(SampleTablesTest, TheGameRunsWithXmlAndBinaryTables) {
    StartedGame game;
    const std::string binaryTables = game.packaged / "BinaryConfig";
    std::filesystem::remove_all(binaryTables);
    if (GetParam() == std::string_view("bin")) {
        ConvertTables(engine::Application::Get().dataPath + "/GameRes/Config", binaryTables);
    }
    GameSetting::Instance().SetFactoryDataType(GetParam());
    const CBus& bus = game.Start();
    EXPECT_EQ(bus.currentScene, "Login");
    EXPECT_EQ(bus.GetFactory("ItemFactory")->GetCA<ItemCA>("站台票").id, 11400002);
    EXPECT_EQ(static_cast<SetConfigCA*>(bus.GetCA(99900012))->resolutionList[1].height, 640);
    EXPECT_EQ(bus.GetCA(98000000)->GetValue("tons"), Value(40)) << "a column that only scripts know";
    EXPECT_EQ(static_cast<LevelCA*>(bus.GetCA(20100001))->bgIdList[0].id.id, 20000001) << "an item's own id";
    EXPECT_EQ(game.faults, "") << "a missing binary table would be one";
}

INSTANTIATE_TEST_SUITE_P(Both, SampleTablesTest, testing::Values("xml", "bin"));

// Converting those tables must fail with one line for each mistake, which has both texts.
class TableMistakes : public testing::Test {
protected:
    void Write(const char* name, std::string_view rows, const char* folder = "Tables") const {
        FileTool::Write(game.packaged / Format("{0}/{1}", folder, name),
                        Format("<root><items>\n{0}\n</items></root>", rows));
    }
    void ExpectMistakes(std::span<const std::pair<const char*, const char*>> mistakes,
                        const std::string& updatedPackage = "") const {
        try {
            ConvertTables(game.packaged / "Tables", game.packaged / "BinaryConfig", updatedPackage);
            FAIL();
        } catch (const Exception& error) {
            const std::string all = warnings + error.Message();
            const std::vector<std::string_view> lines = Split(all, "\n");
            EXPECT_EQ(lines.size(), mistakes.size() + 1) << all;
            for (const auto& [place, expected] : mistakes) {
                const auto names = [place = place, expected = expected](std::string_view line) {
                    return line.find(place) != line.npos && line.find(expected) != line.npos;
                };
                EXPECT_TRUE(std::ranges::any_of(lines, names)) << place << "\n" << all;
            }
        }
    }

    const StartedGame game;
    std::string warnings;

private:
    const engine::LogSubscription _log = engine::Log::Subscribe([this](const engine::LogLine& line) {
        if (line.level == engine::LogLevel::Warning) warnings += line.text + "\n";
    });
};

TEST_F(TableMistakes, OfCellsAndIdsAreNamed) {
    Write("ItemFactory.xml",
          "<item id='11400001'><mod>基础道具</mod><quality>Whit</quality><viewId>11500009</viewId></item>\n"
          "<item id='11400001'><mod>基础道县</mod><viewId>11400001</viewId></item>\n"
          "<item id='11500002'><mod>可使用道具</mod><numRequired>two</numRequired><colour>red</colour></item>");
    Write("ItemViewFactory.xml",
          "<item id='11500001'><mod>基础道具视图</mod><iconUrl>UI/Icon/Common/Coin</iconUrl></item>");
    FileTool::Write(game.packaged / "Res/UI/Icon/Common/Gem.png", "");  // the last packing still had the coin
    const std::pair<const char*, const char*> mistakes[] = {
        {"ItemViewFactory.xml:2, iconUrl: \"UI/Icon/Common/Coin\"", "there is no such asset"},
        {"ItemFactory.xml:2, quality: \"Whit\"", "did you mean \"White\"?"},
        {"ItemFactory.xml:2, viewId: \"11500009\"", "there is no such row"},
        {"ItemFactory.xml:3, item 11400001: its mod is \"基础道县\"", "did you mean \"基础道具\"?"},
        {"ItemFactory.xml:3, item: the id 11400001 is taken by", "ItemFactory.xml:2"},
        {"ItemFactory.xml:4, item: the id 11500002", "belongs to ItemViewFactory"},
        {"ItemFactory.xml:4, numRequired: \"two\"", "expected a whole number"},
        {"ItemFactory.xml:4, colour", "no column has this name"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, DoNotHideThoseOfOtherFiles) {
    Write("NobodysTable.xml", "");
    Write("ItemViewFactory.xml", "<item>");
    Write("ItemFactory.xml",
          "<item id='11400001'><mod>基础道具</mod><viewId>11500001</viewId><quality>Whit</quality></item>");
    const std::pair<const char*, const char*> mistakes[] = {
        {"NobodysTable.xml", "no table matches"},
        {"ItemViewFactory.xml, line 3", ""},
        {"ItemFactory.xml:2, quality", "did you mean \"White\"?"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, ThatLoseColumnsOrRowsAreNamed) {
    Write("ItemViewFactory.xml",
          "<item id='11500001'><!-- the ticket -><mod>基础道具视图</mod><!-- its view --></item>");
    Write("TagFactory.xml", "<item id='12600001'><mod>\xB1\xEA\xC7\xA9</mod></item>");
    Write("BuffFactory.xml",
          "<item id='10400001'><mod>BUFF树</mod><treeRoot><_item><targetType>Owner</targetType></_item>\n"
          "<_item/><_item/><_item><targetType>Target</targetType></_item></treeRoot></item>\n"
          "<item id='10400002'><mod>BUFF树</mod><treeRoot><_item/><_item><targetType>Owner</targetType></_item>\n"
          "<_item><targetType>Owner</targetType></_item><_item/><_item/><_item/></treeRoot></item>\n"
          "</items><item id='10400003'><mod>伤害</mod></item><items>");
    Write("HomeCharacterFactory.xml",
          "<item id='70000001'><mod>角色</mod><moveSpeed>0,05</moveSpeed><moveSpeedY>1,024.5</moveSpeedY>"
          "<trainmanTree>-1</trainmanTree><aiTree>life:Rest:1</aiTree><catchTree>Life:Rset</catchTree></item>");
    FileTool::Write(game.packaged / "Res/AI/Life.txt", R"({"trees": [{"name": "Rest"}]})");
    const std::pair<const char*, const char*> mistakes[] = {
        {"ItemViewFactory.xml:2", "expected its end \"-->\""},
        {"TagFactory.xml", "expected UTF-8"},
        {"BuffFactory.xml:3, _item", "the tree has ended"},
        {"BuffFactory.xml:6, item", "outside of <items>"},
        {"BuffFactory.xml:6, items", "outside of <items>"},
        {"HomeCharacterFactory.xml:2, moveSpeed: \"0,05\"", "expected a number like 0.5"},
        {"HomeCharacterFactory.xml:2, catchTree: \"Life:Rset\"", "did you mean \"Life:Rest\"?"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, ThatTheBattleWouldIgnoreAreNamed) {
    Write("UnitStateFactory.xml",
          "<item id='10200001' idCN='Strike'><mod>基础状态</mod><totalFrame>40</totalFrame>\n"
          "<soundList><_item><triggerFrame>40</triggerFrame></_item>\n"
          "<_item><triggerFrame>41</triggerFrame></_item></soundList></item>\n"
          "<item id='10200002' idCN='Strike'><mod>基础状态</mod></item>");
    Write("SkillFactory.xml",
          "<item id='12300001'><mod>主动技能</mod><skillParamList><_item><skillRateA_SN>1</skillRateA_SN></_item>\n"
          "<_item></_item>\n"
          "<item><skillRateA_SN>1</skillRateA_SN></item></skillParamList></item>");
    Write("UnitFactory.xml",
          "<item id='10000001'><mod>召唤物</mod><passiveSkillList><_item><skillId>12300001</skillId></_item>\n"
          "</passiveSkillList></item>\n"
          "<item id='10000002'><mod>系统单位</mod></item>\n"
          "<item id='10000003'><mod>召唤物</mod><viewId>11000001</viewId></item>");  // of a table that isn't here
    Write("UnitActionFactory.xml", "<item id='10100001'><mod>基础动作</mod></item>");
    const std::pair<const char*, const char*> mistakes[] = {
        {"UnitStateFactory.xml:4, triggerFrame: \"41\"", "the state ends at frame 40"},
        {"UnitStateFactory.xml:5, item 10200002: the idCN \"Strike\"", "is taken by line 2"},
        {"SkillFactory.xml:3, _item", "has no skillRateA_SN"},
        {"SkillFactory.xml:4, item", "a list has only items <_item>"},
        {"UnitFactory.xml:2, skillId: \"12300001\"", "expected a passive one"},
        {"UnitFactory.xml:2, item", "nobody sees the unit"},
        {"UnitActionFactory.xml:2, item", "does nothing"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, OfTutorialsAreNamed) {
    Write("GuildanceOrderFactory.xml",
          "<item id='20500001'><mod>命令列表</mod><orderList><_item/></orderList></item>\n"
          "<item id='20500002'><mod>创建引导</mod></item>\n"
          "<item id='20500003'><mod>显示提示框</mod></item>\n"
          "<item id='20500004'><mod>指定UI高亮</mod><nodeName>CardArea/BtnRefrsh</nodeName></item>\n"
          "<item id='20500005'><mod>点击提示</mod><panelName>Bag</panelName><nodeName>Btn_Back</nodeName></item>\n"
          "<item id='20500006'><mod>点击提示</mod><panelName>Bga</panelName><nodeName>Btn_Back</nodeName></item>\n"
          "<item id='20500007'><mod>设置场景对象</mod><parentName>Tunnel(Clone)</parentName><name>Pilar</name></item>");
    Write("GuideFactory.xml",
          "<item id='20900001'><mod>引导</mod><triggerPanelName>UI/Bag/Bag#UI/Bag/Bga</triggerPanelName></item>");
    Write(
        "GuideOrderFactory.xml",
        "<item id='98100001'><mod>点击按钮</mod><panel>UI/Bag/Bag</panel><handler>Bag_Btn_Bak_Click</handler></item>\n"
        "<item id='98100002'><mod>等待动画</mod><key>item shon</key></item>");
    const std::pair<const char*, const char*> mistakes[] = {
        {"GuildanceOrderFactory.xml:2, _item: 命令列表 has no orderID", "expected the id of a row of Guild"},
        {"GuildanceOrderFactory.xml:3, item: 创建引导 has no guildanceID",
         "expected the id of a row of GuildanceFactory"},
        {"GuildanceOrderFactory.xml:5, nodeName", "did you mean \"CardArea/BtnRefresh\"?"},
        {"GuildanceOrderFactory.xml:7, panelName: \"Bga\"", "expected a panel"},
        {"GuideFactory.xml:2, triggerPanelName: \"UI/Bag/Bga\"", "did you mean \"UI/Bag/Bag\"?"},
        {"GuideOrderFactory.xml:2, handler", "did you mean \"Bag_Btn_Back_Click\"?"},
        {"GuideOrderFactory.xml:3, key", "did you mean \"item shown\"?"},
        {"GuildanceOrderFactory.xml:8, name: no scene", "did you mean \"Pillar\"?"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, OfStoryScriptsAreNamed) {
    Write("ParagraphFactory.xml", "<item id='20700001'><mod>段落脚本</mod><path>Story/Slips</path></item>");
    Write("PlotFactory.xml",
          "<item id='20600001' idCN='震动'><mod>震动</mod></item>\n"
          "<item id='20600002' idCN='立绘状态'><mod>立绘状态</mod></item>\n"
          "<item id='20600003' idCN='按钮'><mod>复选框按钮回调</mod></item>\n"
          "<item id='20600004' idCN='开关'><mod>设置遮罩与背景</mod></item>");
    FileTool::Write(game.packaged / "Res/Story/Slips.txt",
                    "\xEF\xBB\xBF[剧本]\n--震动动\n--立绘状态\n位置(0~6) = two\n状态 = Darkn\n状太 = Darken\nstatus = "
                    "Darken\n--7\n--2\nindx = 1\n--按钮\ncallBackName = Bag_Btn_Bak_Click\nprefabName = UIBag\n"
                    "\n--按钮\nprefabName = UIBagg\ncallBackName = Bag_Btn_Back_Click\n"
                    "--开关\n激活遮罩 = 1\n激活背景 = FALSE\n[/剧本]");
    const std::pair<const char*, const char*> mistakes[] = {
        {"Slips.txt:2: there is no command", "did you mean \"震动\"?"},
        {"Slips.txt:4: 位置(0~6): \"two\"", "expected a whole number"},
        {"Slips.txt:5: 状态: \"Darkn\"", "did you mean \"Darken\"?"},
        {"Slips.txt:8: there is no command \"7\"", ""},
        {"Slips.txt:10: the command has no field \"indx\"", "did you mean \"index\"?"},
        {"Slips.txt:12: \"Bag_Btn_Bak_Click\"", "did you mean \"Bag_Btn_Back_Click\"?"},
        {"Slips.txt:16: \"UIBagg\"", "did you mean \"UIBag\"?"},
        {"Slips.txt:20: 激活背景: \"FALSE\"", "expected true or false"},
        {"Slips.txt:6: the command has no field \"状太\"", "did you mean \"状态\"?"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, OfSectionsAndJumpsInStoriesAreNamed) {
    Write("ParagraphFactory.xml",
          "<item id='20700001'><mod>段落脚本</mod><path>Story/Slips</path></item>\n"
          "<item id='20700002'><mod>段落脚本</mod><path>Story/Slips</path><pattern>Cole</pattern></item>");
    Write("PlotFactory.xml",
          "<item id='20601979' idCN='对白'><mod>文本剧情</mod></item>\n"
          "<item id='20600001' idCN='选择'><mod>复选框</mod></item>\n"
          "<item id='20600002' idCN='跳跃'><mod>跳跃命令</mod></item>");
    FileTool::Write(game.packaged / "Res/Story/Slips.txt",
                    "[剧本]\n--文本\nAda: Hello\nAda :: Hello\nvoice 3\n"
                    "--选择\n默认文本1 = Coal\n段落1 = this\n标签1 = Coall\n默认文本2 = Apples\n标签2 = Coal\n"
                    "--跳跃\n插入段落 = this\n插入标签 =\nAda :: Hello\n[/剧木]\n[Coal]\nA note\n--文本\nAda :: Coal\n"
                    "[Tea]\n--文本\n[Ada] :: With [b]much[/b] milk [laughs]\n[/Tea]");
    const std::pair<const char*, const char*> mistakes[] = {
        {"ParagraphFactory.xml:3, item", "has no section [Cole]; did you mean \"Coal\"?"},
        {"Slips.txt:3: \"Ada: Hello\"", "nor a spoken line"},
        {"Slips.txt:5: \"voice 3\"", "neither a field"},
        {"Slips.txt:9: \"Coall\"", "did you mean \"Coal\"?"},
        {"Slips.txt:10: the option \"Apples\"", "leads nowhere"},
        {"Slips.txt:11: the section \"Coal\"", "needs a paragraph"},
        {"Slips.txt:13: the jump", "needs a section"},
        {"Slips.txt:15:", "only the command 文本 has spoken lines"},
        {"Slips.txt:1: [剧本]", "has no end mark [/剧本]"},
        {"Slips.txt:17: [Coal]", "has no end mark"},
        {"Slips.txt:18:", "skips what stands before the first command"},
    };
    ExpectMistakes(mistakes);
}

TEST_F(TableMistakes, OfAnUpdateAreNamedAmongThePackagedTables) {
    engine::Application::Get().dataPath = game.packaged.path;
    FileTool::Write(game.packaged / "GameRes/Res/Icon/Coin.png", "");
    Write("ItemFactory.xml",
          "<item id='11400001'><mod>基础道具</mod><viewId>11500001</viewId></item>\n"
          "<item id='11400002'><mod>基础道具</mod><viewId>11500002</viewId></item>\n"
          "<item id='11400003'><mod>基础道具</mod><viewId>11500009</viewId><colour>red</colour></item>",
          "GameRes/Config");
    Write("ItemViewFactory.xml",
          "<item id='11500001'><mod>基础道具视图</mod></item>\n<item id='11500002'><mod>基础道具视图</mod></item>",
          "GameRes/Config");

    engine::WriteBundle(
        game.packaged / "Asset/news",
        {.name = "news", .files = {{.path = "Icon/Medal.png", .classNames = {"Engine.Sprite"}, .bytes = ""}}});
    FileTool::Write(game.packaged / "Script/FactoryRegister/PropertyRegister.lua",
                    "Game.CBus.Instance:GetFactory('ItemViewFactory'):RegPropertyOutside('', 'shine', 'Int', '')");
    Write("ItemViewFactory.xml",
          "<item id='11500001'><mod>基础道具视图</mod><iconUrl>Icon/Coin</iconUrl><shine>1</shine></item>\n"
          "<item id='11500003'><mod>基础道具视图</mod><iconUrl>Icon/Medal</iconUrl><shine>much</shine></item>\n"
          "<item id='11500004'><mod>基础道具视图</mod><iconUrl>Icon/Meddal</iconUrl></item>");
    const std::pair<const char*, const char*> mistakes[] = {
        {"GameRes/Config/ItemFactory.xml:3, viewId: \"11500002\"", "there is no such row"},
        {"Tables/ItemViewFactory.xml:3, shine: \"much\"", "expected a whole number"},
        {"Tables/ItemViewFactory.xml:4, iconUrl: \"Icon/Meddal\"", "did you mean \"Icon/Medal\"?"},
    };
    ExpectMistakes(mistakes, game.packaged.path);
}

TEST_F(TableMistakes, OfTranslationsAreNamed) {
    const std::string texts = game.packaged / "ConfigLanguage.xml";
    const auto translate = [&](std::string_view rows) {
        FileTool::Write(texts, Format("<texts><ItemFactory>\n{0}\n</ItemFactory></texts>", rows));
        ConvertTables(texts, game.packaged / "ConfigLanguage.bin");
    };
    EXPECT_NO_THROW(translate("<name zh='票'>Ticket</name><des zh='票'>A ticket</des>\n<nam zh='票'>Ticket</nam>"));
    EXPECT_TRUE(warnings.ends_with(
        "ConfigLanguage.xml:3, nam: ItemFactory has no translated column of this name; did you mean \"name\"?\n"))
        << warnings;
    try {
        translate("<name zh='票'>Ticket</name>\n<name zh='票'>Pass</name>");
        FAIL();
    } catch (const Exception& error) {
        EXPECT_TRUE(error.Message().ends_with("ConfigLanguage.xml:3, name: \"票\" is translated twice"));
    }
}

TEST(TableCommandFuzz, ADamagedBinaryTableIsAnError) {
    const StartedGame game;
    Damage damage(*FileTool::Read(game.packaged / "BinaryConfig/ItemFactory.bin"));
    for (int i = 0; i < 300; ++i) {
        engine::Files::Write(game.packaged / "damaged.bin", damage.Next(), engine::Files::Flush::Later);
        try {
            ConvertTables(game.packaged / "damaged.bin", game.packaged / "damaged.xml");
        } catch (const Exception&) {
        }
    }
}

TEST(TableCommand, FailsWithoutTablesAndWhereItCannotWrite) {
    const auto run = [](std::string from, std::string to) {
        char* const arguments[] = {from.data(), to.data()};
        return RunTableCommand(arguments);
    };
    EXPECT_EQ(run("content/GameRes/Config", "/proc/tables"), 1);
    EXPECT_EQ(run("content/GameRes", "/proc/tables"), 1);
}

}  // namespace
}  // namespace rail
