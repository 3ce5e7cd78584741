/*
 * Runs the life cycle that camera effects share, and counts their users. `Init` fetches the
 * resource manager that subclasses load with, and `Destroy` drops it. `PostProcessUse` initializes
 * an effect on demand, enables it and disables it when the count returns to zero.
 */
#include "resources/effects/post_process_base.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/render/hide_flags.h"
#include "records/post_effect_property_float_fvo.h"
#include "resources/loading/res_manager.h"

namespace rail {

void PostProcessBase::Init() {
    HOT_PATCH(PostProcessBase, Init);
    _resManager = CBus::Instance().Get<ResManager>();
    SetEnabled(false);
    Initialized = true;
}

void PostProcessBase::Destroy() {
    HOT_PATCH(PostProcessBase, Destroy);
    // Comes first, so that an override of `Clear` can still use the resource manager.
    Clear();
    Initialized = false;
    _resManager = nullptr;
}

void PostProcessBase::SetPropertyFloats(const RecordList<PostEffectPropertyFloatFVO>& list) {
    HOT_PATCH(PostProcessBase, SetPropertyFloats, list);
    for (const auto& property : list) SetPropertyFloat(property.key, static_cast<float>(property.value));
}

Shared<engine::Material> PostProcessBase::CreateMaterial(engine::Shader* shader, const Shared<engine::Material>& mat) {
    // A null shader wins over an existing material. Otherwise that material is returned as it is,
    // without comparing its shader.
    if (shader == nullptr || mat) return shader == nullptr ? nullptr : mat;
    const auto made = MakeShared<engine::Material>(shader);
    made->hideFlags = engine::hideAndDontSave;
    return made;
}

bool PostProcessBase::CheckShader(const engine::Shader* shader) {
    if (shader == nullptr) engine::Log::Error("Missing shader");
    return shader != nullptr;
}

PostProcessUse::PostProcessUse(PostProcessBase* effect) : _effect(effect) {
    if (effect == nullptr) return;
    if (!effect->Initialized) effect->Init();
    ++effect->_useCount;
    // Runs for every new use, so it also revives an effect that was switched off directly.
    effect->Enable(true);
}

void PostProcessUse::End() {
    // Emptying the reference first makes a second `End` harmless.
    PostProcessBase* effect = std::exchange(_effect, nullptr).Get();
    if (effect != nullptr && --effect->_useCount == 0) effect->Enable(false);
}

}  // namespace rail
