/*
 * Declares the registration of the asset classes, needing only a forward-declared registry.
 */
#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::engine {

void DescribeAssets(ClassRegistry& classes);

}  // namespace rail::engine
