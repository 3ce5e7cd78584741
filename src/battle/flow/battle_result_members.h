/*
 * Describes the structs of a battle result as pairs of a name and a member pointer, so that
 * generic code can walk them without knowing their fields. A type tag selects the overload, and no
 * object is needed until the visitor applies a pointer to one. The pointers differ in type, so a
 * visitor has to be generic, such as a lambda with an `auto` parameter. Nested structs aren't
 * expanded here: the visitor has to call `VisitMembers` again for them, as the JSON writer does.
 */
#pragma once

#include <type_traits>

#include "battle/flow/battle_result.h"

namespace rail::battle {

// These name the members of a result's parts, for scripts and for `GetJson`, whose readers rely on names and order.

void VisitMembers(std::type_identity<RecordCardInfo>, const auto& visit) {
    // The text is what readers see, and nothing ties it to the C++ identifier. If a member is
    // renamed, its text here has to stay.
    visit("roleResPath", &RecordCardInfo::roleResPath);
    visit("cardTypePath", &RecordCardInfo::cardTypePath);
    visit("iconPath", &RecordCardInfo::iconPath);
    visit("cost1Path", &RecordCardInfo::cost1Path);
    visit("width1", &RecordCardInfo::width1);
    visit("height1", &RecordCardInfo::height1);
    visit("x1", &RecordCardInfo::x1);
    visit("cost2Path", &RecordCardInfo::cost2Path);
    visit("width2", &RecordCardInfo::width2);
    visit("height2", &RecordCardInfo::height2);
    visit("x2", &RecordCardInfo::x2);
    visit("hasNoCostSign", &RecordCardInfo::hasNoCostSign);
    visit("hasLeaderCardSign", &RecordCardInfo::hasLeaderCardSign);
    visit("cardId", &RecordCardInfo::cardId);
    visit("ownerId", &RecordCardInfo::ownerId);
    visit("cost", &RecordCardInfo::cost);
}

void VisitMembers(std::type_identity<RoleInfo>, const auto& visit) {
    visit("name", &RoleInfo::name);
    visit("damage", &RoleInfo::damage);
    visit("getHit", &RoleInfo::getHit);
    visit("heal", &RoleInfo::heal);
    visit("getHeal", &RoleInfo::getHeal);
    visit("dieacts", &RoleInfo::dieacts);
    visit("energyCost", &RoleInfo::energyCost);
    // A list of structs: the JSON writer makes it an array and visits each card through the
    // `RecordCardInfo` overload.
    visit("cardOrder", &RoleInfo::cardOrder);
    // Becomes an object whose keys are the buff ids.
    visit("coreBuffCount", &RoleInfo::coreBuffCount);
}

void VisitMembers(std::type_identity<BattleSkillInfo>, const auto& visit) {
    // The names repeat those of `SkillFlow`. A new flow needs its counter in the struct, a case in
    // `BattleResult::RecordSkillInfo` and a line here, and the compiler doesn't connect the three.
    visit("name", &BattleSkillInfo::name);
    visit("dmg", &BattleSkillInfo::dmg);
    visit("heal", &BattleSkillInfo::heal);
    visit("findtimes", &BattleSkillInfo::findtimes);
    visit("findtargets", &BattleSkillInfo::findtargets);
    visit("take", &BattleSkillInfo::take);
    visit("use", &BattleSkillInfo::use);
    visit("level", &BattleSkillInfo::level);
    visit("passivetimes", &BattleSkillInfo::passivetimes);
    visit("card_abandon", &BattleSkillInfo::card_abandon);
}

void VisitMembers(std::type_identity<BattleResult>, const auto& visit) {
    visit("isWin", &BattleResult::isWin);
    visit("duration", &BattleResult::duration);
    visit("survivor", &BattleResult::survivor);
    visit("deadRoleList", &BattleResult::deadRoleList);
    visit("mvpId", &BattleResult::mvpId);
    visit("mvpIdTeam2", &BattleResult::mvpIdTeam2);
    visit("getHitTotal", &BattleResult::getHitTotal);
    visit("healTotal", &BattleResult::healTotal);
    visit("cores", &BattleResult::cores);
    visit("enemy_ids", &BattleResult::enemy_ids);
    visit("enemy_level_min", &BattleResult::enemy_level_min);
    visit("enemy_level", &BattleResult::enemy_level);
    visit("weather_id", &BattleResult::weather_id);
    visit("second_weather_id", &BattleResult::second_weather_id);
    visit("bgId", &BattleResult::bgId);
    visit("level_progress", &BattleResult::level_progress);
    // Not the same list as the `cardOrder` inside each role: this one belongs to the result
    // itself, and `AddCardOrder` doesn't fill it.
    visit("cardOrder", &BattleResult::cardOrder);
    visit("battleSkillInfoDic", &BattleResult::battleSkillInfoDic);
    // `GetJson` writes these roles a second time, as an array under `GetRoleInfos`. The second
    // team's roles appear only in their map.
    visit("roleInfoList", &BattleResult::roleInfoList);
    visit("roleInfoListTeam2", &BattleResult::roleInfoListTeam2);
    // Stands last, apart from the other totals. Moving it up beside `getHitTotal` would change the
    // order of the output.
    visit("damageTotal", &BattleResult::damageTotal);
}

}  // namespace rail::battle
