#pragma once

#include <string>

namespace rail {

// An object that says how reports of resource keys name it.
class LabelledKey {
public:
    virtual std::string KeyLabel() const = 0;

protected:
    ~LabelledKey() = default;
};

}  // namespace rail
