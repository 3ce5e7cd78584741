#pragma once

#include <utility>
#include <vector>

#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/media/audio_mixer.h"
#include "engine/tween/tween.h"

namespace rail {
class CABase;
}

namespace rail::story {

class GuildanceManager;

// Orders lock, darken, show, mute or pause something until another order changes it back, which often belongs to a
// later guidance. When a guidance is dropped or the battle ends, that order never comes, and this stands in for it.
class LessonHolds {
public:
    struct MixerFade {
        Shared<engine::AudioMixer> mixer;
        String parameter;
        float before;
        Shared<engine::Tween> fade;
    };
    using Records = std::vector<const CABase*>;

    // Adds the guidance with its orders, those of their lists, and the guidances that they would create.
    static void Collect(const CABase* record, Records& found);

    // Gives back what the dropped orders take or give back, but for what the remaining ones see to.
    static void GiveBack(GuildanceManager& manager, const Records& dropped, const Records& remaining);
    static void GiveBackAll(GuildanceManager& manager);
    void AddFade(MixerFade fade) { _fades.push_back(std::move(fade)); }

private:
    struct Kind;

    void RestoreMixers();

    std::vector<MixerFade> _fades;  // oldest first
};

}  // namespace rail::story
