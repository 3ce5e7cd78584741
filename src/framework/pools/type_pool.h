#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "base/registry/type_name.h"
#include "base/text/format.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "framework/pools/pool_manager.h"

namespace rail {

// A LIFO pool for any class. Objects are not reset on reuse. One pool per class, created on first use.
template <class T>
class TypePool final : public IPool {
public:
    static constexpr std::int32_t Check_Leak_Count = 2000;  // creating more suggests a missing `Put`

    TypePool() { Register(); }

    static std::unique_ptr<T> Get() { return OneInstance<TypePool>::Get().Get2(); }
    static void Put(std::unique_ptr<T> element) { OneInstance<TypePool>::Get()._pool.push_back(std::move(element)); }

    std::int32_t Count() const override { return static_cast<std::int32_t>(_pool.size()); }
    std::int32_t TotalCount() const override { return _counter; }
    void Clear() override { _pool.clear(); }

private:
    std::unique_ptr<T> Get2() {
        if (!_pool.empty()) {
            std::unique_ptr<T> taken = std::move(_pool.back());
            _pool.pop_back();
            return taken;
        }
        if (++_counter > Check_Leak_Count) {
            engine::Log::Error(Format("list对象池({0})分配的{1}过多，请检查是不是没有put",
                                      ReadableTypeName(typeid(T).name()), _counter));
        }
        return std::make_unique<T>();
    }

    std::vector<std::unique_ptr<T>> _pool;
    std::int32_t _counter = 0;
};

}  // namespace rail
