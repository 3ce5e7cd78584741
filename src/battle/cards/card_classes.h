#pragma once

namespace rail {
class ClassRegistry;
template <class T>
class ClassBuilder;
}  // namespace rail

namespace rail::battle {

class Card;

void DescribeCards(ClassRegistry& classes);
// Parts of the above.
void DescribeCardPictures(ClassBuilder<Card>& card);  // on the view's side
void DescribeCardSystem(ClassRegistry& classes);
void DescribeLeaderCardConditions(ClassRegistry& classes);  // the kinds

}  // namespace rail::battle
