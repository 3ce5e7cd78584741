#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

#include "base/object/ref.h"

namespace rail {

// Tracks an object's holders and calls back when the last one releases it.
class ReferenceCounter {
public:
    explicit ReferenceCounter(std::function<void()> callBack) : _nullRefCallBack(std::move(callBack)) {}

    void AddRef(const Object& refOwner) { _refList.emplace_back(refOwner); }  // an owner may be added several times
    // Calls back whenever no holder is left, even if `refOwner` wasn't one.
    void RemoveRef(const Object& refOwner) {
        const auto held = std::ranges::find(_refList, Ref<const Object>(refOwner));
        if (held != _refList.end()) _refList.erase(held);
        if (!_refList.empty() || !_nullRefCallBack) return;
        const std::function<void()> callBack = _nullRefCallBack;  // the callback may destroy this counter
        callBack();
    }
    std::int32_t GetRefCount() const { return static_cast<std::int32_t>(_refList.size()); }
    void Clear() { _refList.clear(); }
    void Destroy() {
        Clear();
        _nullRefCallBack = nullptr;
    }

private:
    std::vector<Ref<const Object>> _refList;
    std::function<void()> _nullRefCallBack;
};

}  // namespace rail
