/*
 * Records draw calls made outside cameras and imitates the simple ones by copying pixels between
 * the textures' pictures. It also keeps the global shader values and a pool of temporary render
 * textures. A temporary is looked up by its description, created if none is free, and goes back to
 * the pool on release. The static functions of `RenderTexture` forward to this pool.
 */
#include "engine/render/graphics.h"

#include <algorithm>

#include "engine/platform/system_info.h"
#include "engine/render/recorder.h"

namespace rail::engine {

namespace {

// The copied size is clipped to what the source has left after (x, y). With a source 100 wide, x =
// 80 and a target 50 wide, 20 columns are copied and the other 30 keep their pixels. If x is past
// the source's width, the size is negative and the loops don't run.
void CopyPixels(const Texture2D& source, int x, int y, Texture2D& target) {
    const int width = std::min(target.Width(), source.Width() - x);
    const int height = std::min(target.Height(), source.Height() - y);
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            target.SetPixel(column, row, source.GetPixel(x + column, y + row));
        }
    }
}

// Shaders can't run here, so the target shows what the source does.
void CopyPicture(const Texture* source, RenderTexture* target) {
    // A render texture gives its picture, a plain texture is its own. For other kinds, a null
    // source or a render texture without a picture, the result is null and the target keeps what
    // it had.
    const auto* drawn = dynamic_cast<const RenderTexture*>(source);
    const auto* picture = drawn != nullptr ? drawn->picture.Get() : dynamic_cast<const Texture2D*>(source);
    if (picture != nullptr && target != nullptr) target->picture = picture->Scaled(target->Width(), target->Height());
}

}  // namespace

Graphics::Graphics() : _white(MakeShared<Texture2D>(4, 4, TextureFormat::ARGB32)) { _white->name = "White"; }

void Graphics::Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target) {
    Recorder::Get().Add({.kind = DrawKind::Blit, .source = source, .target = target});
    CopyPicture(source.Get(), target.Get());
}

void Graphics::Blit(const Shared<Texture>& source, const Shared<RenderTexture>& target,
                    const Shared<Material>& material, int pass) {
    Recorder::Get().Add(
        {.kind = DrawKind::Blit, .source = source, .target = target, .material = material, .pass = pass});
    CopyPicture(source.Get(), target.Get());
}

void Graphics::DrawFullScreen(const Shared<Texture>& source, const Shared<RenderTexture>& target,
                              const Shared<Material>& material, int pass) {
    // Only recorded: unlike `Blit`, this leaves the target's picture unchanged.
    Recorder::Get().Add(
        {.kind = DrawKind::FullScreen, .source = source, .target = target, .material = material, .pass = pass});
}

void Graphics::ReadPixels(const Shared<RenderTexture>& source, int x, int y, const Shared<Texture2D>& target) {
    const Vector4 part{static_cast<float>(x), static_cast<float>(y), static_cast<float>(target->Width()),
                       static_cast<float>(target->Height())};
    // Recorded as a blit whose value holds the rectangle as x, y, width and height; the other
    // blits here leave the value unset.
    Recorder::Get().Add({.kind = DrawKind::Blit, .source = source, .target = target, .value = part});
    if (source && source->picture) CopyPixels(*source->picture, x, y, *target);
    target->Apply();
}

void Graphics::SetGlobal(ShaderProperty property, ShaderValues::Stored value) {
    if (Recorder::Get().IsRecording()) {
        // The record gets a copy, because the value itself is moved into the globals below. The
        // two steps can't be swapped.
        Recorder::Get().Add({.kind = DrawKind::SetGlobal, .name = Shader::PropertyName(property.id), .value = value});
    }
    _globals.Set(property, std::move(value));
}

Matrix4x4 Graphics::RenderTextureProjection(const Matrix4x4& projection) {
    const GraphicsDevice device = SystemInfo::Get().graphicsDevice;
    if (device == GraphicsDevice::OpenGLES2 || device == GraphicsDevice::OpenGLES3) return projection;
    // Other APIs put the top row first and use depth from 1 at the near plane to 0.
    return Matrix4x4{{{1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, -0.5f, 0.5f}, {0, 0, 0, 1}}} * projection;
}

Shared<RenderTexture> Graphics::GetTemporary(const TargetDescription& description) {
    // Counts both new and reused textures, to match the decrement on release.
    ++_temporariesInUse;
    // Only an equal description matches; a larger texture isn't taken instead.
    const auto free = std::ranges::find(_freeTemporaries, description, &RenderTexture::Description);
    if (free == _freeTemporaries.end()) {
        auto made = MakeShared<RenderTexture>(description);
        made->Create();
        return made;
    }
    Shared<RenderTexture> taken = std::move(*free);
    _freeTemporaries.erase(free);
    taken->ResetUse();
    return taken;
}

void Graphics::ReleaseTemporary(const Shared<RenderTexture>& texture) {
    // A texture that is already free is ignored. Otherwise the count would drop twice, and the
    // pool could hand the same texture to two users.
    if (!texture || std::ranges::find(_freeTemporaries, texture) != _freeTemporaries.end()) return;
    --_temporariesInUse;
    texture->Discard();
    // Evict the oldest: it probably belongs to another resolution or scene.
    constexpr std::size_t kept = 64;
    // Releases append at the back, so the front has been free the longest. The check comes before
    // the append, which keeps the list at 64 or fewer.
    if (_freeTemporaries.size() == kept) _freeTemporaries.erase(_freeTemporaries.begin());
    _freeTemporaries.push_back(texture);
}

RenderTexture::RenderTexture(const TargetDescription& description)
    : Texture(description.width, description.height, description.format), _description(description) {}

Shared<RenderTexture> RenderTexture::GetTemporary(const TargetDescription& description) {
    return Graphics::Get().GetTemporary(description);
}

void RenderTexture::ReleaseTemporary(const Shared<RenderTexture>& texture) {
    Graphics::Get().ReleaseTemporary(texture);
}

}  // namespace rail::engine
