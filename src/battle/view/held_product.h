#pragma once

#include <cstdint>
#include <utility>

#include "battle/view/effect_base.h"
#include "data/framework/product_use.h"

namespace rail::battle {

// Owns one use of a pooled product, and recycles it when it is replaced or destroyed. It reads as null once the product
// has recycled itself, or the scene's products have been freed.
template <class T>
class HeldProduct {
public:
    HeldProduct() = default;
    explicit HeldProduct(T* product) : _life(product), _use(product) {}
    HeldProduct(HeldProduct&& other) noexcept : _life(std::move(other._life)), _use(other._use) {}
    HeldProduct& operator=(HeldProduct&& other) noexcept {
        std::swap(_life, other._life);
        std::swap(_use, other._use);
        other.Reset();
        return *this;
    }
    ~HeldProduct() { Reset(); }

    void Reset() {
        if (T* product = Release()) product->Recycle();
    }
    T* Release() {  // gives it up without recycling it
        T* product = Get();
        _life = nullptr;
        return product;
    }

    T* Get() const { return _life ? _use.Get() : nullptr; }
    bool WasSet() const { return _life.WasSet(); }  // also after the product has ended by itself

private:
    Ref<T> _life;
    ProductUse<T> _use;
};

// An effect that a widget keeps. Without an effect, as for an id below 1, the operations do nothing.
class HeldEffect : public HeldProduct<EffectBase> {
public:
    HeldEffect() = default;
    explicit HeldEffect(EffectBase* effect) : HeldProduct(effect) {}
    explicit HeldEffect(std::int32_t id);  // hidden

    void Replace(std::int32_t id, engine::Transform& parent);  // by a shown one
    void SetActive(bool isActive) const;
    bool HasEnded() const { return WasSet() && (Get() == nullptr || Get()->isEnd()); }
};

// Starts an effect that ends by itself, at the origin of `parent`. Returns null if there is none.
EffectBase* PlayEffect(std::int32_t id, engine::Transform* parent);

// The glow of a button that is ready: an opening effect, then one that repeats, and a closing one.
class ReadyGlow {
public:
    struct EffectIds {
        std::int32_t appear, enable, disappear;
    };

    void Update(bool isReady, const EffectIds& ids, engine::Transform& parent);

private:
    HeldEffect _effect;
    bool _isReady = false;
};

}  // namespace rail::battle
