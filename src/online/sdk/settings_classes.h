#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::online {

void DescribeSdkSettings(ClassRegistry& classes);

}  // namespace rail::online
