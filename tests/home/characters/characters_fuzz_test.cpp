/*
 * Plays a long random sequence of orders on up to five characters and three seats, then recycles
 * the characters and checks that nothing is still reserved. Act keeps the lists filled with live
 * objects, gives one order and lets a few frames pass; RecycleAll and ExpectNoTraces follow after
 * a hundred such steps. One game serves all the rounds, so what one leaves behind would burden the
 * next.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tests/damage.h"
#include "tests/home/characters/character_game.h"

namespace rail::home {
namespace {

// Gives characters random orders while furniture, rooms and the characters themselves come and go.
class UnrulyHome : public CharacterGame {
public:
    void Act() {
        // Orders, callbacks and rebuilt rooms may have recycled some since the last step, and Any
        // must not pick those.
        std::erase_if(_characters, [](const Ref<HomeCharacter>& one) { return !one || one->isRecycled; });
        std::erase_if(_seats, [](const Ref<HomeFurniture>& one) { return !one || one->isRecycled; });
        if (_characters.size() < 5) _characters.emplace_back(Add(portable, {Below(12), Below(6)}));
        if (_seats.empty()) {
            for (const int x : {2, 5, 8}) _seats.emplace_back(Put(seat, {x, 1}));
        }
        Order(Any(_characters), Any(_seats));
        if (Below(300) == 0) BuildRooms({sample::plainCoach, sample::plainCoach});
        if (Below(30) == 0) Below(2) == 0 ? LookAway() : LookAt(tile(6, 3));
        // Often no frame passes at all, so the next order can meet a character before the last one
        // has taken effect.
        app.Frames(Below(8));
    }

    void RecycleAll() {
        for (const Ref<HomeCharacter>& one : _characters) {
            if (one) one->needRecycle = true;
        }
        app.Frames(2);
    }

    // Holds only after RecycleAll, since a living character still occupies its tile.
    void ExpectNoTraces() const {
        EXPECT_EQ(supervisor().curPassengerSitNum, 0);
        for (const Ref<HomeFurniture>& piece : _seats) EXPECT_FALSE(piece && piece->IsUsing());
        for (const int index : {0, 1}) {
            for (const TileVO& place : room(index).floorMap().vo.Tiles()) {
                EXPECT_FALSE(place.isTarget);
                EXPECT_TRUE(place.homeCharacter.empty());
            }
        }
    }

private:
    void Order(HomeCharacter& character, HomeFurniture& piece) {
        using enum enCharacterStates;
        StateMachine& states = character.stateMachine();
        TileVO& place = tile(Below(12), Below(6), Below(8) / 7);
        // The seat is used from the tile one to its right, matching offsetX=1 in its skin.
        TileVO& beside = tile(piece.PosX + 1, piece.PosY);
        const bool force = Below(2) == 0;
        // Passed as a callback, so that a character is recycled in the middle of its own state
        // change or animation.
        const auto recycle = [self = Ref(character)] { self->Recycle(); };
        switch (Below(18)) {
            case 0: character.movePart().MovePos(&place); break;
            case 1: character.WalkToTap(place); break;
            case 2: character.SetTile(&place); break;
            case 3: character.movePart().Stop(); break;
            case 4:
                character.SetTile(&beside);
                character.workPart().SetWork(&piece);
                states.GotoState(work, &piece, force);
                break;
            case 5: states.ForceInitWorkState(piece); break;
            // Reserves the seat and walks there without starting to work, so later orders can
            // break in on the way.
            case 6:
                character.workPart().SetOpData(&piece, engine::Clock::Get().Time(), 1, &beside, 0);
                character.movePart().MovePos(&beside);
                break;
            case 7: states.GotoState(idle, states.workState.homeFurniture(), force, [] {}); break;
            case 8: states.GotoState(idle, states.workState.homeFurniture(), true, recycle); break;
            // The duration is one of -2, -1, 0 and 1, which covers times that are over before they
            // begin.
            case 9: states.GotoState(emoj, EmojState::Request("wave", static_cast<float>(Below(4) - 2)), force); break;
            case 10: states.GotoState(force ? pick : normal, {}, true); break;
            case 11: character.animePart().Play("wave", force, recycle); break;
            case 12: character.groupPart().MakeGroup(); break;
            case 13:
                if (const Shared<HomeGroup> group = Any(_characters).groupPart().group)
                    character.groupPart().JoinGroup(*group);
                break;
            case 14: force ? character.groupPart().BreakUpGroup() : character.groupPart().LeaveGroup(); break;
            case 15:
                character.targetCharacter = Any(_characters);
                character.talkPart().SetTalkFace();
                character.talkPart().DoChat("hello", "", 0.2f, 0.2f);
                break;
            case 16:
                character.pro = enHomeProType::speical;
                character.effectPart().ShowOutline(0.3f);
                break;
            default:
                // Recycling comes up in one order of 72 (18 times 4), so that characters live long
                // enough to get entangled.
                if (Below(4) == 0) force ? character.Recycle() : piece.Recycle();
        }
    }

    int Below(int end) { return static_cast<int>(_random() % end); }
    template <class T>
    T& Any(const std::vector<Ref<T>>& all) {
        // The list must not be empty; Act refills both before it gives an order.
        return *all[_random() % all.size()];
    }

    std::mt19937 _random{Damage::Seed()};
    std::vector<Ref<HomeCharacter>> _characters;
    std::vector<Ref<HomeFurniture>> _seats;
};

TEST(CharactersFuzz, NoOrderOfEventsThrowsOrLeavesAReservationBehind) {
    UnrulyHome game;
    for (int round = 0; round < 10 && !HasFailure(); ++round) {
        for (int i = 0; i < 100; ++i) game.Act();
        game.RecycleAll();
        game.ExpectNoTraces();
    }
}

}  // namespace
}  // namespace rail::home
