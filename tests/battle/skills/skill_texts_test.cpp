/*
 * Checks the texts that the skill factory writes about a skill and its levels, including the
 * messages for data that isn't configured.
 */
#include <gtest/gtest.h>

#include "battle/skills/skill_factory.h"
#include "tests/battle/duel.h"

namespace rail::battle {
namespace {

TEST(SkillTexts, PlaceholdersShowTheUnitsOrTheLevelsNumbers) {
    Duel duel;
    SkillFactory& skills = *Peers().skillFactory;
    const int skill =
        duel.Row("SkillPassive",
                 "description='#r/#r/#r/#r' detailDescription='#r, #r, #r' "
                 "desParamList=[param=A isPercent=true; param=Null; param=T] "
                 "skillParamList=[skillRateA_SN=0.5 skillRateT_SN=2; skillRateA_SN=0.125 skillRateT_SN=3]");
    // The hero's extra 1 raises the rate of 0.5 to 1.5, shown as 150%, while the text by level
    // knows no unit and shows 50%. The fourth #r has no parameter and stays as it is.
    duel.hero->property().SetSkillParamSN(-1, "A", 10000);
    EXPECT_EQ(skills.GetSkillDes(skill, duel.hero->property()), "150%/0/2/#r");
    EXPECT_EQ(skills.GetSkillDetailDes(skill, 1), "50%, 0.5, 2");
    EXPECT_EQ(skills.GetSkillLvupDetail(skill, 3), "未配置3级的技能系数");
    EXPECT_EQ(skills.GetSkillDetailDes(skill, 0), "未配置0级的技能系数");
    EXPECT_EQ(skills.GetSkillDetailDes(duel.Row("SkillActive"), 1), "未配置技能参数");
}

TEST(SkillTexts, AttributeRowsAreWrittenUpToTheirFirstEmptyValue) {
    Duel duel;
    const int skill = duel.Row("SkillPassive",
                               "attributeList=[attributeType=Atk value_SN=12.9 attributeType2=Cri value2_SN=0.05 "
                               "attributeType3=HpMax numberType3=Percent value3_SN=0.2; "
                               "attributeType2=Def value2_SN=5; attributeType=Energy value_SN=3 value3_SN=1]");
    // In the first row 12.9 is cut to 12. The second row has no first value, so its Def is not
    // reached, and the third stops at its missing second value. The fourth level has no row.
    const char* texts[] = {"攻击+12\n暴击+5%\n最大生命值+20%", "", "3", "未配置4级的属性"};
    for (int level = 1; level <= 4; ++level) {
        EXPECT_EQ(Peers().skillFactory->GetSkillLvupDetail(skill, level), texts[level - 1]);
    }
}

}  // namespace
}  // namespace rail::battle
