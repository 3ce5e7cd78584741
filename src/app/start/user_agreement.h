#pragma once

#include <functional>

namespace rail {

// On the mainland the very first start shows the user agreement and goes on only when the player accepts it.
class UserAgreementComp {
public:
    static void Init(std::function<void()> confirm);  // at once when no agreement is needed
    static bool IsConfirmed();
    static void OnConfirm();  // the panel's accept button
};

}  // namespace rail
