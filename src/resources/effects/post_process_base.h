#pragma once

#include <cstdint>
#include <string_view>

#include "base/object/ref.h"
#include "data/framework/record_list.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "engine/render/camera_effect.h"
#include "engine/render/material.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

class CABase;
class PostEffectPropertyFloatFVO;
class ResManager;

// A camera effect that others switch on and off and feed with shader properties. They call, in this order:
//
//     if (!effect.Initialized) effect.Init();
//     effect.SetPropertyFloat("_Strength", 0.5f);
//     effect.Enable(true);
//
// and `Destroy` when they end. It is itself the key by which it holds its shaders and textures.
class PostProcessBase : public engine::CameraEffect, public IResGCKey {
public:
    virtual void Init();  // leaves it switched off; subclasses call the base first, then load what they need
    virtual bool CheckResources() { return isSupported; }
    virtual void Clear() {}
    virtual void Destroy();
    virtual void SetPropertyFloat(std::string_view, float) {}
    virtual void SetPropertyVector(std::string_view, const engine::Vector4&) {}
    virtual void SetPropertyColor(std::string_view, const engine::Color&) {}
    virtual void SetPropertiesFromCA(const CABase&) {}
    virtual void SetPass(std::int32_t pass) { passIndex = pass; }

    void Enable(bool enabled) { SetEnabled(enabled); }
    void SetPropertyFloats(const RecordList<PostEffectPropertyFloatFVO>& list);  // in the list's order

    // The given material, or a new hidden one; none without a shader.
    static Shared<engine::Material> CreateMaterial(engine::Shader* shader, const Shared<engine::Material>& mat);
    static bool CheckShader(const engine::Shader* shader);  // a missing one is an error line

    bool Initialized = false;
    bool isSupported = true;
    std::int32_t passIndex = -1;  // all passes

protected:
    Ref<ResManager> _resManager;  // from `Init` to `Destroy`
};

}  // namespace rail
