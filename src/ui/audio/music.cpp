/*
 * Plays background music and pieces from the music collection on sources that the sound manager
 * provides. Bgm builds on Sound but replaces its Update: where a sound would stop at the end of
 * its clip, music moves from the intro to the loop or starts again. BookMusic is a separate
 * product that holds its own clip. Both register with the manager before they touch audioSource,
 * which may still be null afterwards.
 */
#include "ui/audio/music.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/media/audio.h"
#include "engine/scene/game_object.h"
#include "records/bgm_ca.h"
#include "records/book_music_ca.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

const GCKeyStruct& Bgm::gcKey() {
    static const GCKeyStruct key("#BGM", true);
    return key;
}

void Bgm::InitParams() {
    HOT_PATCH(Bgm, InitParams);
    Sound::InitParams();
    introPath = ca().introUrl;
}

void Bgm::Play() {
    HOT_PATCH(Bgm, Play);
    if (isRecycled) return;
    _isPause = false;
    _isInIntro = !introPath.IsNullOrEmpty();
    _soundManager->Reg(*this);
    if (!audioSource) return;  // stays the current music, but silent
    audioSource->Owner().name = ca().idCN;
    if (!audioSource->clip) return Stop();
    // The intro must not loop, or Update would not see it end and switch to the main clip.
    if (_isInIntro) audioSource->loop = false;
    audioSource->Play();
    StartUpdating();
    // Started first and paused afterwards, so that a later Pause(false) has a playing source to
    // resume.
    if (_soundManager->IsMusicHeld()) Pause(true);
}

void Bgm::Update() {
    HOT_PATCH(Bgm, Update);
    // The pause is tested first, because HasPlayedToEnd also holds for a source that isn't playing
    // and would restart held music.
    if (_isPause || !audioSource || !audioSource->clip || !HasPlayedToEnd()) return;
    // If the loop's template is missing, the source keeps the intro and repeats that.
    if (std::exchange(_isInIntro, false)) _soundManager->GetBgmSource(clipPath);
    audioSource->Play();
}

void BookMusic::Init() {
    HOT_PATCH(BookMusic, Init);
    Product::Init();
    _soundManager = _cbus->Get<SoundManager>();
    _audioClip = resManager().GetRes<engine::AudioClip>(ca().resUrl, *this);
}

void BookMusic::RecyclePrivate() {
    HOT_PATCH(BookMusic, RecyclePrivate);
    if (audioSource) EmptySource(*audioSource);
    audioSource = nullptr;
    if (_soundManager) _soundManager->UnregBookMusic(*this);
    Product::RecyclePrivate();
}

void BookMusic::Destroy() {
    HOT_PATCH(BookMusic, Destroy);
    // Find may return null, for instance when the resource manager is already gone, and then there
    // is nothing to unload.
    if (auto* resources = CBus::Instance().Find<ResManager>()) {
        resources->UnloadRes(ca().resUrl, false, *this);
    }
    _soundManager = nullptr;
    _audioClip = nullptr;
    Product::Destroy();
}

void BookMusic::Play(float time) {
    HOT_PATCH(BookMusic, Play, time);
    if (isRecycled) return;
    _soundManager->RegBookMusic(*this);
    // A scene change may have unloaded the clip while this product was pooled.
    if (!_audioClip) _audioClip = resManager().GetRes<engine::AudioClip>(ca().resUrl, *this);
    if (audioSource) {
        audioSource->Owner().name = ca().idCN;
        audioSource->clip = Shared<engine::AudioClip>(_audioClip.Get());
    }
    SetPlay(time);
}

void BookMusic::Pause(bool isPause, float time) {
    HOT_PATCH(BookMusic, Pause, isPause, time);
    if (!isPause) return SetPlay(time);
    if (audioSource) audioSource->Pause();
}

void BookMusic::Stop() {
    HOT_PATCH(BookMusic, Stop);
    Recycle();
}

float BookMusic::GetLength() const { return _audioClip ? _audioClip->length : 0; }

void BookMusic::SetPlay(float time) {
    // Without a source or clip the product recycles itself, so a caller of Play or Pause(false)
    // can't count on it still being active.
    if (!audioSource || !audioSource->clip) return Recycle();
    audioSource->Play();
    // With a clip of 90 seconds, 30 stays 30, 90 stays 90 and 95 becomes 0.
    audioSource->SetTime(time > audioSource->clip->length ? 0 : time);
}

}  // namespace rail::ui
