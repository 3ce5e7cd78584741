/*
 * Looks up mixer parameters in layers: a value from SetFloat wins over the active snapshot's,
 * which wins over the default.
 */
#include "engine/media/audio_mixer.h"

namespace rail::engine {

bool AudioMixer::SetFloat(const String& parameter, float value) {
    if (!parameters.Contains(parameter)) return false;
    _overrides.Set(parameter, value);
    return true;
}

std::optional<float> AudioMixer::GetFloat(const String& parameter) const {
    if (!parameters.Contains(parameter)) return std::nullopt;
    if (const float* value = _overrides.Find(parameter)) return *value;
    if (const float* value = _snapshotValues.Find(parameter)) return *value;
    return parameters.Get(parameter);
}

void AudioMixerSnapshot::Activate() const {
    audioMixer->_snapshotName = name;
    // Replaces the previous snapshot's values instead of merging them. Overrides stay in force.
    audioMixer->_snapshotValues = values;
}

}  // namespace rail::engine
