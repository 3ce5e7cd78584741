#pragma once

#include <functional>
#include <string>

#include "data/framework/product.h"

namespace rail {

class ClassRegistry;

// Registers this room's classes, including the records.
void DescribeData(ClassRegistry& classes);

// Adapts a script's error callback, which takes the exception's message.
using ScriptErrorCallback = std::function<void(Value where, std::string message)>;
Product::OnError ReportMessageTo(const ScriptErrorCallback& onError);

}  // namespace rail
