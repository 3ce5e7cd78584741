#pragma once

#include <cstdint>
#include <string_view>
#include <utility>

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

// A camera effect that other code toggles and configures, in this order:
//
//     if (!effect.Initialized) effect.Init();
//     effect.SetPropertyFloat("_Strength", 0.5f);
//     effect.Enable(true);
//
// Call `Destroy` when done. The effect is its own GC key for its shaders and textures.
class PostProcessBase : public engine::CameraEffect, public IResGCKey {
public:
    virtual void Init();  // leaves it disabled; overrides call the base first, then load their assets
    virtual bool CheckResources() { return isSupported; }
    virtual void Clear() {}
    virtual void Destroy();
    virtual void SetPropertyFloat(std::string_view, float) {}
    virtual void SetPropertyVector(std::string_view, const engine::Vector4&) {}
    virtual void SetPropertyColor(std::string_view, const engine::Color&) {}
    virtual void SetPropertiesFromCA(const CABase&) {}
    virtual void SetPass(std::int32_t pass) { passIndex = pass; }

    void Enable(bool enabled) { SetEnabled(enabled); }
    void SetPropertyFloats(const RecordList<PostEffectPropertyFloatFVO>& list);  // in list order

    // Returns the given material, or a new hidden one. Null if there is no shader.
    static Shared<engine::Material> CreateMaterial(engine::Shader* shader, const Shared<engine::Material>& mat);
    static bool CheckShader(const engine::Shader* shader);  // logs an error if it is null

    bool Initialized = false;
    bool isSupported = true;
    std::int32_t passIndex = -1;  // all passes

protected:
    Ref<ResManager> _resManager;  // set between `Init` and `Destroy`

private:
    friend class PostProcessUse;

    std::int32_t _useCount = 0;
};

// Keeps a camera effect switched on. Several may use the same one: the last to end switches it off.
class PostProcessUse {
public:
    PostProcessUse() = default;
    explicit PostProcessUse(PostProcessBase* effect);  // initializes it first if needed; null does nothing
    PostProcessUse(PostProcessUse&& other) noexcept : _effect(std::exchange(other._effect, nullptr)) {}
    PostProcessUse& operator=(PostProcessUse&& other) noexcept {
        std::swap(_effect, other._effect);
        other.End();
        return *this;
    }
    ~PostProcessUse() { End(); }

    PostProcessBase* Get() const { return _effect.Get(); }  // also null once the camera is destroyed

private:
    void End();

    Ref<PostProcessBase> _effect;
};

}  // namespace rail
