/*
 * Describes the audio classes to the class registry: the pooled sounds and music, the manager that
 * hands out their sources, and the behaviours that hold sound settings. DescribeAudio is the entry
 * point and runs the three helpers, one for each group. Default arguments are written out again in
 * the rows, because a member pointer doesn't carry the defaults of its C++ declaration. A default
 * changed in a header must be changed here as well, or scripts and C++ callers will differ.
 */
#include "ui/audio/audio_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "ui/audio/music.h"
#include "ui/audio/sound_behaviours.h"
#include "ui/audio/sound_factory.h"
#include "ui/audio/sound_manager.h"

namespace rail::ui {

namespace {

void DescribeSoundProducts(ClassRegistry& classes) {
    // audioSource is read-only because the sound takes and gives it up itself, whereas
    // delayDuration, the fade-out time that Stop uses, may be set by scripts. SetOwner accepts a
    // general Object and casts it: null, or an object that is no SoundOwner, becomes null, which
    // only detaches the sound from its previous owner. SetEndCallBack without an argument clears
    // the callback.
    classes.Add<Sound, Product>("Sound")
        .ReadOnlyField("audioSource", &Sound::audioSource)
        .Field("delayDuration", &Sound::delayDuration)
        .Field("clipPath", &Sound::clipPath)
        .Field("introPath", &Sound::introPath)
        .Property("isPause", &Sound::isPause)
        .Property("IsStop", &Sound::IsStop)
        .Method("Play", &Sound::Play)
        .Method("Pause", &Sound::Pause)
        .Method("Stop", &Sound::Stop)
        .Method(
            "SetOwner", +[](Sound& sound, Object* owner) { sound.SetOwner(dynamic_cast<SoundOwner*>(owner)); })
        .Method("SetIsLoop", &Sound::SetIsLoop)
        .Method("SetEndCallBack", &Sound::SetEndCallBack, {nullptr})
        .Method("SetVolume", &Sound::SetVolume)
        .Method("GetVolume", &Sound::GetVolume);
    // No members are listed for these three, so a member of their own, such as the counters of
    // LoopSound, needs a separate description before scripts can reach it.
    AddProducts<SoundRandom, LoopSound, Bgm>(classes);
    // The defaults fill the last parameters: Pause has two, so its single 0 is the time, and a
    // script must still pass isPause. Pause(false) alone therefore resumes from the start.
    classes.Add<BookMusic, Product>("BookMusic")
        .ReadOnlyField("audioSource", &BookMusic::audioSource)
        .Method("Play", &BookMusic::Play, {0})
        .Method("Pause", &BookMusic::Pause, {0})
        .Method("Stop", &BookMusic::Stop)
        .Method("GetLength", &BookMusic::GetLength);
    // A static field, shared by all users of the factory instead of belonging to one instance.
    classes.Add<SoundFactory, FactoryBase>("SoundFactory")
        .StaticField("originPackSoundId", &SoundFactory::originPackSoundId);
}

void DescribeSoundManager(ClassRegistry& classes) {
    // The pairs are kept by hand, so a new enumerator stays unknown to scripts until it gets a
    // row. "Null" is an ordinary named value here, not a missing one.
    classes.AddEnumeration<UISoundType>("UIBgmConfigCA.UISoundType", {{"BtnConfirm", UISoundType::BtnConfirm},
                                                                      {"BtnCancel", UISoundType::BtnCancel},
                                                                      {"TipOpen", UISoundType::TipOpen},
                                                                      {"MainPanelOpen", UISoundType::MainPanelOpen},
                                                                      {"MainPanelClose", UISoundType::MainPanelClose},
                                                                      {"SubPanelOpen", UISoundType::SubPanelOpen},
                                                                      {"SubPanelClose", UISoundType::SubPanelClose},
                                                                      {"Warning", UISoundType::Warning},
                                                                      {"Swipe", UISoundType::Swipe},
                                                                      {"Loot", UISoundType::Loot},
                                                                      {"Null", UISoundType::Null}});
    // IsPlayTrainSound is the one value scripts can write directly; the volumes go through
    // setters. Reg and Unreg belong in pairs, as do their BookMusic versions: the products call
    // them when they start playing and when they are recycled.
    classes.Add<SoundManager, ManagerBase>("SoundManager")
        .Field("IsPlayTrainSound", &SoundManager::IsPlayTrainSound)
        .Method("CreateSound", &SoundManager::CreateSound, {""})
        .Method("PlayUISound", &SoundManager::PlayUISound, {-1, false, ""})
        .Method("PauseBGM", &SoundManager::PauseBGM)
        .Method("CreateBookMusic", &SoundManager::CreateBookMusic)
        .Method("PlaySoundList", &SoundManager::PlaySoundList)
        .Method("SetSoundVolumePercent", &SoundManager::SetSoundVolumePercent)
        .Method("SetBGMVolumePercent", &SoundManager::SetBGMVolumePercent)
        .Method("SetRoleVolumePercent", &SoundManager::SetRoleVolumePercent)
        .Method("SetRoleCVReplacePath", &SoundManager::SetRoleCVReplacePath)
        .Method("GetAudioMixer", &SoundManager::GetAudioMixer)
        .Method("Reg", &SoundManager::Reg)
        .Method("Unreg", &SoundManager::Unreg)
        .Method("RegBookMusic", &SoundManager::RegBookMusic)
        .Method("UnregBookMusic", &SoundManager::UnregBookMusic)
        .Method("GetSource", &SoundManager::GetSource)
        .Method("GetBgmSource", &SoundManager::GetBgmSource, {""});
}

// The behaviours expose settings only, with no methods. Scripts write the members directly, so a
// pair such as volumeMin and volumeMax is set in two separate steps.
void DescribeSoundBehaviours(ClassRegistry& classes) {
    classes.Add<SoundRandomValue, engine::Behaviour>("SoundRandomValue")
        .Field("volumeMax", &SoundRandomValue::volumeMax)
        .Field("volumeMin", &SoundRandomValue::volumeMin)
        .Field("pitchMax", &SoundRandomValue::pitchMax)
        .Field("pitchMin", &SoundRandomValue::pitchMin);
    // One member for each kind of device, with separate fallbacks for the editor and for devices
    // that have no entry of their own.
    classes.Add<SoundByDevice, engine::Behaviour>("SoundByDevice")
        .Field("editorDefault", &SoundByDevice::editorDefault)
        .Field("pc", &SoundByDevice::pc)
        .Field("android", &SoundByDevice::android)
        .Field("iPhone", &SoundByDevice::iPhone)
        .Field("iPad", &SoundByDevice::iPad)
        .Field("otherDefault", &SoundByDevice::otherDefault)
        .Field("otherDevices", &SoundByDevice::otherDevices);
    classes.Add<SoundDistanceAttenuation, engine::Behaviour>("SoundDistanceAttenuation")
        .Field("minDistance", &SoundDistanceAttenuation::minDistance)
        .Field("maxDistance", &SoundDistanceAttenuation::maxDistance);
}

}  // namespace

void DescribeAudio(ClassRegistry& classes) {
    // Passed as a function instead of being called, unlike the helpers below, which are private to
    // this file and have this one caller.
    classes.Include(DescribeData);
    DescribeSoundProducts(classes);
    DescribeSoundManager(classes);
    DescribeSoundBehaviours(classes);
}

}  // namespace rail::ui
