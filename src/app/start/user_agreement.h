#pragma once

#include <functional>

namespace rail {

// In the mainland region, the first launch shows the user agreement and waits for the player to accept it.
class UserAgreementComp {
public:
    static void Init(std::function<void()> confirm);  // calls back immediately if no agreement is needed
    static bool IsConfirmed();
    static void SetIsConfirmed();
    static void OnConfirm();  // the panel's accept button
};

}  // namespace rail
