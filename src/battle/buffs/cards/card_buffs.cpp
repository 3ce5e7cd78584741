/*
 * Registers the card buff classes by calling one describing function for each family, so a new
 * family stays unknown to the registry passed in here until its call is added.
 */
#include "battle/buffs/cards/card_buffs.h"

namespace rail::battle {

void DescribeCardBuffs(ClassRegistry& classes) {
    DescribeCardTimerBuffs(classes);
    DescribeCardValueBuffs(classes);
    DescribeCardViewBuffs(classes);
    DescribeCombinationBuffs(classes);
    DescribeCostPoolBuffs(classes);
    DescribeDeckOrderBuffs(classes);
    DescribeDestructionBuffs(classes);
    DescribeDiscardBuffs(classes);
    DescribeDistributionBuffs(classes);
    DescribeDrawBuffs(classes);
    DescribeExchangeBuffs(classes);
    DescribeHandCostBuffs(classes);
    DescribeHandWatchBuffs(classes);
    DescribeLeaderAndChainBuffs(classes);
    DescribeOfferBuffs(classes);
    DescribePrintingBuffs(classes);
    DescribeRepeatedUseBuffs(classes);
}

}  // namespace rail::battle
