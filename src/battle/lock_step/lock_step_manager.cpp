/*
 * Sends local operations to the server as lines of text and executes operations only when they
 * come back. Send notes each hand card and discarded hand in `_sent`, which blocks sending it
 * twice. FeedOperations polls the client, whose callback parses the lines into `_received`, sorted
 * by frame; operations that are due then go to the control manager, and each clears a matching
 * note in `_sent`. Nothing is fed before StartBattle, and Clear empties both lists between
 * battles.
 */
#include "battle/lock_step/lock_step_manager.h"

#include <algorithm>
#include <limits>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/lock_step/client.h"
#include "battle/replay/field_reader.h"
#include "battle/teams/team_data.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"

namespace rail::battle {

namespace {

// The product of two numbers up to this limit is about 4.6e18 at most, which still fits into 64
// bits.
constexpr std::int64_t maxLineNumber = std::numeric_limits<std::int32_t>::max();
constexpr std::size_t maxWaitingOperations = 4096;
constexpr int mostBadLines = 100;  // in a row

// Reads the four fields a line holds for each team, in their order in the text. The other members
// of the input keep their defaults. For both indexes, -1 is the lowest value accepted.
PlayerInput ReadTeamFields(FieldReader& line) {
    PlayerInput input;
    line.Field("isRefreshCard", input.isRefreshCard);
    line.Field("getTeamCardIndex", input.getTeamCardIndex, -1, maxLineNumber);
    line.Field("cardIndex", input.cardIndex, -1, maxLineNumber);
    line.Field("xSN", input.xSN, -maxLineNumber, maxLineNumber);  // so that products of positions can't overflow
    return input;
}

// Null for the leader card too, whose index never changes.
const CardProperty* HandCard(std::int32_t teamNO, std::int32_t cardIndex) {
    const TeamData* team = Peers().control == nullptr ? nullptr : Peers().control->GetTeamData(teamNO);
    const CardProperty* card = team == nullptr ? nullptr : team->cardSystem().GetCardPropertyByHandIndex(cardIndex);
    return card == nullptr || card->isLeaderCard ? nullptr : card;
}

}  // namespace

LockStepManager::LockStepManager() : _client(std::make_unique<Client>()) {}
LockStepManager::~LockStepManager() = default;

void LockStepManager::Init() {
    HOT_PATCH(LockStepManager, Init);
    ManagerBase::Init();
    // A bad line must not end the battle step that happens to read it.
    _client->SetReceiveCallBack([this](const String& line) {
        // Poll may still hold lines it took before the disconnect. They are ignored here, and the
        // count stays at its limit until Connect resets it.
        if (_badLines == mostBadLines) return;
        try {
            OperationHandler(line);
            // One good line starts the count afresh, so scattered damage never ends the
            // connection.
            _badLines = 0;
        } catch (const Exception& error) {
            engine::Log::Error(error.Message());
            if (++_badLines < mostBadLines) return;
            engine::Log::Error("The lock-step server sends nothing but damaged lines, so it is left");
            _client->Disconnnect();
        }
    });
}

void LockStepManager::Clear() {
    HOT_PATCH(LockStepManager, Clear);
    ManagerBase::Clear();
    _isInBattle = false;
    // Polling runs the leftovers through the callback into `_received`, so the lists have to be
    // cleared after it, not before.
    _client->Poll();  // what is left of this battle must not reach the next
    _received.clear();
    _sent.clear();
}

void LockStepManager::Destroy() {
    HOT_PATCH(LockStepManager, Destroy);
    _client->Destroy();
    ManagerBase::Destroy();
}

void LockStepManager::Connect() {
    HOT_PATCH(LockStepManager, Connect);
    // Without this, a manager that had given up on the server would ignore every line of the new
    // connection too.
    _badLines = 0;
    _client->Connect();
}

void LockStepManager::Disconnect() {
    HOT_PATCH(LockStepManager, Disconnect);
    _client->Disconnnect();
}

void LockStepManager::StartBattle() {
    HOT_PATCH(LockStepManager, StartBattle);
    _cbus->GetManager(BattleControlManager::busName);  // throws outside a battle
    _isInBattle = true;
}

void LockStepManager::Send(std::int32_t frame, std::int32_t teamNO, bool isRefreshCard, std::int32_t getTeamCardIndex,
                           std::int32_t cardIndex, std::int64_t xSN) {
    HOT_PATCH(LockStepManager, Send, frame, teamNO, isRefreshCard, getTeamCardIndex, cardIndex, xSN);
    // Comes before the check for repeats, so that a card whose answer got lost can be sent again.
    ForgetUnanswered(frame);
    const CardProperty* card = HandCard(teamNO, cardIndex);
    // Reads `card` without a check; the test below calls it only when there is a card.
    const auto takesCard = [&](const SentCard& sent) {
        return sent.teamNO == teamNO && (sent.cardUniqueId == wholeHand || sent.cardUniqueId == card->cardUniqueId);
    };
    // Operations without a hand card, such as those with the leader card, skip this check and can
    // be sent repeatedly.
    if (card != nullptr && std::ranges::any_of(_sent, takesCard)) return;
    try {
        _client->Send(Format("{0}#{1}#{2}#{3}#{4}#{5}", frame, teamNO, isRefreshCard, getTeamCardIndex,
                             card == nullptr ? cardIndex : IndexOnReturn(teamNO, cardIndex), xSN));
    } catch (const InvalidOperationException& error) {
        return engine::Log::Error(error.Message());
    }
    // Noted only after the sending has succeeded, so a failed attempt doesn't block the next one.
    // The whole-hand note below blocks all hand cards of the team.
    if (card != nullptr) _sent.push_back({teamNO, card->cardUniqueId, frame});
    if (isRefreshCard) _sent.push_back({teamNO, wholeHand, frame});
}

void LockStepManager::ForgetUnanswered(std::int32_t frame) {
    // Counted in battle frames: a card sent at frame 100 is still remembered at frame 400 and
    // forgotten at 401.
    constexpr std::int32_t patience = 300;
    std::erase_if(_sent, [&](const SentCard& sent) { return frame - sent.frame > patience; });
}

// Both games play the card by its index, and by then those sent before it have left the hand.
std::int32_t LockStepManager::IndexOnReturn(std::int32_t teamNO, std::int32_t cardIndex) const {
    const CardSystem& cards = Peers().control->GetTeamData(teamNO)->cardSystem();
    return cardIndex - static_cast<std::int32_t>(std::ranges::count_if(_sent, [&](const SentCard& sent) {
               const std::int32_t index = cards.GetHandCardIndexByHandCardUniqueId(sent.cardUniqueId);
               return sent.teamNO == teamNO && index >= 0 && index < cardIndex;
           }));
}

void LockStepManager::OperationHandler(std::string_view bufferStr) {
    HOT_PATCH(LockStepManager, OperationHandler, bufferStr);
    OperationLog operations = ReceiveHandler(bufferStr);
    // A line in which neither team does anything takes no place in the queue, but it still counts
    // as a good line.
    if (operations.team1.IsEmpty() && operations.team2.IsEmpty()) return;
    if (_received.size() >= maxWaitingOperations) {
        throw OverflowException(Format("lock-step line for frame {0}: too many operations wait", operations.frame));
    }
    // Searches for the place behind equal frames, which keeps operations of one frame in order of
    // arrival: a new 7 goes to the end of 5, 7, 7, and a new 6 goes after the 5.
    const auto place = std::ranges::upper_bound(_received, operations.frame, {}, &OperationLog::frame);
    _received.insert(place, std::move(operations));
}

OperationLog LockStepManager::ReceiveHandler(std::string_view bufferStr) {
    FieldReader line("lock-step line", bufferStr);
    OperationLog operations;
    // The header must be present, but its content isn't looked at.
    line.Next("header");
    line.Field("frame", operations.frame, 0, maxLineNumber);
    operations.team1 = ReadTeamFields(line);
    operations.team2 = ReadTeamFields(line);
    return operations;
}

void LockStepManager::FeedOperations(std::int32_t battleFrame) {
    if (!_isInBattle) return;
    // Polled before the queue is examined, so a line that has just arrived for this frame is still
    // executed in this step.
    _client->Poll();
    // The queue is sorted by frame, so once the front isn't due, nothing behind it is.
    while (!_received.empty() && _received.front().frame <= battleFrame) {
        const OperationLog operations = std::move(_received.front());
        _received.pop_front();
        // A late operation is still executed, only later than the frame it was meant for.
        if (operations.frame < battleFrame) {
            engine::Log::Error(
                Format("The lock-step line for frame {0} arrives at frame {1}: the other game may go a different way "
                       "from here on",
                       operations.frame, battleFrame));
        }
        Feed(1, operations.team1);
        Feed(2, operations.team2);
    }
}

void LockStepManager::Feed(std::int32_t teamNO, const PlayerInput& input) {
    const bool isHandCard = input.cardIndex >= 0 && input.cardIndex != CardSystem::leaderCardLogicalIndex;
    // The answer carries an index but no unique id, so a returned hand card clears the team's
    // oldest card note, whichever card that is. A note for the whole hand is cleared only by a
    // returned refresh.
    const auto isAnswered = [&](const SentCard& sent) {
        return sent.teamNO == teamNO && (sent.cardUniqueId == wholeHand ? input.isRefreshCard : isHandCard);
    };
    if (const auto sent = std::ranges::find_if(_sent, isAnswered); sent != _sent.end()) _sent.erase(sent);
    Peers().control->FeedInput(teamNO, input);
}

}  // namespace rail::battle
