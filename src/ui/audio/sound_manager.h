#pragma once

#include <cstdint>
#include <set>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "base/value/collection.h"
#include "base/waiting/holders.h"
#include "data/framework/manager_base.h"
#include "ui/audio/ui_sound_type.h"

namespace rail {
class DataManager;
class DefaultConfigAudioMixerFVO;
class DefaultConfigCA;
class ResManager;
template <class T>
class RecordList;
}  // namespace rail

namespace rail::engine {
class AudioMixer;
class AudioSource;
class GameObject;
}  // namespace rail::engine

namespace rail::ui {

class Bgm;
class BookMusic;
class Sound;
class SoundFactory;

// Creates sounds and lends them audio sources: one for background music, one for album music, and a bounded pool for
// everything else.
//
//     if (Sound* sound = sounds.CreateSound(id)) sound->Play();
class SoundManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "SoundManager";

    void InitParams() override;
    void Clear() override;  // stops everything; the sources are kept
    void Destroy() override;

    // Returns null when the sound shouldn't be heard now: it was just played, all sources are busy, or it is the
    // current music, which is resumed instead. A non-empty `url` replaces the record's template. Throws for an unknown
    // id.
    virtual Sound* CreateSound(std::int32_t id, const String& url = {});
    // Logs the error and returns null where `CreateSound` throws, so that a button with a wrong sound id still works.
    Sound* TryCreateSound(std::int32_t id, const String& url = {});
    // A `soundId` other than -1 replaces the configured sound of that type.
    void PlayUISound(UISoundType soundType, std::int32_t soundId = -1, bool isOriginPack = false,
                     const String& originPackSoundUrl = {});
    void PauseBGM(bool isPause);  // for scripts; the next music plays again
    // For films and the like: the music pauses until the last holder lets go, also music that starts meanwhile.
    void HoldMusic(const Object& holder, bool isHeld);
    bool IsMusicHeld() const { return _musicHolders.IsHeld(); }
    BookMusic* CreateBookMusic(std::int32_t id);  // null if that piece is the current one

    // Plays the sounds one after another, and empties the list when it is done or replaced. Null only stops.
    void PlaySoundList(Shared<Collection> soundIds);
    bool IsPlayTrainSound = false;  // a list was started and hasn't played to its end

    // `value` is an offset in decibels from full volume.
    void SetSoundVolumePercent(std::int32_t value);
    void SetBGMVolumePercent(std::int32_t value);
    void SetRoleVolumePercent(std::int32_t value);
    void SetRoleCVReplacePath(const String& /*path*/) {}  // old scripts still call this
    engine::AudioMixer* GetAudioMixer(const String& path);

    // For the sounds themselves.
    void Reg(Sound& sound);
    void Unreg(Sound& sound);
    void RegBookMusic(BookMusic& bookMusic);
    void UnregBookMusic(BookMusic& bookMusic);

    // Return a source set up from the template at `url`, or null if that is missing or all sources are busy
    // (sound_sources.cpp).
    engine::AudioSource* GetSource(const String& url);
    engine::AudioSource* GetBgmSource(const String& url = {});  // an empty url returns it unchanged

    std::size_t BusySourceCount() const;

private:
    using MixerChannels = RecordList<DefaultConfigAudioMixerFVO>;

    SoundFactory* Sounds() const;
    std::int32_t ResolveRandom(SoundFactory& sounds, std::int32_t id) const;
    bool LendSource(Sound& sound, const String& url);
    void SetAudioMixerVolume(MixerChannels DefaultConfigCA::*channels, std::int32_t volume);
    void PlaySingleSound();
    void ResetTrainSound();

    engine::AudioSource* CreateSource(const engine::GameObject* prefab) const;
    engine::AudioSource* TakeFreeSource();
    void ReturnSource(engine::AudioSource* source);
    void WarnWithoutRanges(const engine::GameObject& prefab, const String& url);
    void UnloadBgmTemplate();

    Ref<DataManager> _dataManager;
    Ref<ResManager> _resManager;

    std::vector<Ref<engine::AudioSource>> _pooledSources;  // lent or free
    std::vector<Ref<engine::AudioSource>> _freeSources;    // last in, first out
    std::set<String> _reportedTemplates;                   // those without ranges
    std::vector<Ref<Sound>> _soundList;                    // playing, without the music

    Ref<engine::AudioSource> _bgmSource;
    Ref<Bgm> _bgm;
    Holders _musicHolders;  // the manager itself stands for the scripts
    String _currentBGMPath;
    Ref<engine::AudioSource> _bookMusicSource;
    Ref<BookMusic> _bookMusic;

    Shared<Collection> _trainSoundList;
    std::size_t _soundIndex = 0;
    Ref<Sound> _currTrainSound;
};

// Stops the source and marks it as unused.
void EmptySource(engine::AudioSource& source);

}  // namespace rail::ui
