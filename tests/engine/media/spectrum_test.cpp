/*
 * Checks the spectrum computed from a clip's tones and the precedence of mixer parameters over
 * snapshots.
 */
#include <gtest/gtest.h>

#include <array>

#include "engine/media/audio.h"
#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"

namespace rail::engine {
namespace {

TEST(AudioSpectrum, ShowsEachToneInItsBandWhilePlaying) {
    const HeadlessApp app;
    auto& source = GameObject::Create("Organ").AddComponent<AudioSource>();
    source.clip = MakeShared<AudioClip>();
    source.clip->length = 1;
    // Half the sample rate, 6400 Hz, is spread over 64 bands, so 1000 Hz falls into band 10 and
    // 4000 Hz into band 40.
    source.clip->frequency = 12800;  // 100 Hz per band
    source.clip->tones = {{1000, 0.5f}, {4000, 0.25f}};
    std::array<float, 64> bands;

    source.Play();
    source.GetSpectrumData(bands);
    EXPECT_NEAR(bands[10], 0.5, 1e-3);
    EXPECT_NEAR(bands[40], 0.25, 1e-3);
    EXPECT_NEAR(bands[25], 0, 1e-3);

    source.Pause();
    // The array still holds 0.5 in band 10, so a paused source has to overwrite it with zeros.
    source.GetSpectrumData(bands);
    EXPECT_EQ(bands[10], 0);
}

TEST(AudioMixer, ASetParameterOverridesSnapshots) {
    AudioMixerSnapshot quiet;
    const Shared<AudioMixer> mixer = quiet.audioMixer = MakeShared<AudioMixer>();
    for (const char* name : {"Music", "Voice"}) {
        mixer->parameters.Set(name, 0);
        quiet.values.Set(name, -10);
    }
    EXPECT_TRUE(mixer->SetFloat("Voice", -2));
    // A name that is not among the parameters is refused and not added.
    EXPECT_FALSE(mixer->SetFloat("Hidden", -2));
    // Both snapshot values are -10, but Voice was set directly before and keeps -2, so only Music
    // follows the snapshot.
    quiet.Activate();
    EXPECT_EQ(mixer->GetFloat("Music"), -10);
    EXPECT_EQ(mixer->GetFloat("Voice"), -2);
    EXPECT_EQ(mixer->GetFloat("Hidden"), std::nullopt);
}

}  // namespace
}  // namespace rail::engine
