#pragma once

#include <functional>
#include <string>
#include <vector>

#include "battle/view/battle_camera.h"
#include "battle/view/effect_base.h"
#include "data/framework/factory_base.h"
#include "engine/render/camera.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "engine/testing/temp_folder.h"
#include "tests/battle/duel.h"

namespace rail::battle {

// A duel with the real effects, their managers, a camera at (0, 2, -10), and these assets below "Fx/": the skeleton
// Slash, whose animations are "cut" and "red"; the particles Sparks; the templates Banner and Movie; the sprite Disc;
// the shader Ghost.
class EffectStage : public Duel {
public:
    EffectStage();
    ~EffectStage();

    static EffectBase& Make(std::int32_t id) { return *CreateEffect(id); }
    template <class... A>
    EffectBase& Show(std::string_view kind, std::string_view columns = "", const A&... arguments) {
        return Show(Row(kind, columns, arguments...));
    }
    EffectBase& Show(std::int32_t id);  // for the hero, at the origin
    template <class... A>
    std::int32_t Slash(std::string_view columns = "", const A&... arguments) {
        return Row("Spine特效", "resUrl=Fx/Slash aniName=cut totalFrame=10 {0}", Format(columns, arguments...));
    }
    void GiveFigure(Unit& unit);  // a skeletal view, 3 by 2 metres

    int StepsToEnd(const EffectBase& effect) {
        return RunUntil([&] { return effect.isRecycled; }, 500);
    }
    // What `read` returns after each step, up to the one that ends the effect.
    std::vector<float> Course(const EffectBase& effect, const std::function<float()>& read);
    static std::vector<EffectBase*> Live();  // oldest first

    template <class T>
    static T& Part(const EffectBase& effect) {
        return *effect.view()->GetComponentInChildren<T>(engine::Inactive::Include);
    }
    static engine::Transform& Pose(const EffectBase& effect) { return effect.view()->GetTransform(); }
    static engine::Camera& Lens() { return *Peers().camera->mainCamera(); }

private:
    struct FigureView;

    engine::TempFolder _folder;
    std::vector<std::unique_ptr<FigureView>> _figures;
};

}  // namespace rail::battle
