/*
 * Keeps one copy of a sound template under this component and plays or stops its audio source.
 * Setting a path replaces the copy, and releasing sets an empty path before the base class
 * releases its own part.
 */
#include "ui/components/ui_sound.h"

#include "core/hotpatch/hot_patch.h"
#include "engine/scene/game_object.h"

namespace rail::ui {

using engine::GameObject;

void UISound::LoadDefaultRes() {
    UIAssetView::LoadDefaultRes();
    SetSoundPrefab(resPath);
}

void UISound::ReleaseRes() {
    SetSoundPrefab("");
    UIAssetView::ReleaseRes();
}

void UISound::SetSoundPrefab(const String& path) {
    HOT_PATCH(UISound, SetSoundPrefab, path);
    Init();
    if (!NeedsLoad(path, true)) return;
    GameObject::Destroy(_soundPrefab.Get());
    const auto* original = LoadForPanel<GameObject>(path);
    _soundPrefab = original == nullptr ? nullptr : &GameObject::Instantiate(*original, &GetTransform());
    // Null without a copy, which is what makes Play and Stop do nothing then.
    _audioSource = _soundPrefab ? _soundPrefab->GetComponent<engine::AudioSource>() : nullptr;
    _currentResPath = path.View();
}

void UISound::Play() {
    HOT_PATCH(UISound, Play);
    if (_audioSource) _audioSource->Play();
}

void UISound::Stop() {
    HOT_PATCH(UISound, Stop);
    if (_audioSource) _audioSource->Stop();
}

}  // namespace rail::ui
