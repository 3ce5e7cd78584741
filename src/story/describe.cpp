/*
 * Passes the script and train describers to the class registry, then the four of the story's own
 * folders, behind one call.
 */
#include "story/describe.h"

#include "base/registry/class_registry.h"
#include "script/describe.h"
#include "train/describe.h"

namespace rail {

void DescribeStory(ClassRegistry& classes) {
    classes.Include(DescribeScript);
    classes.Include(DescribeTrain);
    classes.Include(story::DescribeGuidance);
    classes.Include(story::DescribeGuides);
    classes.Include(story::DescribeMap);
    classes.Include(story::DescribePlots);
}

}  // namespace rail
