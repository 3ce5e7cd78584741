/*
 * Makes the `player` of a component available through the class registry, as stored properties and
 * callable methods. The accessors forward to `figure.player`, so the component keeps no second
 * copy of these values. Setting a property only assigns the player's member, while the methods
 * call the player, its tracks or its skeleton. An unknown skin, slot or attachment makes the
 * setters of the skeleton throw, and that exception passes through to the caller.
 */
#pragma once

#include "base/registry/class_builder.h"
#include "engine/skeleton/skeleton_player.h"

namespace rail::engine {

// Registers the skeleton members of a component that has a `player`.
template <class T>
ClassBuilder<T>& DescribePlayer(ClassBuilder<T>& builder) {
    // The strings are the registered names and don't depend on the C++ members, so those can be
    // renamed without changing them. The plus sign turns each lambda into a plain function
    // pointer, so the lambdas can't capture anything. T is checked only when the template is
    // instantiated.
    return builder
        .StoredProperty(
            "skeletonData", +[](const T& figure) { return figure.player.data; },
            +[](T& figure, const Shared<SkeletonData>& data) { figure.player.data = data; })
        .StoredProperty(
            "initialSkinName", +[](const T& figure) { return figure.player.initialSkin; },
            +[](T& figure, const String& name) { figure.player.initialSkin = name; })
        .StoredProperty(
            "startingAnimation", +[](const T& figure) { return figure.player.startingAnimation; },
            +[](T& figure, const String& name) { figure.player.startingAnimation = name; })
        .StoredProperty(
            "startingLoop", +[](const T& figure) { return figure.player.startingLoop; },
            +[](T& figure, bool loop) { figure.player.startingLoop = loop; })
        .StoredProperty(
            "timeScale", +[](const T& figure) { return figure.player.timeScale; },
            +[](T& figure, float scale) { figure.player.timeScale = scale; })
        .Method(
            "Initialize",
            +[](T& figure, bool overwrite) { figure.player.Initialize(overwrite ? Overwrite::Yes : Overwrite::No); })
        .Method(
            "Update", +[](T& figure, float seconds) { figure.player.Update(seconds); })
        .Method(
            "ClearState", +[](T& figure) { figure.player.ClearState(); })
        .Method(
            "SetAnimation", +[](T& figure, int track, std::string_view name,
                                bool loop) { return figure.player.Tracks().Set(track, name, loop); })
        .Method("AddAnimation",
                +[](T& figure, int track, std::string_view name, bool loop, float delay) {
                    return figure.player.Tracks().Add(track, name, loop, delay);
                },
                {0.0f})
        .Method(
            "SetEmptyAnimation",
            +[](T& figure, int track, float mix) { return figure.player.Tracks().SetEmpty(track, mix); })
        .Method(
            "SetSkin", +[](T& figure, std::string_view name) { figure.player.GetSkeleton().SetSkin(name); })
        .Method(
            "GetAttachment",
            +[](T& figure, std::string_view slot) {
                const Skeleton& skeleton = figure.player.GetSkeleton();
                const int index = skeleton.Data().FindSlot(slot);
                // An unknown slot gives null here, whereas SetAttachment below throws for one.
                return index < 0 ? nullptr : skeleton.GetAttachment(index);
            })
        .Method(
            "SetAttachment", +[](T& figure, std::string_view slot, std::string_view name) {
                // An empty name clears the slot. Other names are looked up in the current skin and
                // then in the default skin.
                figure.player.GetSkeleton().SetAttachment(slot, name);
            });
}

}  // namespace rail::engine
