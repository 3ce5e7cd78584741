#include "engine/render/post_layer.h"

#include <algorithm>

#include "engine/render/graphics.h"

namespace rail::engine {

const Shared<Material>& PostLayer::SheetOf(std::string_view shader) {
    const auto known = std::ranges::find_if(_sheets, [&](const auto& sheet) { return sheet.first == shader; });
    if (known != _sheets.end()) return known->second;
    return _sheets.emplace_back(shader, MakeShared<Material>(Shader::Find(shader))).second;
}

void PostLayer::OnRenderImage(const Shared<RenderTexture>& source, const Shared<RenderTexture>& target) {
    const std::vector<Shared<PostEffect>> effects = profile ? profile->effects : std::vector<Shared<PostEffect>>();
    if (effects.empty()) return Graphics::Get().Blit(source, target);
    Shared<RenderTexture> image = source;
    for (std::size_t i = 0; i < effects.size(); ++i) {
        const bool isLast = i + 1 == effects.size();
        const Shared<RenderTexture> next = isLast ? target : RenderTexture::GetTemporary(source->Description());
        effects[i]->Render(image, next, [this](std::string_view shader) -> const auto& { return SheetOf(shader); });
        if (i > 0) RenderTexture::ReleaseTemporary(image);
        image = next;
    }
}

}  // namespace rail::engine
