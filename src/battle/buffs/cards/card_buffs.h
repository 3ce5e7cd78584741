#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

void DescribeCardBuffs(ClassRegistry& classes);  // all the families below, after the triggers and the value records

// Each is defined in the source of its family.
void DescribeCardTimerBuffs(ClassRegistry& classes);
void DescribeCardValueBuffs(ClassRegistry& classes);
void DescribeCardViewBuffs(ClassRegistry& classes);
void DescribeCombinationBuffs(ClassRegistry& classes);
void DescribeCostPoolBuffs(ClassRegistry& classes);
void DescribeDeckOrderBuffs(ClassRegistry& classes);
void DescribeDestructionBuffs(ClassRegistry& classes);
void DescribeDiscardBuffs(ClassRegistry& classes);
void DescribeDistributionBuffs(ClassRegistry& classes);
void DescribeDrawBuffs(ClassRegistry& classes);
void DescribeExchangeBuffs(ClassRegistry& classes);
void DescribeHandCostBuffs(ClassRegistry& classes);
void DescribeHandWatchBuffs(ClassRegistry& classes);
void DescribeLeaderAndChainBuffs(ClassRegistry& classes);
void DescribeOfferBuffs(ClassRegistry& classes);
void DescribePrintingBuffs(ClassRegistry& classes);
void DescribeRepeatedUseBuffs(ClassRegistry& classes);

}  // namespace rail::battle
