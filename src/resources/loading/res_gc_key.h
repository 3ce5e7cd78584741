#pragma once

namespace rail {

// What may hold bundles says by this whether it is a hard key: one that scene changes don't release.
class IResGCKey {
public:
    virtual bool isHardGCKey() const { return false; }

protected:
    ~IResGCKey() = default;
};

}  // namespace rail
