/*
 * Collects the resource paths that a table lists, for lookup by TranslateResList, and sets the
 * material named by a path on the renderer of a TranslateBG's object.
 */
#include "ui/localisation/translated_resources.h"

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/render/renderer.h"
#include "engine/scene/game_object.h"
#include "records/translate_res_list_ca.h"
#include "records/translate_res_list_fvo.h"
#include "resources/loading/res_manager.h"

namespace rail::ui {

void TranslateResList::Init() {
    HOT_PATCH(TranslateResList, Init);
    Product::Init();
    // Paths are kept as the table writes them, without the lower-casing that TranslateManager
    // applies; duplicates collapse.
    for (const TranslateResListFVO& entry : ca().resList) _resPathMap.insert(entry.path);
}

void TranslateResList::Destroy() {
    HOT_PATCH(TranslateResList, Destroy);
    Product::Destroy();
    _resPathMap.clear();
}

void TranslateBG::Start() {
    HOT_PATCH(TranslateBG, Start);
    auto* renderer = GetComponent<engine::Renderer>();
    // Without a renderer or a path, or if loading gives null below, the object keeps its material.
    if (renderer == nullptr || materialPath.IsNullOrEmpty()) return;
    auto* material = CBus::Instance().Get<ResManager>().GetRes<engine::Material>(materialPath, *this);
    if (material != nullptr) renderer->SetSharedMaterial(Shared<engine::Material>(material));
}

}  // namespace rail::ui
