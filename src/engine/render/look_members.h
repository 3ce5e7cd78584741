/*
 * Function templates that add the shared post-processing parameters to the class builder of a type
 * `T`, so that classes with the same look don't repeat the lists. The member pointers belong to
 * the look structs while the builder is for `T`, so `T` has to be that struct or derive from it.
 * Each function returns the builder, and the caller can chain its own fields after the call.
 */
#pragma once

#include "base/registry/class_builder.h"
#include "engine/render/post_profile.h"

namespace rail::engine {

// Register the post-processing parameters on any class that contains them.
template <class T>
ClassBuilder<T>& DescribeBloomLook(ClassBuilder<T>& builder) {
    // A parameter added to the struct is unknown to the registry until it is also listed here.
    return builder.Field("intensity", &BloomLook::intensity)
        .Field("threshold", &BloomLook::threshold)
        .Field("softKnee", &BloomLook::softKnee)
        .Field("clamp", &BloomLook::clamp)
        .Field("diffusion", &BloomLook::diffusion)
        .Field("anamorphicRatio", &BloomLook::anamorphicRatio)
        .Field("color", &BloomLook::color)
        .Field("fastMode", &BloomLook::fastMode)
        .Field("dirtIntensity", &BloomLook::dirtIntensity);
}

template <class T>
ClassBuilder<T>& DescribeGradingLook(ClassBuilder<T>& builder) {
    using Look = GradingLook;
    // The nine mixer fields form a 3 by 3 table, ordered by output channel and then by input
    // channel. Keep the name and the pointer of an entry in step: swapped ones of the same type
    // would still compile.
    return builder.Field("temperature", &Look::temperature)
        .Field("tint", &Look::tint)
        .Field("colorFilter", &Look::colorFilter)
        .Field("hueShift", &Look::hueShift)
        .Field("saturation", &Look::saturation)
        .Field("brightness", &Look::brightness)
        .Field("contrast", &Look::contrast)
        .Field("mixerRedOutRedIn", &Look::mixerRedOutRedIn)
        .Field("mixerRedOutGreenIn", &Look::mixerRedOutGreenIn)
        .Field("mixerRedOutBlueIn", &Look::mixerRedOutBlueIn)
        .Field("mixerGreenOutRedIn", &Look::mixerGreenOutRedIn)
        .Field("mixerGreenOutGreenIn", &Look::mixerGreenOutGreenIn)
        .Field("mixerGreenOutBlueIn", &Look::mixerGreenOutBlueIn)
        .Field("mixerBlueOutRedIn", &Look::mixerBlueOutRedIn)
        .Field("mixerBlueOutGreenIn", &Look::mixerBlueOutGreenIn)
        .Field("mixerBlueOutBlueIn", &Look::mixerBlueOutBlueIn)
        .Field("lift", &Look::lift)
        .Field("gamma", &Look::gamma)
        .Field("gain", &Look::gain)
        .Field("masterCurve", &Look::masterCurve)
        .Field("redCurve", &Look::redCurve)
        .Field("greenCurve", &Look::greenCurve)
        .Field("blueCurve", &Look::blueCurve);
}

template <class T>
ClassBuilder<T>& DescribeVignetteLook(ClassBuilder<T>& builder) {
    // `intensity` is also a name in the bloom list, so a class described with both functions would
    // register that name twice.
    return builder.Field("intensity", &VignetteLook::intensity)
        .Field("smoothness", &VignetteLook::smoothness)
        .Field("roundness", &VignetteLook::roundness)
        .Field("rounded", &VignetteLook::rounded);
}

}  // namespace rail::engine
