/*
 * Lets a caller register the UI classes without the registry's own header.
 */
#pragma once

namespace rail {

class ClassRegistry;

void DescribeUi(ClassRegistry& classes);

}  // namespace rail
