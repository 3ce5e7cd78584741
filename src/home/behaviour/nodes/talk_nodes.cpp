// Bubbles, monologues and chats.
#include <algorithm>
#include <cstdlib>
#include <map>
#include <optional>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/log/log.h"
#include "engine/time/clock.h"
#include "home/behaviour/nodes/home_node.h"
#include "records/chat_group_fvo.h"
#include "records/home_chat_bubble_ca.h"
#include "records/home_chat_bubble_fvo.h"
#include "records/home_chat_content_ca.h"
#include "records/home_chat_specify_fvo.h"
#include "records/speak_fvo.h"
#include "script/containers/random.h"

namespace rail::home::ai {

namespace {

// Makes characters speak: one bubble, a chat spoken alone, or a chat among up to five talkers.
// FindChatTileCA looks for places to stand. DoChat gathers its talkers and chooses a chat in
// OnPush, offers it and then plays it line by line in OnExecute, and clears everything in OnPop.
// The player's tap arrives as the owner's IsChatClick, which OnExecute turns into IsChat, the flag
// that separates the offer from the conversation. The speaking itself is left to each character's
// talkPart, and the longer nodes poll its isOver to learn when to go on.
struct DoTalkCA : NodeCA {
    bool Execute(const Node& node) const {
        HomeCharacter* character = Find(node, talker);
        // The node does not wait for the bubble to end: it succeeds in the same tick that starts
        // the talk, and fails only if there is no talker.
        if (character != nullptr) character->talkPart().DoTalk(words, node.GetValue(time));
        return character != nullptr;
    }
    TREE_MEMBERS(NodeCA, talker, words, time);
    ValueCharacter talker{inTree};
    String words = "";  // the path of a picture
    Value<float> time{3};
};

struct DoAutomaticTalkCA : NodeCA {
    TREE_MEMBERS(NodeCA, talker);
    ValueCharacter talker;
};

// Speaks one of the character's default chats alone.
class DoAutomaticTalk final : public NodeOf<DoAutomaticTalkCA> {
    // The early returns start no talk. OnExecute still runs after them and goes by what the talk
    // part reports.
    void OnPush() override {
        _talker = Find(*this, CfgEx().talker);
        if (!_talker || _talker->ca().speakDefaultList.empty()) return;
        const RecordList<SpeakFVO>& chats = _talker->ca().speakDefaultList;
        const FactoryOrder& chat =
            chats[static_cast<std::size_t>(vj::Random::Range(0, static_cast<int>(chats.size())))].id;
        if (chat.id < 1) return;
        TalkPart::Lines lines;
        for (const HomeChatBubbleFVO& line : chat.RequireCA<HomeChatBubbleCA>().chatList) {
            // As with the chat itself, an id below 1 means no record, so the line is left out
            // before RequireCA is called for it.
            if (line.id.id >= 1) lines.emplace_back(line.id.RequireCA<HomeChatContentCA>());
        }
        // This must be set before the talk starts, because SwitchState reads it on its first call.
        _isFree = IsBetweenEmotes(*_talker);
        // The callback tests its Ref to the node before use, so a call that finds it empty does
        // nothing.
        _talker->talkPart().DoAutomaticTalk(lines, [self = Ref(this)](const String& stateName, float duration) {
            if (self) self->SwitchState(stateName, duration);
        });
    }
    // The talker is looked up again on each tick, so the node fails once the tree's value no
    // longer gives one. SwitchState keeps to the talker found in OnPush.
    enNodeState OnExecute() override {
        HomeCharacter* talker = Find(*this, CfgEx().talker);
        if (talker == nullptr) return enNodeState::failure;
        return talker->talkPart().isOver() ? enNodeState::success : enNodeState::running;
    }

    // A line's animation is skipped if the talker was busy at the line before.
    void SwitchState(const String& stateName, float duration) {
        if (_isFree) Emote(*_talker, stateName, duration);
        _isFree = !_isFree && IsBetweenEmotes(*_talker);
    }

    Ref<HomeCharacter> _talker;
    bool _isFree = true;
};

// talkerNumber says how many talkers take part, counted from talker1. Those beyond it are not read
// and may stay empty.
struct DoChatCA : NodeCA {
    TREE_MEMBERS(NodeCA, talker1, talker2, talker3, talker4, talker5, talkerNumber, chatTime);
    ValueCharacter talker1{inTree}, talker2{inTree}, talker3{inTree}, talker4{inTree}, talker5{inTree};
    Value<int> talkerNumber{2};
    Value<float> chatTime{10};  // how long the offer waits for the player's tap
};

using Talkers = std::vector<Ref<HomeCharacter>>;
using ChatCast = std::map<int, Ref<HomeCharacter>>;  // by the number that the chat's lines use

// Returns nullopt if the chat names a character who isn't there.
std::optional<ChatCast> CastChat(const HomeChatBubbleCA& chat, Talkers spares) {
    ChatCast cast;
    // The remaining talkers take the free numbers in order, or in reverse order if the chat names some of them.
    if (chat.chatSpecifyList.empty()) std::ranges::reverse(spares);
    // Counted before the named characters are taken out, so that the numbers tried below span the
    // whole cast and not just the remaining talkers.
    const int count = static_cast<int>(spares.size());
    for (const HomeChatSpecifyFVO& part : chat.chatSpecifyList) {
        const auto found = std::ranges::find_if(spares, [&](const auto& each) { return each->ca().id == part.id.id; });
        if (found == spares.end()) return std::nullopt;
        cast[part.origin] = *found;
        // Taking the character out of the spares keeps it from being given a second number below.
        spares.erase(found);
    }
    // Talkers are taken from the back, and a number the chat has already assigned is passed over
    // without using one up. With talkers A, B, C and no names, the list was reversed to C, B, A,
    // so 1 is A, 2 is B and 3 is C. If the chat names B as 2, A and C remain, so 1 is C and 3 is
    // A.
    for (int number = 1; number <= count && !spares.empty(); ++number) {
        if (cast.try_emplace(number, spares.back()).second) spares.pop_back();
    }
    return cast;
}

// Offers one of the owner's chats with a button above its head, and plays it if the player taps that in time.
class DoChat final : public NodeOf<DoChatCA> {
    // The talkers must be gathered before ChooseChat, which tries to cast each chat from them.
    // Need is called just until `count` talkers are there.
    void OnPush() override {
        const DoChatCA& cfg = CfgEx();
        HomeCharacter& owner = NeedOwner(*this);
        const int count = GetValue(cfg.talkerNumber);
        for (const ValueCharacter* talker : {&cfg.talker1, &cfg.talker2, &cfg.talker3, &cfg.talker4, &cfg.talker5}) {
            if (std::ssize(characters) < count) characters.emplace_back(Need(*this, *talker));
        }
        pushTime = engine::Clock::Get().RealtimeSinceStartup();
        ChooseChat(owner, count);
        if (characters.size() >= 2) FaceEachOther(owner);
    }

    enNodeState OnExecute() override {
        if (!selectCA) return enNodeState::failure;
        HomeCharacter& owner = NeedOwner(*this);
        // This comes before the timeout, so a conversation that has begun is not cut off when the
        // offer's time is up.
        if (owner.IsChat) return Converse();
        if (engine::Clock::Get().RealtimeSinceStartup() - pushTime >= GetValue(CfgEx().chatTime)) {
            EachTalker([](HomeCharacter& talker) { talker.talkPart().HideBubble(); });
            return enNodeState::failure;
        }
        // The exchange uses up the tap, so it counts once. The first line is spoken on the next
        // tick, when IsChat is found set.
        if (std::exchange(owner.IsChatClick, false)) {
            EachTalker([](HomeCharacter& talker) { talker.IsChat = true; });
            // The owner is set separately, since nothing here requires it to be one of the
            // talkers.
            owner.IsChat = true;
        } else {
            owner.talkPart().ShowBubble();
        }
        return enNodeState::running;
    }

    void OnPop() override {
        HomeCharacter* owner = GetOwner<HomeCharacter>();
        // Worked out before the fields and flags below are cleared, because it depends on them. It
        // covers a node that is ended while the button is still showing.
        const bool wasOffered = selectCA && owner != nullptr && !owner->IsChat && !owner->isRecycled;
        EachTalker([](HomeCharacter& talker) { talker.IsChat = false; });
        characters.clear();
        specifyCharacters.clear();
        selectCA = nullptr;
        _linesBegun = 0;
        if (owner != nullptr) owner->IsChat = owner->IsChatClick = false;
        if (wasOffered) owner->talkPart().HideBubble();
    }

    template <class Visit>
    void EachTalker(const Visit& visit) const {
        for (const Ref<HomeCharacter>& talker : characters) {
            if (talker && !talker->isRecycled) visit(*talker);
        }
    }

    // Expects selectCA to be empty, as OnPop leaves it. If no chat suits the number of talkers and
    // can be cast, it stays empty and OnExecute fails.
    void ChooseChat(const HomeCharacter& owner, int count) {
        int total = 0;
        for (const ChatGroupFVO& entry : owner.ca().chatGroupList) {
            const auto& chat = entry.id.RequireCA<HomeChatBubbleCA>();
            // CastChat works on its own copy of the talkers, so a failed cast does not disturb the
            // next one. Chats that cannot be cast are dropped before weighing and take no share of
            // the chance.
            std::optional<ChatCast> cast = chat.chatNumber == count ? CastChat(chat, characters) : std::nullopt;
            if (!cast) continue;
            // Each candidate replaces the choice so far with the chance of its share of the weights so far.
            const int weight = std::max(entry.weight, 0);
            total += weight;
            // The first candidate is taken without a draw. With weights 3 and then 1, the total
            // becomes 4, and the second replaces the first only on a draw of 0, one chance in
            // four. A weight of 0 can win only if no candidate has a positive one.
            if (selectCA && vj::Random::Range(0, total) >= weight) continue;
            selectCA = &chat;
            specifyCharacters = std::move(*cast);
        }
    }

    void FaceEachOther(HomeCharacter& owner) const {
        constexpr std::size_t inFront = 2;  // the third stands before the two, with its back to the camera
        for (std::size_t i = 0; i < characters.size(); ++i) {
            HomeCharacter& other = *characters[i];
            if (i == inFront) Emote(other, "dorm_stand_back", EmojState::untilLeft);
            // The owner cannot face itself, and the third keeps its back turned. With several
            // others left, the owner ends up facing the last of them.
            if (i == inFront || &other == &owner) continue;
            // The two get opposite flips: with the owner at x 5 and the other at x 2, the other is
            // flipped and the owner is not. A character at work keeps its direction.
            const bool isOwnerOnTheRight = owner.tranPart().GetPos().x > other.tranPart().GetPos().x;
            if (!other.IsWorking()) other.flipPart().SetFlip(isOwnerOnTheRight);
            if (!owner.IsWorking()) owner.flipPart().SetFlip(!isOwnerOnTheRight);
        }
    }

    enNodeState Converse() {
        if (_linesBegun > 0 && !SpeakerOf(_linesBegun - 1).talkPart().isOver()) return enNodeState::running;
        if (_linesBegun == selectCA->chatList.size()) return enNodeState::success;
        Chat(SpeakerOf(_linesBegun), selectCA->chatList[_linesBegun].id.RequireCA<HomeChatContentCA>());
        ++_linesBegun;
        return enNodeState::running;
    }

    HomeCharacter& SpeakerOf(std::size_t line) {
        // For a number nobody was cast for, operator[] inserts an empty Ref, which the next test
        // catches together with a speaker who has been recycled.
        const Ref<HomeCharacter>& speaker = specifyCharacters[selectCA->chatList[line].origin];
        if (!speaker || speaker->isRecycled) ThrowMissingInput("speaker");
        return *speaker;
    }

    static void Chat(HomeCharacter& speaker, const HomeChatContentCA& line) {
        // The bubble stays for the longer of the two times: 2 for the words and 3 for the emoji
        // give 3.
        const auto bubbleTime = static_cast<float>(std::max(line.chatTime, line.emojiTime));
        speaker.talkPart().DoChat(line.words, line.emojiName, bubbleTime, static_cast<float>(line.waitTime));
        engine::Log::Info(Format("{0}说了:{1}{2}气泡时间{3}等待时间{4}", speaker.ca().id, line.id, line.words,
                                 bubbleTime, line.waitTime));
        if (!line.actionName.IsNullOrEmpty()) Emote(speaker, line.actionName, static_cast<float>(line.actionTime));
        if (!line.faceName.IsNullOrEmpty())
            speaker.facePart().ChangeFace(line.faceName, static_cast<float>(line.faceTime));
    }

    Talkers characters;
    ChatCast specifyCharacters;
    Ref<const HomeChatBubbleCA> selectCA;
    double pushTime = 0;  // real time
    std::size_t _linesBegun = 0;
};

// Whether the row is free for `distance` tiles from `start`. The edge of the grid is no obstacle.
bool IsRowFree(const TileVO& start, int direction, int distance) {
    HomeMapVO& floor = *start.owner;
    const TileVO* end = floor.GetTileVO(start.x + direction * distance, start.y);
    // Neither the start nor the end tile has to be empty. From x 3 in direction 1 over a distance
    // of 4, tiles 4, 5 and 6 are tested, and reaching 7 gives true. The comparison with `end`
    // comes before the null test: if the end lies off the grid, both are null at the edge and the
    // row counts as free.
    for (int x = start.x + direction;; x += direction) {
        const TileVO* tile = floor.GetTileVO(x, start.y);
        if (tile == end) return true;
        if (tile == nullptr || !tile->isEmpty()) return false;
    }
}

// Finds two places in one row for the owner and its partner, and one between them for a third.
struct FindChatTileCA : ConditionalCA {
    bool Execute(const Node& node) const {
        HomeCharacter& owner = NeedOwner(node);
        HomeCharacter *partner = Find(node, character1), *third = Find(node, character2);
        // Both must be in one room, since the places are worked out from the two tiles'
        // coordinates on the owner's floor.
        if (partner == nullptr || partner->RoomIdx != owner.RoomIdx) return false;
        HomeMapVO& floor = *NeedTile(owner).owner;
        const int gap = node.GetValue(distance);
        const auto [b, direction] = PartnersPlace(NeedTile(owner), NeedTile(*partner), gap);
        TileVO* a = b == nullptr ? nullptr : floor.GetTileVO(b->x - direction * gap, b->y);
        if (a == nullptr) return false;
        if (third != nullptr) {
            // The third's place is midway between the two and one row further in y. The division
            // drops a half: x 3 and 7 give 5, while 3 and 6 give 4.
            TileVO* between = floor.GetTileVO((a->x + b->x) / 2, a->y + 1);
            if (between == nullptr || !between->isEmpty()) return false;
            // Written before the reach tests, unlike tileA and tileB, which are set once all tests
            // have passed.
            node.SetValue(tileC, between);
            if (!third->CanReach(*between)) return false;
        }
        if (!owner.CanReach(*a) || !partner->CanReach(*b)) return false;
        node.SetValue(tileA, a);
        node.SetValue(tileB, b);
        return true;
    }

    // Also returns the direction from the owner's place to the partner's.
    static std::pair<TileVO*, int> PartnersPlace(TileVO& own, TileVO& partners, int gap) {
        const int dx = partners.x - own.x, dy = partners.y - own.y;
        const int sx = engine::Clamp(dx, -1, 1), sy = engine::Clamp(dy, -1, 1);
        if (IsRowFree(partners, -sx, gap)) return {&partners, -sx};
        if (IsRowFree(own, sx, gap)) return {&own, sx};
        if (IsRowFree(own, -sx, gap)) return {&own, -sx};
        TileVO* tried = &own;
        for (int i = 1; i <= std::abs(dx) - 2; ++i) {
            for (int j = 1; j <= std::abs(dy) - 2; ++j) {
                tried = own.owner->GetTileVO(own.x + i * sx, own.y + j * sy);
                if (tried != nullptr && IsRowFree(*tried, -sx, gap)) return {tried, sx};
            }
        }
        return {tried, sx};
    }

    TREE_MEMBERS(ConditionalCA, character1, character2, tileA, tileB, tileC, distance);
    ValueCharacter character1{inTree}, character2{inTree};
    ValueTile tileA{inTree}, tileB{inTree}, tileC{inTree};  // for the owner, the partner and the third
    Value<int> distance{4};
};

}  // namespace

// DoAutomaticTalk and DoChat are registered by their node classes, which keep state between ticks,
// but under the cfgType of their settings structs. The other two need no state and run from the
// settings' own Execute.
void AddTalkNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<FindChatTileCA>({.row = 42, .cfgType = "FindChatTileCA", .menuPath = "角色/Conditional/查询聊天地块"});
    kinds.Add<DoTalkCA>({.row = 52, .cfgType = "DoTalkCA", .menuPath = "角色/Action/吐槽", .checkShort = true});
    kinds.Add<DoAutomaticTalk>(
        {.row = 53, .cfgType = "DoAutomaticTalkCA", .menuPath = "角色/Action/自言自语", .checkShort = true});
    kinds.Add<DoChat>({.row = 54, .cfgType = "DoChatCA", .menuPath = "角色/Action/聊天", .checkShort = true});
}

}  // namespace rail::home::ai
