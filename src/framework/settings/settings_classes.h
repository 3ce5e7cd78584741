#pragma once

namespace rail {

class ClassRegistry;

// The records that settings assets are made of.
void DescribeSettingsRecords(ClassRegistry& classes);

}  // namespace rail
