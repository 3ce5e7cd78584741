#pragma once

namespace rail {

class ClassRegistry;

void DescribeStory(ClassRegistry& classes);

namespace story {

// One for each folder.
void DescribeGuidance(ClassRegistry& classes);
void DescribeGuides(ClassRegistry& classes);
void DescribeMap(ClassRegistry& classes);
void DescribePlots(ClassRegistry& classes);

}  // namespace story

}  // namespace rail
