#pragma once

#include <functional>

#include "base/text/string.h"

namespace rail::ui {

// One pass of the hot update, as the `TranslateManager` needs it.
class ResourceUpdate {
public:
    struct Progress {
        String status = "";  // of the running step; empty between steps
        float percent = 0;
    };

    virtual ~ResourceUpdate() = default;
    virtual void Start(std::function<void()> onFinished) = 0;  // may finish before it returns
    virtual Progress Poll() = 0;
    virtual void Cancel() = 0;  // ends it without calling `onFinished`
};

}  // namespace rail::ui
