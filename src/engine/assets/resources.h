#pragma once

#include <string_view>

#include "base/registry/convert.h"

namespace rail::engine {

// Assets in the folder "resources" of what is packaged with the program, which need no bundle. Paths
// have no extension. What is missing is none, and is looked for again the next time.
class Resources {
public:
    static Object* Load(std::string_view path, const Class* type = nullptr);
    template <class T>
    static T* Load(std::string_view path) {
        return static_cast<T*>(Load(path, &ClassIn(slotOf<T>)));
    }
    // Of bundles too: all that nobody links to or owns a share of.
    static void UnloadUnusedAssets();
};

}  // namespace rail::engine
