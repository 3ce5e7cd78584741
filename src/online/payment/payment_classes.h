/*
 * Declares the function that registers the payment classes for scripts.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribePayment(ClassRegistry& classes);

}  // namespace rail::online
