#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <variant>
#include <vector>

#include "base/object/shared.h"
#include "engine/math/color.h"
#include "engine/math/rect.h"
#include "engine/paint/pixel_run.h"

namespace rail::engine {

// A triangle's corner on the picture.
struct Corner {
    Vector3 place;       // in pixels from the lower left; z is the depth, from -1 near to 1 far
    float nearness = 1;  // 1 / distance, for perspective; the same for all corners of a triangle without it
    Vector2 uv;
    Color color = Color::white;
};

enum class DepthUse : std::uint8_t { None, Test, TestAndWrite };

struct Brush {
    const Texture2D* texture = nullptr;  // null for plain colour
    bool blends = true;                  // otherwise the pixels become opaque
    bool adds = false;                   // adds light instead of covering what is behind
    Color flash = Color::clear;          // brightens dark pixels most, up to white
    DepthUse depth = DepthUse::None;
};

Rect Common(const Rect& a, const Rect& b);  // what lies in both

// What masks leave of the picture, in whole pixels.
struct Clip {
    Rect inside;
    std::vector<Rect> holes;

    friend bool operator==(const Clip&, const Clip&) = default;
};

// Fills triangles of a picture that has 8 bits per channel.
class Raster {
public:
    // `spareDepths` is memory to reuse, from the `TakeDepths` of an earlier raster.
    explicit Raster(Texture2D& picture, std::vector<float> spareDepths = {});
    ~Raster();
    std::vector<float> TakeDepths() { return std::move(_depths); }

    // These only queue their work. `Finish` does it on all threads, which only pays for many triangles at once.
    void Clear(const Rect& area, const Color& color);
    void ClearDepths(const Rect& area);
    void Fill(const std::array<Corner, 3>& triangle, const Brush& brush);
    void Finish();

    Texture2D& Picture() const { return _picture; }

    Clip clip;  // initially the whole picture

private:
    class Triangle;
    struct Wipe;

    void FillRow(const Triangle& triangle, int y);
    void FillRow(const Wipe& wipe, int y);
    void Draw(const Triangle& triangle, int x, int y, PixelRun picture);

    Texture2D& _picture;
    std::span<PixelBytes> _pixels;
    std::vector<float> _depths;
    bool _hasDepths = false;  // true once something writes to them

    // The work for the next `Finish`.
    std::vector<std::variant<Triangle, Wipe>> _steps;
    std::deque<Clip> _clips;
    std::vector<Shared<const Texture2D>> _textures;  // kept alive until then
};

}  // namespace rail::engine
