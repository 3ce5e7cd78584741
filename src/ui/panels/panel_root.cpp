/*
 * Issues resource keys to the UI components of a root and takes them back. GetChildGCKey makes a
 * key on first use, and `childGCKeyDic` keeps it until the component or the whole root is
 * released.
 */
#include "ui/panels/panel_root.h"

#include "core/bus/cbus.h"
#include "resources/loading/res_manager.h"
#include "ui/components/ui_base.h"

namespace rail::ui {

GCKeyStruct IPanelRoot::GetChildGCKey(UIBase& child) {
    if (const GCKeyStruct* key = childGCKeyDic.Find(child)) return *key;
    return childGCKeyDic.Set(child, GCKeyStruct(child, ResKey(RootObject()).ToRecord().isHardGCKey()));
}

bool IPanelRoot::HasChildGCKey(const UIBase& child) const { return childGCKeyDic.Contains(child); }

void IPanelRoot::ReleaseChildGCKey(UIBase& child) {
    if (!HasChildGCKey(child)) return;
    child.ReleaseDynamicLoadGCKey();
    childGCKeyDic.Erase(child);
}

void IPanelRoot::ReleaseGCKey() {
    for (const auto& [child, key] : childGCKeyDic) {
        // A component that no longer exists yields null here and is skipped.
        if (auto* component = static_cast<UIBase*>(key.wr.Get())) component->ReleaseDynamicLoadGCKey();
    }
    childGCKeyDic.Clear();
    // The bus may already be gone at shutdown.
    auto* resources = CBus::HasInstance() ? CBus::Instance().Find<ResManager>() : nullptr;
    if (resources != nullptr) resources->ReleaseGCKey(RootObject(), ResType::Other);
}

}  // namespace rail::ui
