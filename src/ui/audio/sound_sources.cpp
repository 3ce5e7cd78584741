// The sound manager's audio sources: the pool, and setting a source up from a template.

#include <algorithm>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"
#include "ui/audio/music.h"
#include "ui/audio/sound_behaviours.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

namespace {

using engine::AudioSource;
using engine::GameObject;

// Voices are recognised by their path alone. Only these two spellings count, so "Cv_" would not.
bool IsVoiceUrl(std::string_view url) {
    return url.find("cv_") != std::string_view::npos || url.find("CV_") != std::string_view::npos;
}

bool IsDestroyedSource(const Ref<AudioSource>& source) { return !source; }

// A source at pitch 0 would never end and so never come back to the pool.
bool HasRanges(const SoundRandomValue* ranges) {
    return ranges != nullptr && (ranges->pitchMin != 0 || ranges->pitchMax != 0);
}

void DrawVolumeAndPitch(const GameObject& prefab, AudioSource& source) {
    const auto* given = prefab.GetComponent<SoundRandomValue>();
    const bool isGiven = HasRanges(given);
    auto* ranges = source.GetComponent<SoundRandomValue>();
    if (ranges == nullptr) ranges = &source.Owner().AddComponent<SoundRandomValue>();
    for (const auto limit : {&SoundRandomValue::volumeMin, &SoundRandomValue::volumeMax, &SoundRandomValue::pitchMin,
                             &SoundRandomValue::pitchMax}) {
        // The ranges are written to the source's own component, replacing those of the template it
        // served before. Without usable ranges all four limits become 1, so the draws below can
        // only give 1.
        ranges->*limit = isGiven ? given->*limit : 1;
    }
    source.volume = engine::Random::Range(ranges->volumeMin, ranges->volumeMax);
    source.pitch = engine::Random::Range(ranges->pitchMin, ranges->pitchMax);
}

// A pooled source may have been created from a different template, so the settings are copied on
// each use, not just the clip.
void SetUpFromTemplate(const GameObject& prefab, AudioSource& source) {
    DrawVolumeAndPitch(prefab, source);
    const auto* given = prefab.GetComponent<AudioSource>();
    if (given == nullptr) return;
    source.clip = given->clip;
    source.outputAudioMixerGroup = given->outputAudioMixerGroup;
    source.mute = given->mute;
    source.bypassEffects = given->bypassEffects;
    source.bypassListenerEffects = given->bypassListenerEffects;
    source.bypassReverbZones = given->bypassReverbZones;
    source.playOnAwake = given->playOnAwake;
    source.loop = given->loop;
    source.priority = given->priority;
    source.panStereo = given->panStereo;
    source.spatialBlend = given->spatialBlend;
    source.reverbZoneMix = given->reverbZoneMix;
}

}  // namespace

void EmptySource(AudioSource& source) {
    static const String unusedName = "Empty";
    source.Stop();
    source.clip = nullptr;
    source.Owner().name = unusedName;
}

AudioSource* SoundManager::GetSource(const String& url) {
    HOT_PATCH(SoundManager, GetSource, url);
    // Sounds of the first screens play before any scene has called `InitParams`.
    if (!_resManager) _resManager = _cbus->Find<ResManager>();
    if (!_resManager || url.IsNullOrEmpty()) return nullptr;
    const GameSetting& settings = GameSetting::Instance();
    // With the setting on, a voice that doesn't exist in the current language stays silent rather
    // than being heard in another one.
    if (settings.isPlayCurrentLanguageCVOnly && IsVoiceUrl(url) && !_resManager->IsResInCurrentLanguage(url)) {
        return nullptr;
    }
    const auto* prefab = _resManager->GetRes<GameObject>(url, *this);
    if (prefab == nullptr) return nullptr;

    // A free source is taken first, so the channel limit matters only when a new one would have to
    // be created.
    AudioSource* source = TakeFreeSource();
    if (source == nullptr) {
        // Destroyed sources would otherwise count towards the limit for good. With a limit of 20,
        // two destroyed ones among 20 leave room for two new ones.
        std::erase_if(_pooledSources, IsDestroyedSource);
        if (std::ssize(_pooledSources) >= settings.soundChannelMax) return nullptr;
        source = CreateSource(prefab);
        if (source == nullptr) {
            engine::Log::Warning(Format("SoundManager.GetSource(\"{0}\")未获取到声音", url));
            return nullptr;
        }
        // `ReturnSource` accepts only sources listed here, so a new one must be added before it is
        // lent.
        _pooledSources.emplace_back(source);
    }
    WarnWithoutRanges(*prefab, url);
    SetUpFromTemplate(*prefab, *source);
    return source;
}

AudioSource* SoundManager::GetBgmSource(const String& url) {
    HOT_PATCH(SoundManager, GetBgmSource, url);
    if (url.IsNullOrEmpty()) return _bgmSource.Get();
    if (!_resManager) return nullptr;
    UnloadBgmTemplate();
    // Remembered before loading, so the next change of music unloads this path even if no template
    // was found.
    _currentBGMPath = url;
    const auto* prefab = _resManager->GetRes<GameObject>(url, Bgm::gcKey());
    if (prefab == nullptr) return nullptr;
    // The source is created once and then set up again for each piece, which is why only one piece
    // can play at a time.
    if (!_bgmSource) _bgmSource = CreateSource(prefab);
    if (_bgmSource) SetUpFromTemplate(*prefab, *_bgmSource);
    WarnWithoutRanges(*prefab, url);
    return _bgmSource.Get();
}

void SoundManager::WarnWithoutRanges(const GameObject& prefab, const String& url) {
    // `insert` succeeds only for a path that is not yet in the set, so each template is reported
    // once.
    if (HasRanges(prefab.GetComponent<SoundRandomValue>()) || !_reportedTemplates.insert(url).second) return;
    engine::Log::Warning(
        Format("The sound template {0} has no SoundRandomValue with a pitch; it plays at volume and pitch 1", url));
}

std::size_t SoundManager::BusySourceCount() const {
    const auto countLive = [](const std::vector<Ref<AudioSource>>& sources) {
        return sources.size() - static_cast<std::size_t>(std::ranges::count_if(sources, IsDestroyedSource));
    };
    // Free sources stay listed in the pool, so the difference is what is lent. With 8 pooled, one
    // of them destroyed, and 3 live free ones, 7 - 3 = 4 are busy.
    return countLive(_pooledSources) - countLive(_freeSources);
}

AudioSource* SoundManager::CreateSource(const GameObject* prefab) const {
    const GameObject* main = _cbus->mainGO.Get();
    // Checked before instantiating, so that no object is left behind without a source to return.
    if (prefab == nullptr || main == nullptr || prefab->GetComponent<AudioSource>() == nullptr) return nullptr;
    auto* source = GameObject::Instantiate(*prefab, &main->GetTransform()).GetComponent<AudioSource>();
    source->Stop();  // the template may play on awake
    return source;
}

AudioSource* SoundManager::TakeFreeSource() {
    // Afterwards the last entry is sure to be a live source.
    std::erase_if(_freeSources, IsDestroyedSource);
    if (_freeSources.empty()) return nullptr;
    AudioSource* source = _freeSources.back().Get();
    _freeSources.pop_back();
    return source;
}

void SoundManager::ReturnSource(AudioSource* source) {
    if (source == nullptr) return;
    const Ref<AudioSource> returned = source;
    // A lent source is in the pool once and not among the free ones, so 1 > 0. One already
    // returned gives 1 > 1 and a music source 0 > 0, and both are ignored. A source listed as free
    // twice could be lent to two sounds at once.
    const bool isLent = std::ranges::count(_pooledSources, returned) > std::ranges::count(_freeSources, returned);
    if (!isLent) return;
    EmptySource(*source);
    _freeSources.push_back(returned);
}

void SoundManager::UnloadBgmTemplate() {
    // The path is cleared as it is read, so a second call in a row does nothing.
    const String path = std::exchange(_currentBGMPath, nullptr);
    if (_resManager && !path.IsNullOrEmpty()) _resManager->UnloadRes(path, true, Bgm::gcKey());
}

}  // namespace rail::ui
