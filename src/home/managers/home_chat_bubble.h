#pragma once

#include <cstddef>

#include "data/framework/product.h"

namespace rail {
class HomeChatBubbleCA;
}

namespace rail::home {

class HomeCharacter;

// Steps through a chat's lines on time, and stops after the last.
class HomeChatBubble final : public ProductOf<HomeChatBubbleCA> {
public:
    void RecyclePrivate() override;

    void PlayBubble(HomeCharacter* owner, HomeCharacter* target);
    void Update();

    Product* content() const { return _content.Get(); }  // the current line, or null
    bool IsPlaying() const { return _isPlay; }

private:
    void ReleaseLine();

    Ref<HomeCharacter> _owner, _target;
    Ref<Product> _content;
    std::size_t _nextLine = 0;
    double _nextTime = 0;  // game time
    bool _isPlay = false;
};

}  // namespace rail::home
