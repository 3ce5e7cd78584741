/*
 * Measures whole frames of a home in which each character strolls under the same behaviour tree.
 * The tree is put together as JSON, compiled, and given to the game as a file that the characters
 * name when they are created.
 */
#include <benchmark/benchmark.h>

#include "tests/home/managers/peopled_home.h"

namespace rail::home {
namespace {

// A whole frame. Each character's tree looks for its nearest neighbour, then for a tile, and walks there.
void FrameOfStrollingCharacters(benchmark::State& state) {
    using namespace ai::json;
    const std::string stroll = Parent(
        "Sequence",
        {Parent("Success",
                {Kind("FindRoleByRange", {Var("character1", "Character", "other"), Const("maxNumber", "int", "1")})}),
         Kind("FindRandomTile", {Var("tile", "Tile", "goal")}),
         Kind("Move", {Member("mover", ValueJson("Character", {})), Var("target", "Tile", "goal")})});
    const std::string file = File({Tree("stroll", stroll, {Declare("Tile", "goal"), Declare("Character", "other")})});
    PeopledHome game({{"AI/Life_compressed.bytes", ai::CompileTreeFile("Life", file)}});
    // 100 characters get 10 rooms. The count has to be a multiple of perRoom: with 105, the last
    // five would ask for room 10, which wasn't built.
    const int count = static_cast<int>(state.range(0)), perRoom = 10;
    game.BuildRooms(std::vector(static_cast<std::size_t>(count / perRoom), sample::plainCoach));
    for (int i = 0; i < count; ++i) {
        game.people().CreateCharacter(game.walker, i / perRoom, {.isRandom = true, .aiTree = "Life:stroll"});
    }
    // Keeps the first frames after creation out of the measurement.
    game.app.Frames(120);
    for (auto _ : state) game.app.Frame();
    state.SetItemsProcessed(state.iterations() * count);
}
BENCHMARK(FrameOfStrollingCharacters)->Arg(100)->Arg(1000);

}  // namespace
}  // namespace rail::home
