#pragma once

#include <cstdint>
#include <vector>

#include "engine/render/texture_2d.h"
#include "engine/scene/behaviour.h"
#include "resources/lod/vjm_simple_mesh.h"

namespace rail::train {

// A billboard that cycles through pictures. Its first child is the particle effect of the transition.
class AdBoardView final : public engine::Behaviour, public IVJMMeshLoaderBehavior {
public:
    bool isVJMLoaded() const override { return _isLoad; }
    void OnVJMLoaded() override;

    void AddImg(std::string_view url, std::int32_t idx);  // appends if `idx` is past the end
    void ResetImgList();                                  // replaces the pictures by the record's, if it has any

    std::int32_t caId = 0;   // the list record with its pictures
    float intervalTime = 1;  // in seconds at the nominal frame rate
    bool useEffect = true;
    bool _isLoad = false;  // it cycles
    std::vector<Shared<engine::Texture2D>> imgList;

protected:
    void Start() override;

private:
    void Update() override;
    void OnStart();
    void LoadRecordPictures();
    void ShowNext();
    engine::GameObject* Transition() const;

    std::size_t curIndex = 0;
    float durationTime = 0;  // until the next picture
    bool _isCaTextureLoaded = false;
};

}  // namespace rail::train
