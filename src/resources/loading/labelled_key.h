#pragma once

#include <string>

namespace rail {

// A resource key that provides its own name for reports.
class LabelledKey {
public:
    virtual std::string KeyLabel() const = 0;

protected:
    ~LabelledKey() = default;
};

}  // namespace rail
