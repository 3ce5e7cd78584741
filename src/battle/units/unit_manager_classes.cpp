// What scripts see of the unit manager.

#include "base/registry/class_builder.h"
#include "battle/control/ai_controller.h"
#include "battle/units/unit.h"
#include "battle/units/unit_classes.h"
#include "battle/units/unit_manager.h"
#include "data/describe_data.h"
#include "data/framework/record_list.h"

namespace rail::battle {

namespace {

using std::int32_t;
using std::int64_t;
using ScriptTags = RecordList<UnitTagFVO>;

// Gathers the flat script arguments into a UnitSpawn. The returned pointer is never null, because
// an id without a record throws instead.
Unit* CreateUnitFromScript(UnitManager& units, int32_t id, Enum_Unit::Side side, int64_t x_SN, int64_t y_SN,
                           int64_t z_SN, int32_t controllerId) {
    return &units.CreateUnit(id, {.side = side, .position = {x_SN, y_SN, z_SN}, .controllerId = controllerId});
}

// Six 64-bit numbers stand in a row here, first the place and then the rates. Swapping two of them
// would still compile, so their order must stay as scripts pass it.
Unit* CreatePlayerFromScript(UnitManager& units, const UnitInfo& unitInfo, Enum_Unit::Side side, int64_t x_SN,
                             int64_t y_SN, int64_t z_SN, int64_t atkRateSN, int64_t defRateSN, int64_t hpRateSN,
                             int32_t controllerId, bool isAddToTeam) {
    return &units.CreatePlayer(unitInfo, {.side = side, .position = {x_SN, y_SN, z_SN}, .controllerId = controllerId},
                               {.atkRateSN = atkRateSN, .defRateSN = defRateSN, .hpRateSN = hpRateSN}, isAddToTeam);
}

// Copies the lists, so a script can go on looping while units are created or die. The lists come
// in the order player, enemy, neutral, with the sides outside the mask left out: mask 3 gives two
// lists and mask 0 none.
std::vector<UnitList> CopyListsByHitMask(UnitManager& units, int32_t hitMask) {
    std::vector<UnitList> lists;
    for (const UnitList* list : units.GetUnitListByHitMask(hitMask)) lists.push_back(*list);
    return lists;
}

// In C++ these work in place. Scripts pass a copy of their list, so they get one back.
UnitList ChooseTargets(UnitManager& self, UnitList candidates, TargetFilter filter, const ScriptTags& tagList,
                       int64_t tX_SN, const Unit* owner) {
    // A script's list may hold nulls; they are dropped here, so the selection gets real units
    // only.
    std::erase(candidates, nullptr);
    // The filter is this call's own copy, so setting its tags leaves the script's filter as it
    // was.
    filter.tagList = tagList;
    UnitList chosen;
    // Narrows and reorders `candidates`, which is a copy as well, and puts the result in `chosen`.
    self.GetTargetList(candidates, chosen, filter, tX_SN, owner);
    return chosen;
}

// Wraps one of the static sorts as a script method. The manager is taken only because a method is
// called on one, and Key lists the types of the sort's further arguments. With SortForMaxBuffLevel
// and int32_t, a script passes a list and a buff id.
template <auto sort, class... Key>
UnitList Sorted(UnitManager&, UnitList list, Key... key) {
    std::erase(list, nullptr);
    // With an empty Key this is simply sort(list), as for the two sorts by hit point percentage.
    sort(list, key...);
    return list;
}

// Scripts find the methods by these strings, so renaming a C++ function must leave its string
// alone.
void DescribeTargetSelection(ClassBuilder<UnitManager>& units) {
    units.Method("GetTargetList", ChooseTargets)
        .Method("SortForMax", Sorted<&UnitManager::SortForMax, AttributeName>)
        .Method("SortForMin", Sorted<&UnitManager::SortForMin, AttributeName>)
        .Method("SortForMaxHpPercent", Sorted<&UnitManager::SortForMaxHpPercent>)
        .Method("SortForMinHpPercent", Sorted<&UnitManager::SortForMinHpPercent>)
        .Method("SortForMaxBuffLevel", Sorted<&UnitManager::SortForMaxBuffLevel, int32_t>)
        .Method("SortForMinBuffLevel", Sorted<&UnitManager::SortForMinBuffLevel, int32_t>)
        .Method("TargetSort", Sorted<&UnitManager::TargetSort, const Unit*>);
}

}  // namespace

void DescribeUnitManager(ClassRegistry& classes) {
    // The filter's tagList isn't among these fields: scripts pass the tags to GetTargetList as an
    // argument of their own, and ChooseTargets puts them in.
    classes.Add<TargetFilter>("TargetFilter")
        .Field("filterStance", &TargetFilter::filterStance)
        .Field("filterPos", &TargetFilter::filterPos)
        .Field("isAimSelf", &TargetFilter::isAimSelf)
        .Field("buffTypeId", &TargetFilter::buffTypeId)
        .Field("buffId", &TargetFilter::buffId)
        .Field("buffJudgeType", &TargetFilter::buffJudgeType)
        .Field("buffLevel", &TargetFilter::buffLevel)
        .Field("buffCondition", &TargetFilter::buffCondition)
        .Field("condition", &TargetFilter::condition)
        .Field("attType", &TargetFilter::attType)
        .Field("numberType", &TargetFilter::numberType)
        .Field("numberSN", &TargetFilter::numberSN)
        .Field("compareType", &TargetFilter::compareType)
        .Field("targetCount", &TargetFilter::targetCount)
        .Field("isRandom", &TargetFilter::isRandom);
    ClassBuilder<UnitManager> units = classes.Add<UnitManager, ManagerBase>("UnitManager");
    // Takes the builder by reference, so these methods and the ones below join the same class.
    DescribeTargetSelection(units);
    // Methods whose C++ signature suits scripts are registered directly. The others go through the
    // functions above, or through small lambdas that pass a script's tag list on as a TagList; the
    // plus sign turns such a lambda into a plain function pointer.
    units.Method("RegUnit", &UnitManager::RegUnit)
        .Method("UnregUnit", &UnitManager::UnregUnit)
        .Method("CreateUnit", CreateUnitFromScript, {-1})
        .Method("CreatePlayer", CreatePlayerFromScript)
        .Method("CheckIsGameOver", &UnitManager::CheckIsGameOver)
        .Method("GetUnitList", &UnitManager::GetUnitList)
        .Method("GetUnitListByHitMask", CopyListsByHitMask)
        .Method("GetSpecifiedUnit", &UnitManager::GetSpecifiedUnit)
        .Method("GetUnit", &UnitManager::GetUnit)
        .Method("GetUnitNotSummon", &UnitManager::GetUnitNotSummon)
        .Method("GetDeadUnit", &UnitManager::GetDeadUnit)
        .Method(
            "GetUnitByTag",
            +[](UnitManager& self, int32_t mask, const ScriptTags& tags) { return self.GetUnitByTag(mask, tags); })
        .Method(
            "GetDeadUnitbyTag",
            +[](UnitManager& self, int32_t mask, const ScriptTags& tags) { return self.GetDeadUnitbyTag(mask, tags); })
        .Method("SetUnitSelected", &UnitManager::SetUnitSelected)
        .Method("ClearUnitSelected", &UnitManager::ClearUnitSelected)
        .Method("SetUnitViewRotation", &UnitManager::SetUnitViewRotation);
}

}  // namespace rail::battle
