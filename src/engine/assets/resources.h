#pragma once

#include <string_view>

#include "base/registry/convert.h"

namespace rail::engine {

// Loads assets from the packaged "resources" folder, without bundles. Paths have no extension. A missing asset returns
// null, and the miss isn't cached.
class Resources {
public:
    static Object* Load(std::string_view path, const Class* type = nullptr);
    template <class T>
    static T* Load(std::string_view path) {
        return static_cast<T*>(Load(path, &ClassIn(slotOf<T>)));
    }
    // Unloads every asset without weak or strong references, including those from bundles.
    static void UnloadUnusedAssets();
};

}  // namespace rail::engine
