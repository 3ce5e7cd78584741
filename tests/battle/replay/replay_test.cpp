/*
 * Checks the text form of a Replay: fields joined by '#', either plain or compressed. One complete
 * record, `wholeRecord`, is the basis; tests read it back, swap single fields through WithField or
 * damage it at random. A record must come through unchanged, and a Deserialize that throws must
 * leave the object as it was.
 */
#include "battle/replay/replay.h"

#include <gmock/gmock.h>

#include "base/text/split.h"
#include "tests/battle/thrown.h"
#include "tests/damage.h"

namespace rail::battle {
namespace {

using testing::HasSubstr;

// One character and one operation of team 2. Every number differs from its neighbours.
const std::string wholeRecord =
    "1.2#uid#monday##900#-77#20100001#True#45#1#"
    "10000001#2#3#4#5#6#7#8#9#"
    "11#12#13#5000000000#15#16#17#18#19#20#21#22#23#24#"
    "31#32#33#34#35#36#37#38#39#40#41#42#43#44#"
    "51#52#53#54#55#56#57#58#59#60#61#62#63#64#"
    "-1#72#73#123,1|124#"
    "0#12300001,2#21100001,21100002#30#12300002:3#False#1#"
    "120#False#-1#-1#0#0##True#4#2#35000#-30000#100000012";

// Indices count from 0 while the error messages count from 1, so WithField(5, ...) is reported as
// field 6. An index past the end throws.
std::string WithField(std::size_t index, std::string_view value) {
    std::vector<std::string_view> fields = Split(wholeRecord, "#");
    fields.at(index) = value;
    std::string text;
    for (const std::string_view field : fields) (text += field) += '#';
    // The loop puts a '#' after the last field too, which would read as one more empty field.
    text.pop_back();
    return text;
}

TEST(Replay, ReadsAndWritesEachFieldInItsPlace) {
    Replay replay;
    replay.Deserialize(Replay::Compress(wholeRecord));
    EXPECT_EQ(replay.PlainText(), wholeRecord);

    EXPECT_EQ(replay.startDate, "monday");
    EXPECT_EQ(std::tie(replay.duration, replay.randomSeed, replay.levelId, replay.playerLv, replay.enemyLv),
              std::tuple(900, -77, 20100001, 45, 30));
    EXPECT_EQ(std::tie(replay.extraCards, replay.enemy_ids, replay.trainWeaponSkills),
              std::tuple("12300001,2", "21100001,21100002", "12300002:3"));
    const UnitInfo& role = replay.unitInfoListTeam1.at(0);
    EXPECT_EQ(
        std::tie(role.unitViewId, role.skill3Lv, role.lv, role.awakeLv, role.vorantineLv, role.trustLv, role.card3Num),
        std::tuple(2, 5, 6, 7, 8, 9, 73));
    // Too large for 32 bits, so a narrower type along the way would show.
    EXPECT_EQ(role.equipments[0].subStats[0].numSN, 5'000'000'000);
    // The third equipment starts at 51: its level is 52, and the sixth sub-stat's id is 51 + 2 + 5
    // * 2 = 63.
    EXPECT_EQ(std::tie(role.equipments[2].lv, role.equipments[2].subStats[5].id), std::tuple(52, 63));
    const PlayerInput& input = replay.operationLogList.at(0).team2;
    EXPECT_EQ(std::tie(input.isRefreshCard, input.getTeamCardIndex, input.cardIndex, input.xSN, input.zSN),
              std::tuple(true, 4, 2, 35000, -30000));
}

TEST(Replay, ReadsStringsThatOtherProgramsWrote) {
    Replay replay;
    EXPECT_EQ(replay.PlainText(), "####0#0#0#False#0#0#0###0##False#0");
    replay.Deserialize("U1ZWVjZQNgdit8Sc4lQgDYIgMZgAAA==");  // raw deflate, by Python's zlib
    EXPECT_EQ(replay.randomSeed, 7);
    // Plain text is accepted as well, with spaces, a plus sign, booleans in any case and extra
    // fields at the end.
    replay.Deserialize("#### +5 #0#0#TRUE#0#0#0###0##true#0#what follows#isn't read");
    EXPECT_EQ(std::tie(replay.duration, replay.isLevelFinished, replay.isWin), std::tuple(5, true, true));
}

TEST(Replay, NamesTheDamagedFieldAndKeepsTheRecord) {
    // The team size of 2 calls for 2 * 55 = 110 fields, but 55 + 7 + 13 = 75 are left. The huge
    // counts must be refused by such a check too. The last case packs 9 MiB into a short string,
    // so the limit has to apply to the unpacked size.
    const std::pair<std::string, const char*> cases[] = {
        {WithField(5, "x"), "field 6 (randomSeed): \"x\" is not a 32-bit integer"},
        {WithField(6, "2147483648"), "(levelId)"},
        {WithField(7, ""), "(isLevelFinished)"},
        {WithField(9, "2"), "(size of team 1): 2 entries of 55 fields are announced, but 75 fields follow"},
        {WithField(9, "-1"), "(size of team 1)"},
        {WithField(62, "2000000000"), "(card2Num)"},
        {WithField(71, "2147483647"), "(number of operations)"},
        {"a#b#c", "(endData): the text ends before it"},
        {"not Base64!", "replay string"},
        {"bm90IGRlZmxhdGVk", "replay string"},
        {Replay::Compress(std::string(9 << 20, '#')), "too many bytes"},
    };
    // A single object serves all cases, so a failed read that changed anything would show at once.
    Replay replay;
    replay.Deserialize(wholeRecord);
    for (const auto& damaged : cases) {
        EXPECT_THAT(Thrown([&] { replay.Deserialize(damaged.first); }), HasSubstr(damaged.second));
        EXPECT_EQ(replay.PlainText(), wholeRecord);
    }
}

TEST(Replay, RefusesToWriteASeparatorInsideAField) {
    Replay replay;
    // Written as it is, the '#' would shift all later fields by one when read back.
    replay.playerUid = "a#b";
    EXPECT_THAT(Thrown([&] { replay.PlainText(); }), HasSubstr("playerUid"));
}

TEST(ReplayFuzz, ADamagedStringIsReadWholeOrNotAtAll) {
    for (const std::string& whole : {wholeRecord, Replay::Compress(wholeRecord)}) {
        Damage damage(whole);
        for (int i = 0; i < 1500; ++i) {
            Replay replay;
            // Loaded first, so that a half-finished read would leave a visible mixture.
            replay.Deserialize(wholeRecord);
            try {
                replay.Deserialize(damage.Next());
            } catch (const Exception&) {
                ASSERT_EQ(replay.PlainText(), wholeRecord);
                continue;
            }
            // Damage may also yield a valid record; writing and reading that one again must then
            // give the same text.
            Replay again;
            again.Deserialize(replay.PlainText());
            ASSERT_EQ(again.PlainText(), replay.PlainText());
        }
    }
}

}  // namespace
}  // namespace rail::battle
