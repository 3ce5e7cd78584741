/*
 * Checks how a character's look changes when attachments from other packed skeletons are put into
 * its slots. A request is JSON that names a skeleton and a skin or attachment in it, or a list of
 * such pairs, and Looks() turns the visible result into one string to compare. Slots are matched
 * by name, and changes go into a skin of the figure's own, so the skeleton data stays as it was.
 * ChangeSpineSkin and ChangeSpineAttachment report missing items in game.said, whereas malformed
 * JSON throws before anything changes.
 */
#include "resources/effects/character_util.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "tests/resources/packed_game.h"

namespace rail {
namespace {

using namespace engine;

Shared<Attachment> Picture(std::string_view name, std::string_view path) {
    auto picture = MakeShared<Attachment>();
    picture->name = name;
    picture->path = path;
    return picture;
}

// A passenger in a grey coat, and a rack with a fur hat and a long coat whose slots are in a different order.
class Wardrobe : public testing::Test {
protected:
    // The hat slot asks for an attachment that the default skin does not contain, so the figure
    // starts as "grey coat, nothing, bag".
    Wardrobe() {
        const auto data = MakeShared<SkeletonData>();
        data->bones = {{.name = "body", .parent = ""}};
        data->slots = {{.name = "coat", .bone = "body", .attachment = "coat"},
                       {.name = "hat", .bone = "body", .attachment = "hat"},
                       {.name = "hand", .bone = "body", .attachment = "bag"}};
        const auto common = MakeShared<Skin>("default");
        common->Set(0, "coat", Picture("coat", "grey coat"));
        common->Set(2, "bag", Picture("bag", "bag"));
        data->skins = {common};
        figure.data = data;
        figure.Initialize(Overwrite::No);
    }

    // Lists the slots in the figure's order: coat, hat, hand. It shows paths, because a
    // replacement can have the same name as what it replaces, such as "coat".
    std::string Looks() {
        std::string looks;
        for (int slot = 0; slot < 3; ++slot) {
            const Attachment* shown = figure.GetSkeleton().GetAttachment(slot);
            looks += (slot > 0 ? ", " : "") + (shown == nullptr ? "nothing" : shown->path.Str());
        }
        return looks;
    }

    // Rack has the hat in slot 0 and the coat in slot 1, the reverse of the figure, so copying by
    // index would mix them up. Its stick has no slot of that name on the figure. Twin uses the
    // figure's own order.
    PackedGame game{"",
                    {{"Rack.asset", R"({"class": "Engine.SkeletonData", "bones": [{"name": "rack"}],
        "slots": [{"name": "hat"}, {"name": "coat"}, {"name": "stick"}],
        "skins": [{"name": "winter", "entries": [
                      {"slot": 0, "name": "hat", "attachment": {"name": "hat", "path": "fur hat"}},
                      {"slot": 1, "name": "coat", "attachment": {"name": "coat", "path": "long coat"}},
                      {"slot": 2, "name": "stick", "attachment": {"name": "stick", "path": "stick"}}]},
                  {"name": "default", "entries": [
                      {"slot": 2, "name": "stick", "attachment": {"name": "stick", "path": "stick"}}]}]})"},
                     {"Twin.asset", R"({"class": "Engine.SkeletonData", "bones": [{"name": "body"}],
        "slots": [{"name": "coat"}, {"name": "hat"}, {"name": "hand"}],
        "skins": [{"name": "summer", "entries": [
                      {"slot": 0, "name": "coat", "attachment": {"name": "coat", "path": "shirt"}},
                      {"slot": 1, "name": "hat", "attachment": {"name": "hat", "path": "straw hat"}}]}]})"}}};
    SkeletonPlayer figure;
    Object key;
};

TEST_F(Wardrobe, SkinsAreAppliedBySlotName) {
    // The first two entries fail, one for its skeleton and one for its skin. Each is reported, and
    // the third is still applied.
    const std::string winter = R"({"1": {"resPath": "Nothing", "skinPath": "winter"},
                                   "2": {"resPath": "Rack", "skinPath": "spring"},
                                   "3": {"resPath": "Rack", "skinPath": "winter"}})";
    CharacterUtil::ChangeSpineSkin(figure, key, winter, true);
    EXPECT_EQ(Looks(), "long coat, fur hat, bag") << game.said;
    EXPECT_NE(game.said.find("找不到路径为Nothing的SpineData"), std::string::npos);
    EXPECT_NE(game.said.find("Rack找不到名称为spring皮肤"), std::string::npos);
    EXPECT_EQ(figure.GetSkeleton().GetSkin()->name, "customSkin");

    CharacterUtil::ChangeSpineSkin(figure, key, winter, false);
    // Taking the skin off empties the slots it had filled and does not bring the grey coat back.
    // Doing it again is harmless.
    EXPECT_EQ(Looks(), "nothing, nothing, bag");
    CharacterUtil::ChangeSpineSkin(figure, key, winter, false);
    EXPECT_TRUE(figure.GetSkeleton().GetSkin()->entries.empty());
}

TEST_F(Wardrobe, InvalidJsonChangesNothing) {
    // In turn: cut-off text, a list at the top, an entry that is no object, and a key that is no
    // number. The third also has a valid entry before the bad one, which must not be applied
    // either.
    const char* const faults[] = {"{", "[1]", R"({"1": {"resPath": "Rack", "skinPath": "winter"}, "2": 5})",
                                  R"({"one": {"resPath": "Rack", "skinPath": "winter"}})"};
    for (const char* text : faults) {
        EXPECT_THROW(CharacterUtil::ChangeSpineSkin(figure, key, text, true), FormatException) << text;
    }
    EXPECT_EQ(Looks(), "grey coat, nothing, bag");
}

TEST_F(Wardrobe, SharedSkinsAreNotModified) {
    // The figure now wears the skin that belongs to its data, so the change has to go into a copy.
    figure.GetSkeleton().SetSkin("default");
    CharacterUtil::ChangeSpineSkin(figure, key, R"({"1": {"resPath": "Rack", "skinPath": "winter"}})", true);
    EXPECT_EQ(Looks(), "long coat, fur hat, bag");
    EXPECT_EQ(figure.data->DefaultSkin()->Find(0, "coat")->path, "grey coat");
}

TEST_F(Wardrobe, SingleAttachmentsGoToTheNamedSlot) {
    // Doubled braces stand for single ones in the result. The target names say what is taken from
    // Rack, and the replace names say where it goes on the figure.
    const auto stick = [](std::string_view slot, std::string_view name) {
        return Format(R"({{"a": {{"b": {{"resPath": "Rack", "targetSlotName": "stick", "targetAttachName": "{1}",
                                         "replaceSlotName": "{0}", "replaceAttachName": "{2}"}}}}}})",
                      slot, "stick", name);
    };
    CharacterUtil::ChangeSpineAttachment(figure, key, stick("hand", "cane"), true);
    EXPECT_EQ(Looks(), "grey coat, nothing, bag") << "only in the skin, as the slot begins with another";
    EXPECT_NE(figure.GetSkeleton().GetSkin()->Find(2, "cane"), nullptr);
    // "bag" is the attachment that the hand slot shows, so replacing it is visible at once, unlike
    // "cane" above.
    CharacterUtil::ChangeSpineAttachment(figure, key, stick("hand", "bag"), true);
    EXPECT_EQ(Looks(), "grey coat, nothing, stick");
    CharacterUtil::ChangeSpineAttachment(figure, key, stick("tail", "bag"), true);
    EXPECT_NE(game.said.find("主骨骼没有找到插槽tail"), std::string::npos);
    CharacterUtil::ChangeSpineAttachment(figure, key, stick("hand", "bag"), false);
    EXPECT_EQ(Looks(), "grey coat, nothing, nothing");
}

TEST_F(Wardrobe, ChangeSkinCreatesANewSkin) {
    // Here each key holds a list, which may be empty. An entry whose skeleton is missing is
    // skipped without a message.
    const std::string summer = R"({"1": [{"resPath": "Twin", "skinPath": "summer"}, {"resPath": "Nothing"}], "2": []})";
    CharacterUtil::ChangeSkin(figure, key, summer, "");
    EXPECT_EQ(Looks(), "shirt, straw hat, bag");
    EXPECT_EQ(figure.GetSkeleton().GetSkin()->name, "custom");
    EXPECT_EQ(game.said, "");

    // The last argument is the old look to take off. It must go before the new one is put on, or
    // the same clothes in both would vanish.
    CharacterUtil::ChangeSkin(figure, key, summer, summer);
    EXPECT_EQ(Looks(), "shirt, straw hat, bag") << "although nothing is below the hat";
    // Unlike ChangeSpineSkin, this brings the grey coat back, and the skin itself ends up without
    // entries.
    CharacterUtil::ChangeSkin(figure, key, "", summer);
    EXPECT_EQ(Looks(), "grey coat, nothing, bag");
    EXPECT_TRUE(figure.GetSkeleton().GetSkin()->entries.empty());

    const CharacterUtil::CharacterSkinInfo infos[] = {{.resPath = "Twin", .skinPath = "summer"}};
    CharacterUtil::ChangeSkin(figure, key, infos, {});
    EXPECT_EQ(Looks(), "shirt, straw hat, bag");
    // The overload for lists writes the default coat into the skin as an entry, where the JSON one
    // leaves the skin empty.
    CharacterUtil::ChangeSkin(figure, key, {}, infos);
    EXPECT_EQ(figure.GetSkeleton().GetSkin()->Find(0, "coat")->path, "grey coat") << "lists put the defaults back";
}

}  // namespace
}  // namespace rail
