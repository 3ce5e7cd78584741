/*
 * Declares the entry point that registers the online classes; a forward declaration of the
 * registry is enough for its reference parameter.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeOnline(ClassRegistry& classes);

}  // namespace rail
