#pragma once

#include <functional>
#include <string>

#include "data/framework/product.h"

namespace rail {

class ClassRegistry;

// Registers this room's classes, including the records.
void DescribeData(ClassRegistry& classes);

// Exceptions reach the error callback of a script as their message.
using ScriptErrorCallback = std::function<void(Value where, std::string message)>;
Product::OnError ReportMessageTo(const ScriptErrorCallback& onError);

}  // namespace rail
