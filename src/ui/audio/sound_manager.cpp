/*
 * Creates sounds from record ids, gives them audio sources and tracks what is playing so that it
 * can be stopped. A request runs from `CreateSound` through the choice of a random sound and the
 * factory to `LendSource`; background music skips the lending and gets its source in `Reg`.
 * `Unreg` drops the references to a sound and returns its source. A sound list plays as a chain in
 * which each end callback starts the next entry. `InitParams` looks up the managers that volume
 * changes and configured interface sounds depend on.
 */
#include "ui/audio/sound_manager.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/data_manager.h"
#include "engine/math/random.h"
#include "engine/media/audio.h"
#include "engine/scene/game_object.h"
#include "engine/time/callback.h"
#include "records/bgm_ca.h"
#include "records/book_music_ca.h"
#include "records/default_config_audio_mixer_fvo.h"
#include "records/default_config_ca.h"
#include "records/sound_random_ca.h"
#include "records/sound_random_fvo.h"
#include "records/ui_bgm_config.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/music.h"
#include "ui/audio/sound_factory.h"

namespace rail::ui {

namespace {

// Indexed by `UISoundType`.
constexpr FactoryOrder UIBgmConfigCA::*uiSoundColumns[] = {
    &UIBgmConfigCA::btnConfirmId,    &UIBgmConfigCA::btnCancelId,      &UIBgmConfigCA::tipOpenId,
    &UIBgmConfigCA::mainPanelOpenId, &UIBgmConfigCA::mainPanelCloseId, &UIBgmConfigCA::subPanelOpenId,
    &UIBgmConfigCA::subPanelCloseId, &UIBgmConfigCA::warningId,        &UIBgmConfigCA::swipeId,
    &UIBgmConfigCA::lootId,
};

// Limits the steps from one random sound to the next, since lists that lead back to each other
// would otherwise loop forever.
constexpr int maxRandomSoundNesting = 100;

}  // namespace

void SoundManager::InitParams() {
    HOT_PATCH(SoundManager, InitParams);
    _dataManager = _cbus->Find<DataManager>();
    _resManager = _cbus->Find<ResManager>();
}

void SoundManager::Clear() {
    HOT_PATCH(SoundManager, Clear);
    ManagerBase::Clear();
    _dataManager = nullptr;
    // This comes before the loop below, because stopping the list's current sound with its
    // callback still set would start the next entry.
    ResetTrainSound();
    const std::vector<Ref<Sound>> playing = _soundList;  // stopping a sound removes it
    for (auto sound = playing.rbegin(); sound != playing.rend(); ++sound) {
        // The references are weak, so a sound that has gone since the copy was made is skipped.
        if (*sound) (*sound)->Stop();
    }
    // No fade: the next music needs the source.
    if (Bgm* bgm = std::exchange(_bgm, nullptr).Get()) bgm->StopWithoutFade();
    UnloadBgmTemplate();
    if (BookMusic* music = std::exchange(_bookMusic, nullptr).Get()) music->Stop();
}

void SoundManager::Destroy() {
    HOT_PATCH(SoundManager, Destroy);
    ManagerBase::Destroy();
    // The train scene has a manager of its own, so sources left here would pile up with every visit.
    _pooledSources.insert(_pooledSources.end(), {_bgmSource, _bookMusicSource});
    for (const Ref<engine::AudioSource>& source : std::exchange(_pooledSources, {})) {
        // Each source sits on an object instantiated just for it, so the whole object goes.
        if (source) engine::GameObject::Destroy(&source->Owner());
    }
    _freeSources.clear();
    _soundList.clear();
    _bgmSource = _bookMusicSource = nullptr;
    _resManager = nullptr;
}

Sound* SoundManager::CreateSound(std::int32_t id, const String& url) {
    HOT_PATCH(SoundManager, CreateSound, id, url);
    SoundFactory* sounds = id < 1 ? nullptr : Sounds();
    if (sounds == nullptr) return nullptr;
    const std::int32_t chosen = ResolveRandom(*sounds, id);
    // The choice is created by its own record, without `url`. It isn't random itself, so this
    // calls itself only once, and the 0 from an empty list ends as null.
    if (chosen != id) return CreateSound(chosen);
    // Music that is fading out is about to stop, so asking for it again creates it anew instead of
    // resuming it. Resuming lifts only the scripts' pause; other holders still keep the music
    // silent.
    if (_bgm && _bgm->ca().id == id && !_bgm->IsFadingOut()) {
        PauseBGM(false);
        return nullptr;
    }

    Product* product = sounds->Produce(id);
    auto* sound = dynamic_cast<Sound*>(product);
    // Background music passes without a source here because `Reg` assigns the shared one. Anything
    // else that gets no source is recycled below, so that the caller never holds a sound that
    // can't play.
    if (sound != nullptr && (dynamic_cast<Bgm*>(sound) != nullptr || LendSource(*sound, url))) return sound;
    product->Recycle();
    return nullptr;
}

Sound* SoundManager::TryCreateSound(std::int32_t id, const String& url) {
    Sound* sound = nullptr;
    engine::Callback::Run([&] { sound = CreateSound(id, url); });
    return sound;
}

SoundFactory* SoundManager::Sounds() const { return dynamic_cast<SoundFactory*>(_cbus->GetFactory("SoundFactory")); }

// Returns `id` itself unless it is a random sound, and 0 for an empty list.
std::int32_t SoundManager::ResolveRandom(SoundFactory& sounds, std::int32_t id) const {
    for (int depth = 0; depth < maxRandomSoundNesting; ++depth) {
        const auto* random = id < 1 ? nullptr : dynamic_cast<const SoundRandomCA*>(sounds.GetCA(id));
        if (random == nullptr) return id;
        if (random->list.empty()) return 0;
        const double part = static_cast<float>(engine::Random::Range(0, 100)) / 100.0f;
        // The draw is a whole number from 0 to 99, so the index stays below the size. In a list of
        // 3, a draw of 50 gives 1.5 and picks entry 1, and 99 gives 2.97 and picks entry 2. The
        // pick may be random again, hence the loop.
        id = random->list[static_cast<std::size_t>(static_cast<double>(random->list.size()) * part)].sound.id;
    }
    throw InvalidOperationException(Format("the random sound {0} lists itself", id));
}

bool SoundManager::LendSource(Sound& sound, const String& url) {
    SoundCA& record = sound.ca();
    const std::int32_t now = _cbus->currentFrame();
    // The last frame is kept in the record, so the interval applies across all sounds made from
    // it. With an interval of 5 and a last creation in frame 100, frames 101 to 104 are refused
    // and 105 passes. A negative frame means that there was none yet.
    if (record.lastCreateFrame >= 0 && now - record.lastCreateFrame < record.intervalFrame) return false;
    // Noted before a source is found, so an attempt that fails for lack of one starts the interval
    // too. A refused request doesn't extend it.
    record.lastCreateFrame = now;
    if (!url.IsNullOrEmpty()) sound.clipPath = url;
    sound.audioSource = GetSource(sound.clipPath);
    return static_cast<bool>(sound.audioSource);
}

void SoundManager::PlayUISound(UISoundType soundType, std::int32_t soundId, bool isOriginPack,
                               const String& originPackSoundUrl) {
    HOT_PATCH(SoundManager, PlayUISound, soundType, soundId, isOriginPack, originPackSoundUrl);
    // This runs before the configuration is consulted, so a built-in sound is not replaced by the
    // configured one.
    if (soundId == -1 && isOriginPack) soundId = SoundFactory::originPackSoundId;
    const UIBgmConfig* config = _dataManager ? _dataManager->uiBgmConfig.Get() : nullptr;
    const auto column = static_cast<std::size_t>(soundType);
    // `Null` has no entry in the table, so its index 10 fails the size check. The id then stays
    // -1, for which `CreateSound` returns null. The same happens after `Clear`, when there is no
    // configuration.
    if (soundId == -1 && config != nullptr && column < std::size(uiSoundColumns)) {
        soundId = (config->ca().*uiSoundColumns[column]).id;
    }
    if (Sound* sound = TryCreateSound(soundId, isOriginPack ? originPackSoundUrl : String())) sound->Play();
}

void SoundManager::PauseBGM(bool isPause) {
    HOT_PATCH(SoundManager, PauseBGM, isPause);
    if (!_cbus->IsClearing) HoldMusic(*this, isPause);
}

void SoundManager::HoldMusic(const Object& holder, bool isHeld) {
    // The holder is recorded even when no music plays. The music then follows the combined state:
    // if two hold it and one lets go, it stays paused.
    _musicHolders.Set(holder, isHeld);
    if (_bgm) _bgm->Pause(IsMusicHeld());
}

BookMusic* SoundManager::CreateBookMusic(std::int32_t id) {
    HOT_PATCH(SoundManager, CreateBookMusic, id);
    SoundFactory* sounds = id < 1 ? nullptr : Sounds();
    // The record's type is checked first, so the id of an ordinary sound gives null and nothing is
    // produced.
    if (sounds == nullptr || dynamic_cast<BookMusicCA*>(sounds->GetCA(id)) == nullptr) return nullptr;
    return _bookMusic && _bookMusic->ca().id == id ? nullptr : sounds->Produce<BookMusic>(id);
}

void SoundManager::PlaySoundList(Shared<Collection> soundIds) {
    HOT_PATCH(SoundManager, PlaySoundList, soundIds);
    ResetTrainSound();
    if (!soundIds || soundIds->Count() == 0) return;
    IsPlayTrainSound = true;
    _trainSoundList = std::move(soundIds);
    PlaySingleSound();
}

void SoundManager::PlaySingleSound() {
    // Forgets the sound that has just ended, so that the reset at the end of the list doesn't stop
    // it again.
    _currTrainSound = nullptr;
    Sound* sound = nullptr;
    // An entry that fails is logged and skipped; one that shouldn't be heard now ends the list.
    for (bool hasFailed = true; hasFailed;) {
        if (!_trainSoundList || _soundIndex >= _trainSoundList->Count()) {
            IsPlayTrainSound = false;
            return ResetTrainSound();
        }
        engine::Callback::Run([&] {
            // The index moves on before anything can throw, so a failing entry isn't tried twice.
            // A null result counts as no failure and leaves the loop.
            sound = CreateSound(Convert<std::int32_t>::Unbox(_trainSoundList->At(_soundIndex++)));
            hasFailed = false;
        });
    }
    if (sound == nullptr) return;
    _currTrainSound = sound;
    // Set before `Play`, so that even a sound that ends at once leads on to the next. The
    // reference to the manager is weak because the sound may outlive it.
    sound->SetEndCallBack([self = Ref(this)] {
        if (self) self->PlaySingleSound();
    });
    sound->Play();
}

void SoundManager::ResetTrainSound() {
    _soundIndex = 0;
    if (Sound* sound = std::exchange(_currTrainSound, nullptr).Get()) {
        // Without removing the callback first, stopping the sound would start the next entry of
        // the list being dropped.
        sound->SetEndCallBack();
        sound->Stop();
    }
    // The collection is shared with the caller, who sees it emptied.
    if (const Shared<Collection> list = std::exchange(_trainSoundList, nullptr)) list->SetCount(0);
}

void SoundManager::SetSoundVolumePercent(std::int32_t value) {
    HOT_PATCH(SoundManager, SetSoundVolumePercent, value);
    SetAudioMixerVolume(&DefaultConfigCA::soundList, value);
}

void SoundManager::SetBGMVolumePercent(std::int32_t value) {
    HOT_PATCH(SoundManager, SetBGMVolumePercent, value);
    SetAudioMixerVolume(&DefaultConfigCA::bgmList, value);
}

void SoundManager::SetRoleVolumePercent(std::int32_t value) {
    HOT_PATCH(SoundManager, SetRoleVolumePercent, value);
    SetAudioMixerVolume(&DefaultConfigCA::roleVolumeList, value);
}

void SoundManager::SetAudioMixerVolume(MixerChannels DefaultConfigCA::*channels, std::int32_t volume) {
    const auto& config = _cbus->GetFactory("ConfigFactory")->GetCA<DefaultConfigCA>(DefaultConfigCA::recordId);
    for (const DefaultConfigAudioMixerFVO& channel : config.*channels) {
        if (engine::AudioMixer* mixer = GetAudioMixer(channel.audioMixerPath)) {
            // Each channel adds its own maximum: a value of -20 with a `maxVolume` of 5 sets the
            // parameter to -15.
            mixer->SetFloat(channel.param, static_cast<float>(volume) + static_cast<float>(channel.maxVolume));
        }
    }
}

engine::AudioMixer* SoundManager::GetAudioMixer(const String& path) {
    HOT_PATCH(SoundManager, GetAudioMixer, path);
    static const GCKeyStruct audioMixerABGCLocker("#audioMixer", true);
    return path.IsNullOrEmpty() ? nullptr : _resManager->GetRes<engine::AudioMixer>(path, audioMixerABGCLocker);
}

void SoundManager::Reg(Sound& sound) {
    HOT_PATCH(SoundManager, Reg, sound);
    if (sound.isRecycled) return;
    auto* bgm = dynamic_cast<Bgm*>(&sound);
    if (bgm == nullptr) {
        if (std::ranges::find(_soundList, Ref(sound)) == _soundList.end()) _soundList.emplace_back(sound);
        return;
    }
    // No fade: the two share one source.
    if (_bgm && _bgm != bgm) _bgm->StopWithoutFade();
    // Lifts only the scripts' pause. Other holders, such as a film, keep theirs.
    _musicHolders.Set(*this, false);
    _bgm = bgm;
    // The previous music must have stopped by now, because this call unloads its template and sets
    // up the same source for the new one.
    bgm->audioSource = GetBgmSource(bgm->introPath.IsNullOrEmpty() ? bgm->clipPath : bgm->introPath);
}

void SoundManager::Unreg(Sound& sound) {
    HOT_PATCH(SoundManager, Unreg, sound);
    // Compared first, so that older music that ends late doesn't clear its successor.
    if (_bgm.Get() == &sound) _bgm = nullptr;
    if (_currTrainSound == &sound) _currTrainSound = nullptr;
    std::erase(_soundList, Ref(sound));
    // The background music's source isn't in the pool, so `ReturnSource` ignores it.
    ReturnSource(sound.audioSource.Get());
}

void SoundManager::RegBookMusic(BookMusic& bookMusic) {
    HOT_PATCH(SoundManager, RegBookMusic, bookMusic);
    if (bookMusic.isRecycled) return;
    // Created from the first piece's template and then reused for later pieces.
    if (!_bookMusicSource) {
        _bookMusicSource = CreateSource(_resManager->GetRes<engine::GameObject>(bookMusic.ca().resUrl, *this));
    }
    if (_bookMusic && _bookMusic != &bookMusic) _bookMusic->Stop();
    _bookMusic = bookMusic;
    bookMusic.audioSource = _bookMusicSource;
}

void SoundManager::UnregBookMusic(BookMusic& bookMusic) {
    HOT_PATCH(SoundManager, UnregBookMusic, bookMusic);
    // A replaced piece may get here after its successor has registered, and must not clear it.
    if (_bookMusic == &bookMusic) _bookMusic = nullptr;
}

}  // namespace rail::ui
