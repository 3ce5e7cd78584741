/*
 * Describes the classes of replays and lock-step play to the class registry, so that scripts can
 * read a record, prepare a battle and drive a playback. Many members are bound directly, but
 * InitBattle and AddRole go through free functions that first gather a long positional argument
 * list into one struct. Those functions read with an ArgumentReader, which takes one argument per
 * Field call, so the order of the calls is the scripts' argument order. The ReplayManager is
 * called only after the whole list has been converted, so a bad argument leaves it as it was.
 */
#include "battle/replay/replay_classes.h"

#include "base/error/exception.h"
#include "base/registry/class_builder.h"
#include "base/registry/optional.h"
#include "base/text/format.h"
#include "battle/lock_step/client.h"
#include "battle/lock_step/lock_step_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/replay/unit_info_numbers.h"
#include "data/describe_data.h"

namespace rail::battle {

namespace {

// Reads a script's long list of arguments in order. Those that are left out keep their defaults.
class ArgumentReader {
public:
    // Counts the arguments before any is read. Only the count is checked: a nil among the required
    // ones still passes and leaves its default, and arguments beyond the last Field call are
    // ignored.
    ArgumentReader(const char* function, Rest arguments, std::size_t required) : _function(function), _rest(arguments) {
        if (arguments.size() >= required) return;
        throw ParameterCountException(Format("{0} needs {1} arguments, got {2}", function, required, arguments.size()));
    }

    // Uses up one argument even when it is nil, so the later ones keep their places. With 5, nil,
    // 7 the second value keeps its default and the third becomes 7. A failed conversion is thrown
    // on with the function and the argument's name added, since a script's author could hardly
    // find the culprit in a list of 55 otherwise.
    template <class T>
    void Field(const char* name, T& value) try {
        if (const Value* given = Next()) value = Convert<T>::Unbox(*given);
    } catch (Exception& error) {
        error.AddPlace(Format("{0}, {1}", _function, name));
        throw;
    }
    // Keeps "not given" apart from "given but empty": nil or a missing argument leaves the
    // optional as it was, while an empty list sets it to an empty list.
    template <class T>
    void Field(const char* name, std::optional<T>& value) {
        // This has to be looked up before the read below, which moves past the argument.
        const bool isGiven = !_rest.empty() && !_rest.front().IsNull();
        T given;
        Field(name, given);
        if (isGiven) value = std::move(given);
    }
    // Both bounds are allowed: with a maximum of 999, 999 passes and 1000 throws. A default that
    // was kept is checked as well, so it must lie within the range itself.
    void Field(const char* name, std::int32_t& value, std::int32_t min, std::int32_t max) {
        Field(name, value);
        if (value < min || value > max)
            throw OutOfRangeException(Format("{0}, {1}: {2} is out of range", _function, name, value));
    }

private:
    // Steps forward before it looks at the value, which is what keeps nil arguments from shifting
    // the rest. After the end it can be called any number of times.
    const Value* Next() {  // null for nil and after the last
        if (_rest.empty()) return nullptr;
        const Value& next = _rest.front();
        _rest = _rest.subspan(1);
        return next.IsNull() ? nullptr : &next;
    }

    const char* _function;
    // The arguments not yet read; it shrinks from the front.
    Rest _rest;
};

// Only the level and the seed are required. InitBattle(5, 42) therefore gets player level 1,
// difficulty 1, background -1 and weather rate -1 from the defaults of BattleSetup. A new argument
// belongs at the end, because one put in between would shift the values that existing scripts
// pass.
void InitBattleFromScript(ReplayManager& replays, Rest arguments) {
    ArgumentReader reader("InitBattle", arguments, 2);
    BattleSetup setup;
    reader.Field("levelId", setup.levelId);
    reader.Field("randomSeed", setup.randomSeed);
    reader.Field("playerLv", setup.playerLv);
    reader.Field("isLevelFinished", setup.isLevelFinished);
    reader.Field("isBattleTest", setup.isBattleTest);
    reader.Field("playerTeamNO", setup.playerTeamNO);
    reader.Field("enemyLevelMin", setup.enemyLevelMin);
    reader.Field("difficulty", setup.difficulty);
    reader.Field("bgId", setup.bgId);
    reader.Field("enemyLevel", setup.enemyLevel);
    reader.Field("enemyRn", setup.enemyRn);
    reader.Field("weatherList", setup.weatherList);
    reader.Field("weatherRateSN", setup.weatherRateSN);
    reader.Field("enemyLevelOffset", setup.enemyLevelOffset);
    reader.Field("secondWeatherList", setup.secondWeatherList);
    reader.Field("weatherSecondRateSN", setup.weatherSecondRateSN);
    reader.Field("secondWeatherCount", setup.secondWeatherCount);
    reader.Field("weatherCount", setup.weatherCount);
    reader.Field("enemy_ids", setup.enemy_ids);
    reader.Field("trainWeaponSkills", setup.trainWeaponSkills);
    replays.InitBattle(setup);
}

// The 55 required arguments are the 54 numbers of UnitInfoNumbers, which are 9 + 3 * (2 + 6 * 2) +
// 3, and then the team. That count has to change together with UnitInfoNumbers. The extra skills
// and the role index may be left out.
void AddRoleFromScript(ReplayManager& replays, Rest arguments) {
    ArgumentReader reader("AddRole", arguments, 55);
    UnitInfo role;
    // Stays 0 when the script passes nil, and ReplayManager::AddRole then drops the role without
    // an error.
    std::int32_t teamNO = 0;
    UnitInfoNumbers(reader, role);
    reader.Field("playerTeamNO", teamNO);
    reader.Field("extraSkills", role.extraSkills);
    reader.Field("roleIndex", role.roleIndex);
    replays.AddRole(role, teamNO);
}

// The quoted names are what scripts see, so they must stay when a C++ member is renamed. They also
// nest differently: SubStat and Equipment sit inside UnitInfo in C++ but directly under Replay
// here.
void DescribeRecord(ClassRegistry& classes) {
    classes.Add<UnitInfo::SubStat>("Replay.SubStat")
        .Field("id", &UnitInfo::SubStat::id)
        .Field("numSN", &UnitInfo::SubStat::numSN);
    classes.Add<UnitInfo::Equipment>("Replay.Equipment")
        .Field("id", &UnitInfo::Equipment::id)
        .Field("lv", &UnitInfo::Equipment::lv)
        .Property(
            "subStats", +[](const UnitInfo::Equipment& piece) {
                // The fixed array is handed out as a vector. It is a copy without a setter, so a
                // script that changes the list doesn't change the piece of equipment. The
                // equipments of UnitInfo below work the same way.
                return std::vector(piece.subStats.begin(), piece.subStats.end());
            });
    classes.Add<UnitInfo>("Replay.UnitInfo")
        .Property(
            "equipments",
            +[](const UnitInfo& role) { return std::vector(role.equipments.begin(), role.equipments.end()); })
        .Field("id", &UnitInfo::id)
        .Field("unitViewId", &UnitInfo::unitViewId)
        .Field("skill1Lv", &UnitInfo::skill1Lv)
        .Field("skill2Lv", &UnitInfo::skill2Lv)
        .Field("skill3Lv", &UnitInfo::skill3Lv)
        .Field("lv", &UnitInfo::lv)
        .Field("awakeLv", &UnitInfo::awakeLv)
        .Field("vorantineLv", &UnitInfo::vorantineLv)
        .Field("trustLv", &UnitInfo::trustLv)
        .Field("card1Num", &UnitInfo::card1Num)
        .Field("card2Num", &UnitInfo::card2Num)
        .Field("card3Num", &UnitInfo::card3Num)
        .Field("extraSkills", &UnitInfo::extraSkills)
        .Field("roleIndex", &UnitInfo::roleIndex);
    classes.Add<PlayerInput>("PlayerInput")
        .Field("cardIndex", &PlayerInput::cardIndex)
        .Field("xSN", &PlayerInput::xSN)
        .Field("zSN", &PlayerInput::zSN)
        .Field("targetUniqueId", &PlayerInput::targetUniqueId)
        .Field("isRefreshCard", &PlayerInput::isRefreshCard)
        .Field("getTeamCardIndex", &PlayerInput::getTeamCardIndex);
    // Both halves are exposed although usually one is empty; a script has to look at the half of
    // the team it asks about.
    classes.Add<OperationLog>("Replay.OperationLog")
        .Field("frame", &OperationLog::frame)
        .Field("team1", &OperationLog::team1)
        .Field("team2", &OperationLog::team2);
    // The one class of the record registered with a constructor, so a script can create a Replay
    // and Deserialize a string into it without touching the manager's own. The three lists are
    // read-only fields: they get their contents from Deserialize or, in the manager's record, from
    // AddRole and the operation log.
    classes.Add<Replay>("Replay")
        .Constructor<>()
        .Field("version", &Replay::version)
        .Field("playerUid", &Replay::playerUid)
        .Field("startDate", &Replay::startDate)
        .Field("endData", &Replay::endData)
        .Field("duration", &Replay::duration)
        .Field("randomSeed", &Replay::randomSeed)
        .Field("levelId", &Replay::levelId)
        .Field("isLevelFinished", &Replay::isLevelFinished)
        .Field("playerLv", &Replay::playerLv)
        .Field("extraCards", &Replay::extraCards)
        .Field("enemy_ids", &Replay::enemy_ids)
        .Field("enemyLv", &Replay::enemyLv)
        .Field("trainWeaponSkills", &Replay::trainWeaponSkills)
        .Field("isWin", &Replay::isWin)
        .ReadOnlyField("unitInfoListTeam1", &Replay::unitInfoListTeam1)
        .ReadOnlyField("unitInfoListTeam2", &Replay::unitInfoListTeam2)
        .ReadOnlyField("operationLogList", &Replay::operationLogList)
        .Method("Serialize", &Replay::Serialize)
        .Method("Deserialize", &Replay::Deserialize)
        .Method("Clear", &Replay::Clear)
        .Static("Compress", Replay::Compress)
        .Static("DeCompress", Replay::DeCompress);
}

}  // namespace

void DescribeBattleReplay(ClassRegistry& classes) {
    classes.Include(DescribeData);
    DescribeRecord(classes);
    // The replay property returns a pointer into the manager, not a copy, so edits by a script
    // reach the record that the next battle starts from. The getter receives a const manager,
    // hence the cast. enemyLevel, enemy_ids and trainWeaponSkills look like settings of the
    // manager but are stored in that record, because the replay string carries them; the other
    // settings are plain fields of the manager.
    classes.Add<ReplayManager, ManagerBase>("ReplayManager")
        .Property(
            "replay", +[](const ReplayManager& replays) { return const_cast<Replay*>(&replays.replay); })
        .Property(
            "enemyLevel", +[](const ReplayManager& replays) { return replays.replay.enemyLv; },
            +[](ReplayManager& replays, std::int32_t value) { replays.replay.enemyLv = value; })
        .Property(
            "enemy_ids", +[](const ReplayManager& replays) { return replays.replay.enemy_ids; },
            +[](ReplayManager& replays, String value) { replays.replay.enemy_ids = value; })
        .Property(
            "trainWeaponSkills", +[](const ReplayManager& replays) { return replays.replay.trainWeaponSkills; },
            +[](ReplayManager& replays, String value) { replays.replay.trainWeaponSkills = value; })
        .Field("weatherList", &ReplayManager::weatherList)
        .Field("secondWeatherList", &ReplayManager::secondWeatherList)
        .Field("isReplay", &ReplayManager::isReplay)
        .Field("isBattleTest", &ReplayManager::isBattleTest)
        .Field("isArena", &ReplayManager::isArena)
        .Field("playerTeamNO", &ReplayManager::playerTeamNO)
        .Field("enemyLevelMin", &ReplayManager::enemyLevelMin)
        .Field("difficulty", &ReplayManager::difficulty)
        .Field("bgId", &ReplayManager::bgId)
        .Field("enemyRn", &ReplayManager::enemyRn)
        .Field("weatherCount", &ReplayManager::weatherCount)
        .Field("weatherRateSN", &ReplayManager::weatherRateSN)
        .Field("enemyLevelOffset", &ReplayManager::enemyLevelOffset)
        .Field("weatherSecondRateSN", &ReplayManager::weatherSecondRateSN)
        .Field("secondWeatherCount", &ReplayManager::secondWeatherCount)
        .Method("InitBattle", InitBattleFromScript)
        .Method("AddRole", AddRoleFromScript)
        .Method("SetExtraCards", &ReplayManager::SetExtraCards)
        .Method("RegBattleFinishCallback", &ReplayManager::RegBattleFinishCallback)
        .Method("SetReplayWeather", &ReplayManager::SetReplayWeather)
        .Method("SetReplaySecondWeather", &ReplayManager::SetReplaySecondWeather)
        .Method("SetReplayBgId", &ReplayManager::SetReplayBgId)
        .Method("AddOperationLogUseCard", &ReplayManager::AddOperationLogUseCard)
        .Method("AddOperationLogRefreshCards", &ReplayManager::AddOperationLogRefreshCards)
        .Method("AddOperationLogGetTeamCard", &ReplayManager::AddOperationLogGetTeamCard)
        .Method("SetReplay", &ReplayManager::SetReplay)
        .Method("InitReplay", &ReplayManager::InitReplay)
        .Method("IsCurrentFrameHasOperation", &ReplayManager::IsCurrentFrameHasOperation)
        .Method("GetNextOL", &ReplayManager::GetNextOL)
        .Method("AfterReplayOver", &ReplayManager::AfterReplayOver)
        .Method("SetBattleResult", &ReplayManager::SetBattleResult)
        .Method("BattleFinish", &ReplayManager::BattleFinish)
        .Method(
            "SaveReplay", +[](ReplayManager&, bool /*isBug*/) {});  // scripts still call it; replays aren't kept

    // Scripts know this class under a prefixed name that differs from the C++ one.
    classes.Add<Client>("R.Client").Field("ip", &Client::ip).Field("port", &Client::port);
    // ReceiveHandler is static, so unlike the other methods here it is called without a manager.
    classes.Add<LockStepManager, ManagerBase>("LockStepManager")
        .Property("client", &LockStepManager::client)
        .Method("Connect", &LockStepManager::Connect)
        .Method("Disconnect", &LockStepManager::Disconnect)
        .Method("StartBattle", &LockStepManager::StartBattle)
        .Method("Send", &LockStepManager::Send)
        .Method("OperationHandler", &LockStepManager::OperationHandler)
        .Static("ReceiveHandler", LockStepManager::ReceiveHandler);
}

}  // namespace rail::battle
