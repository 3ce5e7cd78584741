#include <gtest/gtest.h>

#include "data/framework/record_rows.h"
#include "engine/testing/headless_app.h"
#include "tests/data/framework/tables.h"

namespace rail {
namespace {

// The factories whose product classes are all written. Add a line when you finish one.
const TableRows* const finishedFactories[] = {
    &tables::AFKEventFactory,
    &tables::AttributeTagFactory,
    &tables::AwakeFactory,
    &tables::BattleOperationFactory,
    &tables::BreakthroughFactory,
    &tables::BuffFactory,
    &tables::BuffTypeFactory,
    &tables::ChapterFactory,
    &tables::CardAIActionFactory,
    &tables::CardAIConditionFactory,
    &tables::CardAIFactory,
    &tables::CardAILogicFactory,
    &tables::CardAISensorFactory,
    &tables::BulletControllerFactory,
    &tables::BulletFactory,
    &tables::BulletViewFactory,
    &tables::CardFactory,
    &tables::CommodityFactory,
    &tables::ControllerFactory,
    &tables::EffectFactory,
    &tables::EnemyWaveFactory,
    &tables::EquipmentFactory,
    &tables::EquipmentSetFactory,
    &tables::EquipmentTemplateFactory,
    &tables::FrameEventFactory,
    &tables::GrowthFactory,
    &tables::GuildanceConditionFactory,
    &tables::GuildanceFactory,
    &tables::GuildanceOrderFactory,
    &tables::GuideFactory,
    &tables::HomeCharacterFactory,
    &tables::HomeChatBubbleFactory,
    &tables::HomeChatContentFactory,
    &tables::HomeCreatureFactory,
    &tables::HomeFurnitureFactory,
    &tables::HomeStationPlaceFactory,
    &tables::HomeTemplateFactory,
    &tables::HomeTrainFactory,
    &tables::ItemViewFactory,
    &tables::LeaderCardConditionFactory,
    &tables::LevelChainFactory,
    &tables::LevelFactory,
    &tables::LevelRoleFactory,
    &tables::ListFactory,
    &tables::LogicFactory,
    &tables::ManufacturerFactory,
    &tables::MapEventFactory,
    &tables::MapNeedleFactory,
    &tables::MapSessionFactory,
    &tables::NoticeFactory,
    &tables::ParagraphFactory,
    &tables::PlotFactory,
    &tables::SigninFactory,
    &tables::SkillFactory,
    &tables::SkillListFactory,
    &tables::SnapshotFactory,
    &tables::StoreFactory,
    &tables::TalentFactory,
    &tables::UnitFactory,
    &tables::UnitActionFactory,
    &tables::UnitStateFactory,
    &tables::VorantineFactory,
    &tables::WeatherFactory,
};

TEST(ProductClasses, EveryKindOfAFinishedFactoryHasOneThatReadsItsRecords) {
    const engine::HeadlessApp app;
    const XmlDocument row("<item id='1' idCN='empty'/>", "row");
    for (const TableRows* rows : finishedFactories) {
        Table table(*rows);
        for (const KindRow& kind : rows->kinds) {
            if (kind.product == nullptr) continue;
            const std::unique_ptr<CABase> record = table.Deserialize(row.Root(), *table.GetMod(kind.name));
            record->mod = kind.name;
            EXPECT_NO_THROW(FactoryBase::MakeProduct(*record)) << rows->factory;
        }
    }
}

}  // namespace
}  // namespace rail
