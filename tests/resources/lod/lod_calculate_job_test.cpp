/*
 * Feeds the level selection with a single group whose size on screen changes from run to run, and
 * checks the level chosen each time. The result of one run stays in place for the next, which is
 * what makes the hysteresis visible. The helpers that turn a camera and bounds into screen
 * fractions are checked separately.
 */
#include "resources/lod/lod_calculate_job.h"

#include <gtest/gtest.h>

namespace rail::LODGroupIJob {
namespace {

// Runs one selection for each screen fraction in `parts`, on a single group.
std::vector<std::int32_t> Choose(const Float8& heights, const std::vector<float>& parts) {
    JobValueMode values{.bounds = {{}}, .lodRelative = {heights}, .result = {{}}};
    std::vector<std::int32_t> levels;
    for (const float part : parts) {
        // Ten units away and with a factor of 1, a size of part * 10 covers exactly part: 0.45
        // gives 4.5 / 10.
        values.bounds[0] = {{0, 0, 10}, part * 10};
        LODCalculateJob{.camera = {.preRelative = 1}, .values = values}.Execute(0, 1);
        levels.push_back(values.result[0].lodLevel);
    }
    return levels;
}

TEST(LODCalculateJob, SelectsTheFinestSuitableLevelWithHysteresis) {
    struct Case {
        const char* name;
        Float8 heights;
        std::vector<float> parts;
        std::vector<std::int32_t> levels;
    };
    // A level is kept a little below its height: 0.28 stays on the level of 0.3, 0.26 doesn't. The
    // way back to a finer level, or from -1, takes the full height, so 0.095 isn't enough for 0.1.
    const Case cases[] = {
        {.name = "a new group counts as on the finest", .heights = {0.6f, 0.3f, 0.1f}, .parts = {0.55f}, .levels = {0}},
        {.name = "borders",
         .heights = {0.6f, 0.3f, 0.1f},
         .parts = {0.45f, 0.28f, 0.26f, 0.61f},
         .levels = {1, 1, 2, 0}},
        {.name = "back needs the full height",
         .heights = {0.6f, 0.3f},
         .parts = {0.5f, 0.59f, 0.61f},
         .levels = {1, 1, 0}},
        {.name = "too small", .heights = {0.6f, 0.3f, 0.1f}, .parts = {0.05f, 0.095f, 0.11f}, .levels = {-1, -1, 2}},
        {.name = "too small for all eight",
         .heights = {8, 7, 6, 5, 4, 3, 2, 1},
         .parts = {0.5f, 1.5f},
         .levels = {-1, 7}},
        {.name = "the finest may have no height", .heights = {}, .parts = {0.001f}, .levels = {0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Choose(c.heights, c.parts), c.levels);
    }
}

TEST(QuadTreeSpaceManager, MeasuresInFractionsOfScreenHeight) {
    using M = QuadTreeSpaceManager;
    // Perspective: 1 / (2 * tan 45°) = 0.5. Orthographic: 1 / (2 * 5), times 2, is 0.2, and the
    // angle drops out.
    EXPECT_FLOAT_EQ(M::SettingCamera(false, 5, 90, 1), 0.5f);
    EXPECT_FLOAT_EQ(M::SettingCamera(true, 5, 90, 2), 0.2f);
    const Bounds house{{0, 0, 10}, 8};
    const float height = M::GetRelativeHeight(house, {0, 0, 20}, 0.5f, {0, 0, 10});
    // 8 * 0.5 / 20 = 0.2; the next check solves the same for the distance.
    EXPECT_FLOAT_EQ(height, 0.2f);
    EXPECT_FLOAT_EQ(M::GetReDistance(house, 0.5f, height), 20);
}

}  // namespace
}  // namespace rail::LODGroupIJob
