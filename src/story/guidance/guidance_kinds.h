#pragma once

namespace rail {
class ClassRegistry;
}

// Each registers the kinds of one source file.
namespace rail::story {

void DescribeConditions(ClassRegistry& classes);
void DescribeCardOrders(ClassRegistry& classes);
void DescribeUnitOrders(ClassRegistry& classes);
void DescribeScreenOrders(ClassRegistry& classes);
void DescribeFlowOrders(ClassRegistry& classes);
void DescribeMediaOrders(ClassRegistry& classes);

}  // namespace rail::story
