#pragma once

#include <string_view>

#include "data/framework/manager_base.h"

namespace rail {

// Loads assets by their addresses and unloads what nobody holds any more.
class ResManager : public ManagerBase {
public:
    template <class T>
    const T* GetRes(std::string_view, std::string_view) {
        return nullptr;
    }
    void OnLogin() {}
    void LoadScene(std::string_view, std::string_view) {}
    void UnloadScene(std::string_view, std::string_view) {}
    void StopPreload() {}
    void BatchUnload(bool, bool) {}
};

}  // namespace rail
