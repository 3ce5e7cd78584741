/*
 * Declares the entry point that registers script classes, needing only a forward-declared
 * registry.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeScript(ClassRegistry& classes);

}  // namespace rail
