#pragma once

namespace rail {

class ClassRegistry;

void DescribeStory(ClassRegistry& classes);

namespace story {

// One for each folder.
void DescribePlots(ClassRegistry& classes);

}  // namespace story

}  // namespace rail
