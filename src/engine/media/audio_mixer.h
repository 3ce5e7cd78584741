#pragma once

#include <optional>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "engine/assets/asset.h"

namespace rail::engine {

// Named parameters, such as volumes in decibels, that the sound designer exposes to the game.
class AudioMixer final : public Asset {
public:
    // Overrides the parameter, whichever snapshot is active. Returns false if it isn't exposed.
    bool SetFloat(const String& parameter, float value);
    std::optional<float> GetFloat(const String& parameter) const;
    const String& ActiveSnapshot() const { return _snapshotName; }  // null until one is activated

    OrderedMap<String, float> parameters;  // with their default values

private:
    friend class AudioMixerSnapshot;

    String _snapshotName;
    OrderedMap<String, float> _snapshotValues;
    OrderedMap<String, float> _overrides;
};

// A channel of a mixer, which audio sources play into.
class AudioMixerGroup final : public Asset {
public:
    Shared<AudioMixer> audioMixer;
};

// A preset for a mixer. Parameters that it doesn't list have their default values.
class AudioMixerSnapshot final : public Asset {
public:
    void Activate() const;

    Shared<AudioMixer> audioMixer;
    OrderedMap<String, float> values;
};

}  // namespace rail::engine
