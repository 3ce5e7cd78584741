#pragma once

#include <functional>
#include <string>

#include "resources/scenes/scene_render_settings.h"
#include "tests/core/started_game.h"
#include "train/world/main_manager.h"
#include "train/world/slice_scene_manager.h"

namespace rail::train {

// The sample game in its main scene, with a train standing at Harbour and a view of 1500. Scripts have `train`, `main`
// and the sample's `Line`.
class MapGame : public StartedGame {
public:
    MapGame();

    std::string Run(std::string_view script);                                      // returns its result as text
    void Until(const std::function<bool()>& isDone, double frameTime = 1.0 / 60);  // throws after two hours
    void Show(const char* scene);                                                  // switches and lets streaming settle
    void Settle();
    // Runs to Summit and back that many times, changing the road section and clearing all events as it goes.
    void BeginShuttle(int roundTrips);
    // Lists an empty chunk for that cell. Without `exists`, loading it fails.
    static void AddChunk(MapCell cell, bool exists = true);

    static std::string LoadedScenes();  // sorted
    static std::string Census();        // the scenes, objects, resource keys and products

    static MainManager& main() { return CBus::Instance().Get<MainManager>(); }
    static SliceSceneManager& chunks() { return CBus::Instance().Get<SliceSceneManager>(); }
};

}  // namespace rail::train
