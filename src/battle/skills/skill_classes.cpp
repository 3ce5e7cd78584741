/*
 * Registers the skill factory and its text methods with the class registry, after the data and
 * unit classes have been included.
 */
#include "battle/skills/skill_classes.h"

#include "base/registry/class_builder.h"
#include "battle/skills/skill_factory.h"
#include "battle/units/unit_classes.h"
#include "data/describe_data.h"

namespace rail::battle {

void DescribeBattleSkills(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Include(DescribeBattleUnits);
    using Plain = std::string (SkillFactory::*)(std::int32_t);
    using OfUnit = std::string (SkillFactory::*)(std::int32_t, Property&);
    using OfParams = std::string (SkillFactory::*)(std::int32_t, const Property::SkillParams&);
    // Each cast picks one overload of `GetSkillDes` by its signature; without it the member
    // pointer would be ambiguous. All three share one name in the registry.
    classes.Add<SkillFactory, FactoryBase>("SkillFactory")
        .Method("GetSkillDes", static_cast<Plain>(&SkillFactory::GetSkillDes))
        .Method("GetSkillDes", static_cast<OfUnit>(&SkillFactory::GetSkillDes))
        .Method("GetSkillDes", static_cast<OfParams>(&SkillFactory::GetSkillDes))
        .Method("GetSkillDetailDes", &SkillFactory::GetSkillDetailDes)
        .Method("GetSkillAttribute", &SkillFactory::GetSkillAttribute)
        .Method("GetSkillLvupDetail", &SkillFactory::GetSkillLvupDetail)
        .Method(
            "SN_ToString", +[](SkillFactory&, std::int64_t param_SN, bool isPercent) {
                // `SN_ToString` is static in C++. The lambda takes a factory that it doesn't use,
                // so that the function can be registered as a method.
                return SkillFactory::SN_ToString(param_SN, isPercent);
            });
}

}  // namespace rail::battle
