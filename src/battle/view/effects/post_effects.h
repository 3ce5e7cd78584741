#pragma once

#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"

namespace rail::battle {

class PostEffectBase;

// Keeps at most one running effect of each class that registers, since they share one filter.
class PostEffectManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "PostEffectManager";

    void Destroy() override;

    void Reg(PostEffectBase& postEffect);  // recycles those of exactly its class
    void Unreg(const PostEffectBase& postEffect);

private:
    std::vector<Ref<PostEffectBase>> _currentEffects;
};

}  // namespace rail::battle
