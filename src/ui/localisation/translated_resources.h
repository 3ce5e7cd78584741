#pragma once

#include <unordered_set>

#include "data/framework/product.h"
#include "engine/scene/behaviour.h"

namespace rail {
class TranslateResListCA;
}

namespace rail::ui {

// The resources that one language translates, as a table lists them.
class TranslateResList final : public ProductOf<TranslateResListCA> {
public:
    void Init() override;
    void Destroy() override;
    bool IsResInList(const String& path) const { return !path.IsNullOrEmpty() && _resPathMap.contains(path); }

private:
    std::unordered_set<String> _resPathMap;
};

// Gives its object's renderer the current language's copy of a material.
class TranslateBG final : public engine::Behaviour, public IResGCKey {
public:
    String materialPath;

protected:
    void Start() override;
};

}  // namespace rail::ui
