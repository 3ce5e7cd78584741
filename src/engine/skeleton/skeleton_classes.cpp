/*
 * Registers the skeleton types with the class registry under "Engine." names and lists the members
 * that can be reached by name. The types go in from the inside out: motions first, then the setup
 * data, then track entries and the component that plays them. Each member is given as text and as
 * a pointer to member, so renaming it in C++ leaves its registered name alone. A new member stays
 * unknown to the registry until it is listed here.
 */
#include "engine/skeleton/skeleton_classes.h"

#include "engine/skeleton/player_members.h"
#include "engine/skeleton/skeleton_animation.h"

namespace rail::engine {

namespace {

void DescribeMotions(ClassRegistry& classes) {
    // The enumerators are paired with their names by hand, so a new BoneMove needs its own pair.
    classes.AddEnumeration<BoneMove>(
        "Engine.BoneMove",
        {{"Rotate", BoneMove::Rotate}, {"Translate", BoneMove::Translate}, {"Scale", BoneMove::Scale}});
    classes.Add<BoneTimeline::Key>("Engine.BoneTimeline.Key")
        .Field("time", &BoneTimeline::Key::time)
        .Field("value", &BoneTimeline::Key::value)
        .Field("isStepped", &BoneTimeline::Key::isStepped);
    classes.Add<BoneTimeline>("Engine.BoneTimeline")
        .Field("bone", &BoneTimeline::bone)
        .Field("move", &BoneTimeline::move)
        .Field("keys", &BoneTimeline::keys);
    classes.Add<SlotTimeline::Key>("Engine.SlotTimeline.Key")
        .Field("time", &SlotTimeline::Key::time)
        .Field("attachment", &SlotTimeline::Key::attachment);
    classes.Add<SlotTimeline>("Engine.SlotTimeline")
        .Field("slot", &SlotTimeline::slot)
        .Field("keys", &SlotTimeline::keys);
    // The second type argument is the base class; inherited members, such as the asset's name,
    // aren't repeated in this list.
    classes.Add<SkeletonMotion, Asset>("Engine.SkeletonMotion")
        .Field("length", &SkeletonMotion::length)
        .Field("bones", &SkeletonMotion::bones)
        .Field("slots", &SkeletonMotion::slots);
}

void DescribeData(ClassRegistry& classes) {
    classes.Add<Attachment>("Engine.Attachment")
        .Field("name", &Attachment::name)
        .Field("path", &Attachment::path)
        .Field("sprite", &Attachment::sprite)
        .Field("position", &Attachment::position)
        .Field("rotation", &Attachment::rotation)
        .Field("size", &Attachment::size);
    // The slot is a number here, while timelines and setup data refer to slots and bones by name.
    // Reordering a skeleton's slots therefore changes what these entries refer to.
    classes.Add<Skin::Entry>("Engine.Skin.Entry")
        .Field("slot", &Skin::Entry::slot)
        .Field("name", &Skin::Entry::name)
        .Field("attachment", &Skin::Entry::attachment);
    classes.Add<Skin>("Engine.Skin")
        .Constructor<std::string_view>()
        .Field("name", &Skin::name)
        .Field("entries", &Skin::entries);
    classes.Add<BoneData>("Engine.BoneData")
        .Field("name", &BoneData::name)
        .Field("parent", &BoneData::parent)
        .Field("position", &BoneData::position)
        .Field("rotation", &BoneData::rotation)
        .Field("scale", &BoneData::scale);
    classes.Add<SlotData>("Engine.SlotData")
        .Field("name", &SlotData::name)
        .Field("bone", &SlotData::bone)
        .Field("attachment", &SlotData::attachment)
        .Field("color", &SlotData::color);
    classes.Add<SkeletonData, Asset>("Engine.SkeletonData")
        .Field("bones", &SkeletonData::bones)
        .Field("slots", &SkeletonData::slots)
        .Field("skins", &SkeletonData::skins)
        .Field("motions", &SkeletonData::motions);
}

}  // namespace

void DescribeSkeleton(ClassRegistry& classes) {
    DescribeMotions(classes);
    DescribeData(classes);
    // Whether an entry is complete follows from its time and length, so it is a property without a
    // stored field. The motion and the crossfade values aren't registered.
    classes.Add<TrackEntry>("Engine.TrackEntry")
        .Field("loop", &TrackEntry::loop)
        .Field("time", &TrackEntry::time)
        .Field("speed", &TrackEntry::speed)
        .Field("complete", &TrackEntry::complete)
        .Property("isComplete", &TrackEntry::IsComplete);
    // The component's player isn't registered as a field here; the registration is handed on to
    // DescribePlayer instead.
    auto animation = classes.Add<SkeletonAnimation, Behaviour>("Engine.SkeletonAnimation");
    DescribePlayer(animation);
}

}  // namespace rail::engine
