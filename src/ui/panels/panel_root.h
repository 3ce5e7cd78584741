#pragma once

#include "base/containers/ordered_map.h"
#include "base/text/string.h"
#include "resources/loading/reference_key.h"

namespace rail::ui {

class UIBase;

// The owner of UI components: a panel, or the battle screen. It is a resource key itself, and issues one more key to
// each component that loads something.
class IPanelRoot {
public:
    virtual String panelName() const = 0;
    virtual Object& RootObject() = 0;                 // returns `*this`
    virtual bool IsClosing() const { return false; }  // still in view, but its buttons call nothing any more

    GCKeyStruct GetChildGCKey(UIBase& child);  // as hard as the root's own key
    bool HasChildGCKey(const UIBase& child) const;
    void ReleaseChildGCKey(UIBase& child);
    void ReleaseGCKey();  // the children's keys and the root's own

protected:
    ~IPanelRoot() = default;

private:
    OrderedMap<Ref<const UIBase>, GCKeyStruct> childGCKeyDic;
};

}  // namespace rail::ui
