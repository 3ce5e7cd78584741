#pragma once

#include <string>
#include <string_view>

namespace rail {

// Stands in for a phone's account and store: signing in and paying always succeed.
void InstallSamplePhoneServices();

// The signature with which the phone's services confirm a sign-in or a payment to the game server. Its key is new in
// each run.
std::string SamplePhoneSignature(std::string_view text);
std::string SampleReceipt(std::string_view orderId);

}  // namespace rail
