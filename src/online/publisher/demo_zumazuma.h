#pragma once

#include "base/text/string.h"
#include "engine/scene/behaviour.h"

namespace rail::online {

// A developer's screen with one button for each call of the publisher's native SDK. The game never shows it.
class DemoZumazuma final : public engine::Behaviour {
public:
    static inline bool isInit = false;
    static inline std::int32_t uid = 0;
    static inline String accesskey, username;

    void init();

    bool isPaying = false;
    String paymoney = "1";

private:
    void Update() override;
    void DrawStart();
    void DrawPayment();
    void DrawCalls();
    void Pay();
};

}  // namespace rail::online
