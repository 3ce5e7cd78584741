/*
 * Declares the call that registers the bullet views with a class registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

namespace battle {
void DescribeBulletViews(ClassRegistry& classes);
}

}  // namespace rail
