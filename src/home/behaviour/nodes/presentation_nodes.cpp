// Animations and faces.
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/animation/animator.h"
#include "home/behaviour/nodes/home_node.h"

namespace rail::home::ai {

namespace {

// ShowAnimeCA builds on these fields too, so a change here reaches both emote nodes and their tree
// files.
struct ShowEmotionCA : NodeCA {
    TREE_MEMBERS(NodeCA, animeName, still);
    String animeName = "";
    Value<float> still = TreeVariable(EmojState::once);  // the seconds to loop it
};

// Starts the emote on one tick and then only asks, tick after tick, whether the owner may leave
// the state. It succeeds once MayLeaveState says yes.
class ShowEmotion final : public NodeOf<ShowEmotionCA> {
    enNodeState OnExecute() override {
        HomeCharacter& owner = NeedOwner(*this);
        // The exchange sets the flag and hands back its old value. On the first tick that is
        // false, so the emote starts, and the flag, by now true, makes the same tick return
        // running.
        if (std::exchange(_isPlaying, true)) {
            _isPlaying = !MayLeaveState(owner);
        } else {
            owner.facePart().ResetFace();
            Emote(owner, CfgEx().animeName, GetValue(CfgEx().still));
        }
        return _isPlaying ? enNodeState::running : enNodeState::success;
    }

    // Still set if the node was left early. Its next run then only waits for the current state to end.
    bool _isPlaying = false;
};

struct ShowAnimeCA : ShowEmotionCA {
    TREE_MEMBERS(ShowEmotionCA, target, isKeep, resetFace);
    ValueCharacter target{inTree};
    Value<bool> isKeep{true};  // waits for the emote's end
    Value<bool> resetFace;
};

// Unlike ShowEmotion it acts on a character from the tree, looked up anew on each tick, and fails
// if there is none.
class ShowAnime final : public NodeOf<ShowAnimeCA> {
    enNodeState OnExecute() override {
        const ShowAnimeCA& cfg = CfgEx();
        HomeCharacter* character = Find(*this, cfg.target);
        if (character == nullptr) return enNodeState::failure;
        if (GetValue(cfg.resetFace)) character->facePart().ResetFace();
        if (_isPlaying) {
            _isPlaying = !IsBetweenEmotes(*character);
        } else {
            Emote(*character, cfg.animeName, GetValue(cfg.still));
            // With isKeep false the flag stays false: the node succeeds on the tick that starts
            // the emote, and its next run starts one again. With true, later ticks wait for
            // IsBetweenEmotes.
            _isPlaying = GetValue(cfg.isKeep);
        }
        return _isPlaying ? enNodeState::running : enNodeState::success;
    }

    bool _isPlaying = false;
};

// The faces' animations, by their number in tree files.
constexpr const char* faceAnimations[] = {
    "dorm_e_default", "dorm_e_default02", "dorm_e_happy", "dorm_e_happy02", "dorm_e_happy03",   "dorm_e_happy04",
    "dorm_e_anger",   "dorm_e_anger02",   "dorm_e_sad",   "dorm_e_sad02",   "dorm_e_surprisal",
};
// Only the default has a name. A tree file may hold another index into faceAnimations; 2 is
// "dorm_e_happy".
enum class enFaceType : std::int32_t { dorm_e_happy = 2 };

struct ChangeFaceCA : NodeCA {
    bool Execute(const Node& node) const {
        // Going through unsigned lets one comparison catch both ends. The table has 11 entries, so
        // 0 to 10 pass, while -1 turns into 4294967295 and throws.
        const auto face = static_cast<std::uint32_t>(anime);
        if (face >= std::size(faceAnimations)) throw OutOfRangeException(Format("there is no face {0}", face));
        NeedOwner(node).facePart().ChangeFace(faceAnimations[face], static_cast<float>(time));
        return true;
    }
    TREE_MEMBERS(NodeCA, anime, time);
    enFaceType anime = enFaceType::dorm_e_happy;
    int time = static_cast<int>(FacePart::forever);
};

// Succeeds as soon as the animation is started and does not wait for its end.
struct PlayFurnitureAnimationCA : ConditionalCA {
    bool Execute(const Node& node) const {
        const HomeFurniture* piece = Find(node, furniture);
        const String state = node.GetValue(animationName);
        // The piece must be there before its view is looked at, and the view before its animator
        // is fetched. An empty state name also fails here, before Play.
        if (piece == nullptr || !piece->view || state.IsNullOrEmpty()) return false;
        auto* animator = piece->view->GetComponentInChildren<engine::Animator>();  // the view holds the models
        if (animator != nullptr) animator->Play(state, 0, 0);
        return animator != nullptr;
    }
    TREE_MEMBERS(ConditionalCA, furniture, animationName);
    ValueFurniture furniture{inTree};
    Value<String> animationName;
};

// Does nothing, and succeeds.
struct TriggerSceneEventCA : NodeCA {
    TREE_MEMBERS(NodeCA, sceneEvent);
    String sceneEvent = "";
};

}  // namespace

// Structs with an Execute of their own are added directly, the others through a NodeOf class. The
// cfgType text must stay in step with the tree files that name it.
void AddPresentationNodes(BehaviorTreeFactory& kinds) {
    kinds.Add<ShowAnime>({.row = 61, .cfgType = "ShowAnimeCA", .menuPath = "角色/Action/播放动作", .checkShort = true});
    kinds.Add<ShowEmotion>(
        {.row = 62, .cfgType = "ShowEmotionCA", .menuPath = "角色/Action/表达情绪", .checkShort = true});
    kinds.Add<ChangeFaceCA>(
        {.row = 63, .cfgType = "ChangeFaceCA", .menuPath = "角色/Action/切换表情", .checkShort = true});
    kinds.Add<NodeOf<TriggerSceneEventCA>>(
        {.row = 74, .cfgType = "TriggerSceneEventCA", .menuPath = "角色/Action/触发关卡事件"});
    kinds.Add<PlayFurnitureAnimationCA>(
        {.row = 91, .cfgType = "PlayFurnitureAnimationCA", .menuPath = "家具/Action/播放家具动画", .checkShort = true});
}

}  // namespace rail::home::ai
