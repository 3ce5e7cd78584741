/*
 * Checks what records compute from their own columns once they are read, and which resources they
 * ask to have loaded before a battle. Table turns a kind name and a few XML elements into one
 * record, and ReadAndInit then runs Init, which derives numbers, colours and sorted lists from the
 * raw columns. The snow test skips Init because it looks at a plain column. The last test passes
 * records to a PreloadCollector and inspects its two lists, preload and prewarm.
 */
#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "records/battle_config_ca.h"
#include "records/buff_dot_ca.h"
#include "records/buff_sustain_level_effect_fvo.h"
#include "records/item_ca.h"
#include "records/map_session_ca.h"
#include "records/road_effect_fvo.h"
#include "records/spine_effect_ca.h"
#include "records/train_road_msg_ca.h"
#include "records/unit_action_ca.h"
#include "records/weather_snow_ca.h"
#include "records/weather_snow_fvo.h"
#include "resources/preload/preload_collector.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

// Read alone leaves the derived fields unset, so Init has to follow it. The returned pointer owns
// the record; in a call such as ReadAndInit(...)->qualityInt the record lives until the end of
// that statement.
template <class T>
std::unique_ptr<T> ReadAndInit(Table& table, std::string_view kind, const std::string& columns) {
    auto record = table.Read<T>(kind, columns);
    record->Init();
    return record;
}

TEST(RecordInit, ComputesFieldsFromOthers) {
    Table items(tables::ItemFactory);
    EXPECT_EQ(ReadAndInit<ItemCA>(items, "基础道具", "<quality>Golden</quality>")->qualityInt, 4);
    // A quality of Pink gives 0 without an error, whereas the action level Loud below throws.
    EXPECT_EQ(ReadAndInit<ItemCA>(items, "基础道具", "<quality>Pink</quality>")->qualityInt, 0);

    Table actions(tables::UnitActionFactory);
    EXPECT_EQ(ReadAndInit<UnitActionCA>(actions, "基础动作", "<actionLevel>Hit</actionLevel>")->actionLevelInt, 40);
    EXPECT_THROW(ReadAndInit<UnitActionCA>(actions, "基础动作", "<actionLevel>Loud</actionLevel>"), ArgumentException);

    Table sessions(tables::MapSessionFactory);
    // The text is split at commas and counted from 0: part 1 is cameraPosY (-2.5), part 2 is
    // cameraPosZ, where "x" falls back to 0, and part 3 is cameraRotX (40). There is no part 4, so
    // cameraRotY is 0 too.
    const auto session = ReadAndInit<MapSessionCA>(sessions, "空场景", "<cameraData>1,-2.5,x,40</cameraData>");
    EXPECT_EQ(session->cameraPosY, -2.5f);
    EXPECT_EQ(session->cameraPosZ, 0);
    EXPECT_EQ(session->cameraRotX, 40);
    EXPECT_EQ(session->cameraRotY, 0);
}

TEST(RecordInit, ParsesHandTypedColours) {
    Table roads(tables::TrainRoadMsgFactory);
    // The first colour mixes a full-width comma with a plain one, and both must separate. A part
    // that is no number, like the x in "12,x", becomes 0.
    const auto road = ReadAndInit<TrainRoadMsgCA>(
        roads, "TrainRoadMsgCA",
        "<skyColorStr>255，128,0</skyColorStr><equatorColorStr>12,x</equatorColorStr>"
        "<waterColorFarStr>10.5,51,255</waterColorFarStr>"
        "<effectList><_item><colorStr>127.5,0，255</colorStr><alphaStr>51</alphaStr></_item></effectList>");
    EXPECT_EQ(road->SkyColor_R, 255);
    EXPECT_EQ(road->SkyColor_G, 128);
    EXPECT_EQ(road->EquatorColor_R, 12);
    EXPECT_EQ(road->EquatorColor_G, 0);
    EXPECT_EQ(road->waterColorFar_R, 0) << "whole numbers only";
    // This colour is scaled to the range 0 to 1: 51 / 255 = 0.2. The sky colour above keeps its
    // 255.
    EXPECT_FLOAT_EQ(road->waterColorFar_G, 0.2f);
    ASSERT_EQ(road->effectList.size(), 1u);
    // Effect colours do accept fractions: 127.5 / 255 = 0.5. Alpha comes from a column of its own,
    // 51 / 255 = 0.2.
    EXPECT_FLOAT_EQ(road->effectList[0].R, 0.5f);
    EXPECT_FLOAT_EQ(road->effectList[0].B, 1);
    EXPECT_FLOAT_EQ(road->effectList[0].A, 0.2f);
}

TEST(RecordInit, SortsLevelsFromTheHighest) {
    Table buffs(tables::BuffFactory);
    const auto buff =
        ReadAndInit<BuffDotCA>(buffs, "周期效果",
                               "<buffEffectByLevel><_item><level>1</level><effectIdFirst>11</effectIdFirst></_item>"
                               "<_item><level>3</level><effectIdFirst>12</effectIdFirst></_item>"
                               "<_item><level>2</level><effectIdFirst>13</effectIdFirst></_item></buffEffectByLevel>");
    std::string order;
    // Joining the ids in list order shows the sorting: levels 3, 2, 1 carry the ids 12, 13, 11,
    // which gives "121311".
    for (const BuffSustainLevelEffectFVO& row : buff->buffEffectByLevel) order += std::to_string(row.effectIdFirst.id);
    EXPECT_EQ(order, "121311");
}

TEST(RecordInit, TakesColumnsThatAreNarrowerThanTheirField) {
    Table weathers(tables::WeatherFactory);
    const auto snow = weathers.Read<WeatherSnowCA>("雪", "<snowLevel><_item><alpha>77</alpha></_item></snowLevel>");
    ASSERT_EQ(snow->snowLevel.size(), 1u);
    EXPECT_EQ(snow->snowLevel[0].alpha, 77.0);
}

TEST(RecordNeeds, BattleEffectsArePreloaded) {
    Table effects(tables::EffectFactory);
    // Returns the sizes of the preload list and the prewarm list, in that order, from a fresh
    // collector so that the cases don't add up.
    const auto needs = [&](const char* context, const char* path) {
        PreloadCollector preload;
        preload.context = context;
        effects.Read<SpineEffectCA>("Spine特效", Format("<resUrl>{0}</resUrl>", path))->GetBattleResPath(preload);
        return std::pair(preload.GetPreloadResPathList().size(), preload.GetPrewarmResPathList().size());
    };
    EXPECT_EQ(needs("enemy", "RoleCut/Cut"), std::pair(std::size_t{1}, std::size_t{0}));
    EXPECT_EQ(needs("player", "CommonEffect\\Hit\\Slash"), std::pair(std::size_t{1}, std::size_t{0}));
    EXPECT_EQ(needs("enemy", "CommonEffect/Hit/Slash"), std::pair(std::size_t{0}, std::size_t{1}));

    Table settings(tables::ConfigFactory);
    PreloadCollector preload;
    settings
        .Read<BattleConfigCA>(
            "战斗配置",
            "<preloadAssets><_item><preloadPath>UI/Card</preloadPath><isPrefab>true</isPrefab></_item>"
            "<_item><preloadPath></preloadPath></_item></preloadAssets>")
        ->GetBattleResPath(preload);
    // The second row has an empty path and must add nothing, so one entry is left of two rows.
    ASSERT_EQ(preload.GetPreloadResPathList().size(), 1u);
    EXPECT_EQ(preload.GetPreloadResPathList()[0]->resType, ResType::Prefab);
}

}  // namespace
}  // namespace rail
