#pragma once

namespace rail {
class ClassRegistry;
}

namespace rail::ui {

void DescribeTweenTools(ClassRegistry& classes);

}  // namespace rail::ui
