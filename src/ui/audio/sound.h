#pragma once

#include "data/framework/product.h"

namespace rail {

class Sound;

// Keeps sounds that must stop with it. A sound leaves its owner when it is recycled.
class SoundOwner {
public:
    virtual void AddBindSound(Sound& sound) = 0;
    virtual void RemoveBindSound(Sound& sound) = 0;

protected:
    ~SoundOwner() = default;
};

// One sound, voice or piece of music.
class Sound : public Product {
public:
    virtual void Play() {}
    virtual void Stop() {}
    virtual void SetOwner(SoundOwner* /*owner*/) {}
};

}  // namespace rail
