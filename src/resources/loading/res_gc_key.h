#pragma once

namespace rail {

// Lets an object declare itself a hard GC key, which scene changes don't release.
class IResGCKey {
public:
    virtual bool isHardGCKey() const { return false; }

protected:
    ~IResGCKey() = default;
};

}  // namespace rail
