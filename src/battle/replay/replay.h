#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "base/text/string.h"
#include "battle/flow/player_input.h"
#include "battle/replay/unit_info.h"

namespace rail::battle {

// One entry of the operation log. Usually only one team's half holds something.
struct OperationLog {
    std::int32_t frame = 0;
    PlayerInput team1;
    PlayerInput team2;
};

// Everything that determines a battle: seed, level, teams and the players' operations.
//
// The replay string is its fields joined by "#", deflated and Base64-encoded. Servers and error reports carry it, so
// the order of the fields in replay.cpp is fixed.
class Replay : public Object {
public:
    using UnitInfo = battle::UnitInfo;
    using OperationLog = battle::OperationLog;

    // Sets `duration` to the running battle's frame first. Throws when a text field contains "#".
    std::string Serialize();
    // Takes the compressed or the plain form. Throws, naming the field, for a damaged string, and then changes nothing.
    void Deserialize(std::string_view replayInfo);
    void Clear();  // only the three lists

    std::string PlainText() const;
    static std::string Compress(std::string_view press);
    static std::string DeCompress(std::string_view press);  // returns a text with "#" unchanged

    String version;
    String playerUid;
    String startDate;
    String endData;
    std::int32_t duration = 0;  // in battle frames
    std::int32_t randomSeed = 0;
    std::int32_t levelId = 0;
    bool isLevelFinished = false;  // the player had finished this level before
    std::int32_t playerLv = 0;
    std::vector<UnitInfo> unitInfoListTeam1;
    std::vector<UnitInfo> unitInfoListTeam2;
    String extraCards;  // "skill id,level[,unit id]|…"
    String enemy_ids;   // the waves of a random-wave level, joined by ","; empty to draw them
    std::int32_t enemyLv = 0;
    String trainWeaponSkills;  // "skill id:level,…"
    bool isWin = false;
    std::vector<OperationLog> operationLogList;  // by frame
};

}  // namespace rail::battle
