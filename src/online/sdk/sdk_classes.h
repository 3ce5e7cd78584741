#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeSdk(ClassRegistry& classes);

}  // namespace rail::online
