#pragma once

#include "base/object/ref.h"
#include "base/object/shared.h"
#include "engine/render/texture_2d.h"

namespace rail::engine {

class CommandBuffer;

struct TargetDescription {
    int width = 0, height = 0;
    int depthBits = 0;
    TextureFormat format = TextureFormat::Default;
    ColorSpace colorSpace = ColorSpace::Default;
    friend bool operator==(const TargetDescription&, const TargetDescription&) = default;
};

// A texture that cameras and image effects render into.
class RenderTexture final : public Texture {
public:
    explicit RenderTexture(const TargetDescription& description);

    // A pool of short-lived render textures. Releasing null does nothing.
    static Shared<RenderTexture> GetTemporary(const TargetDescription& description);
    static void ReleaseTemporary(const Shared<RenderTexture>& texture);

    const TargetDescription& Description() const { return _description; }
    bool Create() { return _isCreated = true; }
    void Release() {
        _isCreated = false;
        Discard();
    }
    void Discard() {  // what was drawn
        picture = nullptr;
        drawnBy = nullptr;
    }
    bool IsCreated() const { return _isCreated; }

    bool useMipMap = false;
    bool autoGenerateMips = true;
    Shared<Texture2D> picture;         // what was last drawn here; null before
    Ref<const CommandBuffer> drawnBy;  // its commands run when a picture shows this texture

private:
    const TargetDescription _description;
    bool _isCreated = false;
};

}  // namespace rail::engine
