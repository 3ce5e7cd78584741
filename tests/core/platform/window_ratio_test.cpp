/*
 * Checks that a running component corrects the window's height to fit its width, and that the
 * ratio outlives the component. The fixture resizes the window, lets one frame pass and reads the
 * height that results. The app is declared before the keeper because game objects need it.
 */
#include "core/platform/window_ratio.h"

#include <gtest/gtest.h>

#include "engine/platform/application.h"
#include "engine/platform/window.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail {
namespace {

class WindowRatioTest : public testing::Test {
protected:
    static WindowRatioAdjustComp& AddKeeper() {
        return engine::GameObject::Create("Keeper").AddComponent<WindowRatioAdjustComp>();
    }
    int HeightAfterResizing(int width, int height) {
        engine::Window::Get().Move(0, 0, width, height);
        app.Frame();
        return engine::Window::Get().Rectangle().bottom;
    }

    engine::HeadlessApp app;
    WindowRatioAdjustComp& keeper = AddKeeper();
};

TEST_F(WindowRatioTest, TheHeightFollowsTheWidthWhileRunning) {
    // With the initial ratio, 1600 wide calls for 900 high, so 1000 is corrected. A height of 903
    // is 3 off and stays.
    EXPECT_EQ(HeightAfterResizing(1600, 1000), 900);
    EXPECT_EQ(HeightAfterResizing(1600, 903), 903) << "within the tolerance";
    WindowRatioAdjustHelper::Stop();
    EXPECT_EQ(HeightAfterResizing(1600, 1000), 1000);
    WindowRatioAdjustHelper::Run();
    WindowRatioAdjustHelper::SetRatio(0);
    EXPECT_EQ(HeightAfterResizing(1600, 1000), 1000);
}

TEST_F(WindowRatioTest, TheRatioIsKeptForTheNextStartButNotOnPhones) {
    WindowRatioAdjustHelper::SetRatio(4.0f / 3);
    engine::Application::Get().platform = engine::Platform::Android;
    // Ignored on Android. Had it been kept, the new keeper would give 1600 / 2 = 800 instead of
    // 1600 / (4 / 3) = 1200.
    WindowRatioAdjustHelper::SetRatio(2);
    engine::GameObject::DestroyImmediate(&keeper.Owner());
    AddKeeper();
    EXPECT_EQ(HeightAfterResizing(1600, 900), 1200);
}

}  // namespace
}  // namespace rail
