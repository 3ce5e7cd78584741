/*
 * Turns a battle record into a compact string and back. A single list of fields, RecordFields,
 * serves both directions: with a FieldWriter it produces the "#"-separated text, with a
 * FieldReader it fills the record from it. Serialize then deflates that text and encodes it as
 * Base64, and Deserialize undoes these steps in reverse. The order of the fields is the format
 * itself, since their names aren't written.
 */
#include "battle/replay/replay.h"

#include "base/bytes/base64.h"
#include "base/bytes/deflate.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/replay/field_reader.h"
#include "battle/replay/unit_info_numbers.h"
#include "core/bus/cbus.h"
#include "engine/log/log.h"

namespace rail::battle {

namespace {

constexpr std::string_view replayStringName = "replay string";
constexpr std::size_t maxReplayBytes = 8 << 20;  // inflated; about 150,000 operations
// Has to match the number of fields RoleFields passes through, because the reader checks announced
// sizes against it.
constexpr std::size_t fieldsPerRole = 55;
// The frame and six input fields for each of the two teams: 1 + 2 * 6.
constexpr std::size_t fieldsPerOperation = 13;

// Has the members of `FieldReader` that the lists below use, so one list serves for reading and writing.
class FieldWriter {
public:
    void Field(const char* name, const String& value) {
        // A separator inside a value would shift every field after it when the text is read.
        if (value.View().find('#') != std::string_view::npos) {
            throw FormatException(Format("{0}: {1} can't be written, it contains \"#\"", replayStringName, name));
        }
        Append(value);
    }
    template <class Number>
    void Field(const char*, Number value, std::int64_t = 0, std::int64_t = 0) {
        Append(ToText(value));
    }
    std::string Take() {
        // Removes the separator after the last field, which the reader would count as one more,
        // empty field. At least one field must have been written.
        _text.pop_back();
        return std::move(_text);
    }

private:
    void Append(std::string_view field) { (_text += field) += '#'; }

    std::string _text;
};

template <class Item>
void ListSize(FieldWriter& out, const char* name, const std::vector<Item>& list, std::size_t) {
    out.Field(name, list.size());
}
template <class Item>
void ListSize(FieldReader& in, const char* name, std::vector<Item>& list, std::size_t fieldsEach) {
    // Count compares the announced number with the fields that are left before anything is
    // allocated. The resized list then gives the loop that follows its elements to fill.
    list.resize(in.Count(name, fieldsEach));
}

void RoleFields(auto& text, auto& role) {
    UnitInfoNumbers(text, role);
    text.Field("extraSkills", role.extraSkills);
}

// Has two fields more for each team than a lock-step line, so neither text can be read as the
// other.
void InputFields(auto& text, auto& input) {
    text.Field("isRefreshCard", input.isRefreshCard);
    text.Field("getTeamCardIndex", input.getTeamCardIndex);
    text.Field("cardIndex", input.cardIndex);
    text.Field("xSN", input.xSN);
    text.Field("zSN", input.zSN);
    text.Field("targetUniqueId", input.targetUniqueId);
}

// A field added or moved here shifts all those behind it in strings that are already stored. The
// sizes must stay directly before their lists, because reading relies on them to create the
// entries.
void RecordFields(auto& text, auto& record) {
    text.Field("version", record.version);
    text.Field("playerUid", record.playerUid);
    text.Field("startDate", record.startDate);
    text.Field("endData", record.endData);
    text.Field("duration", record.duration);
    text.Field("randomSeed", record.randomSeed);
    text.Field("levelId", record.levelId);
    text.Field("isLevelFinished", record.isLevelFinished);
    text.Field("playerLv", record.playerLv);
    ListSize(text, "size of team 1", record.unitInfoListTeam1, fieldsPerRole);
    for (auto& role : record.unitInfoListTeam1) RoleFields(text, role);
    ListSize(text, "size of team 2", record.unitInfoListTeam2, fieldsPerRole);
    for (auto& role : record.unitInfoListTeam2) RoleFields(text, role);
    text.Field("extraCards", record.extraCards);
    text.Field("enemy_ids", record.enemy_ids);
    text.Field("enemyLv", record.enemyLv);
    text.Field("trainWeaponSkills", record.trainWeaponSkills);
    text.Field("isWin", record.isWin);
    ListSize(text, "number of operations", record.operationLogList, fieldsPerOperation);
    for (auto& operation : record.operationLogList) {
        text.Field("frame", operation.frame);
        InputFields(text, operation.team1);
        InputFields(text, operation.team2);
    }
}

}  // namespace

std::string Replay::Serialize() {
    // Set before the text is made, so that the string contains the current frame as its duration.
    duration = CBus::Instance().Get<BattleControlManager>().GetBattleFrame();
    return Compress(PlainText());
}

void Replay::Deserialize(std::string_view replayInfo) {
    const std::string text = DeCompress(replayInfo);
    FieldReader reader(replayStringName, text);
    // Reads into a separate record, so a damaged string throws and leaves this one unchanged. On
    // success the whole object is replaced, and members outside the field list get their defaults.
    Replay record;
    RecordFields(reader, record);
    *this = std::move(record);
}

// Empties only the three lists; the single values stay until they are overwritten.
void Replay::Clear() {
    unitInfoListTeam1.clear();
    unitInfoListTeam2.clear();
    operationLogList.clear();
}

std::string Replay::PlainText() const {
    FieldWriter writer;
    RecordFields(writer, *this);
    return writer.Take();
}

std::string Replay::Compress(std::string_view press) {
    // Raw deflate data has no header that tells its form, so DeCompress must name the same one.
    const std::string bytes = Deflate(press, DeflateForm::Raw);
    engine::Log::Info(Format("录像压缩体积={0}=>{1}", press.size(), bytes.size()));
    return EncodeBase64(bytes);
}

std::string Replay::DeCompress(std::string_view press) try {
    // "#" doesn't occur in Base64, so a text that contains it must be an uncompressed record and
    // is returned as it is.
    if (press.find('#') != std::string_view::npos) return std::string(press);
    const std::string bytes = DecodeBase64(press);
    // The limit is needed because a short string can inflate to a very large text.
    std::string text = Inflate(bytes, DeflateForm::Raw, maxReplayBytes);
    engine::Log::Info(Format("录像解压体积={0}=>{1}", bytes.size(), text.size()));
    return text;
} catch (Exception& error) {
    // Adds the place to the exception in flight; the bare `throw` then passes on the same object
    // with its actual type.
    error.AddPlace(replayStringName);
    throw;
}

}  // namespace rail::battle
