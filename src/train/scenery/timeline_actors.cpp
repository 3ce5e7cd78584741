// Replacing and dressing the characters of a timeline.

#include <algorithm>

#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/transform.h"
#include "engine/skeleton/skeleton_animation.h"
#include "resources/effects/character_util.h"
#include "train/scenery/timeline_manager.h"

namespace rail::train {

using engine::Log;
using engine::SkeletonAnimation;

namespace {

// Clears the state that belongs to the old skeleton before its data is swapped, then forces a
// rebuild from the new data. `key` decides who holds the loaded data, and so how long it stays.
void Recast(SkeletonAnimation& figure, std::string_view dataPath, const ResKey& key) {
    figure.player.ClearState();
    figure.player.data = Shared(CharacterUtil::GetSkeletonData(dataPath, key));
    figure.player.Initialize(engine::Overwrite::Yes);
}

}  // namespace

void TimelineManager::ReplaceActor(std::string_view timeLinePath, std::string_view path, std::string_view actor) {
    HOT_PATCH(TimelineManager, ReplaceActor, timeLinePath, path, actor);
    const TimeLine* timeline = GetTimeLineByPath(timeLinePath);
    // A timeline that isn't loaded or isn't running is passed over in silence; from here on, each
    // failed step logs an error and leaves the figure as it was.
    if (timeline == nullptr || !timeline->isRunning) return;
    if (!timeline->go) return Log::Error("timeline尚未加载");
    const engine::Transform* node = timeline->go->GetTransform().Find(path);
    if (node == nullptr) return Log::Error(Format("没有{0}这个节点", path));
    // Searches below the node too, and includes inactive objects, so a figure that the cut scene
    // hasn't shown yet can be replaced in advance.
    auto* figure = node->Owner().GetComponentInChildren<SkeletonAnimation>(engine::Inactive::Include);
    if (figure == nullptr) return Log::Error(Format("The node {0} has no skeletal animation", path));
    // The timeline is the key here, so the data goes when `TimeLine::Destroy` releases its assets.
    Recast(*figure, actor, timeline);
}

void TimelineManager::ReplaceAllActors(std::string_view timeLinePath, const std::vector<String>& path,
                                       const std::vector<String>& actor) {
    HOT_PATCH(TimelineManager, ReplaceAllActors, timeLinePath, path, actor);
    // Lists of different length change nothing: three paths with two actors replace none, rather
    // than the first two.
    if (path.size() != actor.size()) return;
    // Pairs go by index, and each is looked up afresh. A path that isn't found logs its error, and
    // the loop goes on with the next pair.
    for (std::size_t i = 0; i < path.size(); ++i) ReplaceActor(timeLinePath, path[i], actor[i]);
}

// Differs from `ReplaceActor` in three ways: the node's path is separated by dots, a missing node
// or figure is skipped without a log entry, and the new data is held by the manager.
void TimelineManager::ReplaceConductor(std::string_view timeLinePath, std::string_view characterGoPath,
                                       std::string_view skeletonDataPath) {
    HOT_PATCH(TimelineManager, ReplaceConductor, timeLinePath, characterGoPath, skeletonDataPath);
    // An empty data path skips the lookup and keeps the present figure.
    const engine::GameObject* node = skeletonDataPath.empty() ? nullptr : FindCharacter(timeLinePath, characterGoPath);
    if (auto* figure =
            node == nullptr ? nullptr : node->GetComponentInChildren<SkeletonAnimation>(engine::Inactive::Include)) {
        // With the manager as key, destroying the timeline doesn't release this data.
        Recast(*figure, skeletonDataPath, *this);
    }
}

void TimelineManager::ChangeSkeletonSkin(std::string_view path, std::string_view characterGoPath,
                                         std::string_view skinJson, bool takeOn) {
    HOT_PATCH(TimelineManager, ChangeSkeletonSkin, path, characterGoPath, skinJson, takeOn);
    // `FindFigure` looks at the named node alone, so the path must lead to the object that carries
    // the animation, not to a parent as `ReplaceActor` allows. Otherwise nothing happens.
    if (auto* figure = FindFigure(path, characterGoPath)) {
        CharacterUtil::ChangeSpineSkin(figure->player, *this, skinJson, takeOn);
    }
}

void TimelineManager::ChangeSkeletonAttachment(std::string_view path, std::string_view characterGoPath,
                                               std::string_view attachmentsJson, bool takeOn) {
    HOT_PATCH(TimelineManager, ChangeSkeletonAttachment, path, characterGoPath, attachmentsJson, takeOn);
    // Follows the same lookup as `ChangeSkeletonSkin`, with the manager again as the key for what
    // is loaded.
    if (auto* figure = FindFigure(path, characterGoPath)) {
        CharacterUtil::ChangeSpineAttachment(figure->player, *this, attachmentsJson, takeOn);
    }
}

void TimelineManager::RefreshSkin(std::string_view timeLinePath, std::string_view characterGoPath,
                                  std::string_view takeOnSkinJson, std::string_view takeOffSkinJson) {
    HOT_PATCH(TimelineManager, RefreshSkin, timeLinePath, characterGoPath, takeOnSkinJson, takeOffSkinJson);
    // Tells two failures apart. A character that can't be found, for instance because the timeline
    // has stopped, is no reason for a warning; one that is there without a valid animation is, and
    // gets it below.
    if (FindCharacter(timeLinePath, characterGoPath) == nullptr) return;
    // The pointer is tested before `IsValid`, as the node may have no animation of its own.
    if (auto* figure = FindFigure(timeLinePath, characterGoPath); figure != nullptr && figure->player.IsValid()) {
        CharacterUtil::ChangeSkin(figure->player, *this, takeOnSkinJson, takeOffSkinJson);
    } else {
        Log::Warning(Format("TimelineManager/RefreshSkin::尝试刷新{0}  {1}时，发现无效的动画，已容错跳过，请检查此项",
                            timeLinePath, characterGoPath));
    }
}

void TimelineManager::InitSceneCharacterSkin(std::string_view timeLinePath, std::string_view characterGoPath,
                                             std::string_view takeOnSkinJson) {
    HOT_PATCH(TimelineManager, InitSceneCharacterSkin, timeLinePath, characterGoPath, takeOnSkinJson);
    if (auto* figure = FindFigure(timeLinePath, characterGoPath)) {
        // Rebuilds the figure first, so the skins go onto a fresh skeleton. `RefreshSkin` instead
        // changes the figure as it stands.
        figure->player.Initialize(engine::Overwrite::Yes);
        CharacterUtil::ChangeSkin(figure->player, *this, takeOnSkinJson, std::string_view());
    }
}

// Gives null unless the timeline is running, its object exists and the path isn't empty, so
// callers need just one check.
engine::GameObject* TimelineManager::FindCharacter(std::string_view timeLinePath,
                                                   std::string_view characterGoPath) const {
    const TimeLine* timeline = GetTimeLineByPath(timeLinePath);
    if (timeline == nullptr || !timeline->isRunning || !timeline->go || characterGoPath.empty()) return nullptr;
    std::string path(characterGoPath);
    // `Find` expects slashes: "body.head" becomes "body/head". A path that already has slashes
    // passes through unchanged.
    std::ranges::replace(path, '.', '/');
    const engine::Transform* node = timeline->go->GetTransform().Find(path);
    return node == nullptr ? nullptr : &node->Owner();
}

// Null means either no such character or no animation on that very node; children aren't searched.
SkeletonAnimation* TimelineManager::FindFigure(std::string_view timeLinePath, std::string_view characterGoPath) const {
    const engine::GameObject* node = FindCharacter(timeLinePath, characterGoPath);
    return node == nullptr ? nullptr : node->GetComponent<SkeletonAnimation>();
}

}  // namespace rail::train
