/*
 * Queues triangles and wipes of areas as steps and draws them later, with rows shared out among
 * threads. Fill limits a triangle to the rows it touches and turns it into a Triangle, which knows
 * its colour, texture place and depth at each pixel. Finish takes bands of rows through the steps
 * in order; FillRow cuts a triangle's row into runs and Draw mixes each run into the picture. The
 * picture is thus complete only after Finish, and what the steps refer to, such as clips, has to
 * last until then.
 */
#include "engine/paint/raster.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "engine/time/jobs.h"

namespace rail::engine {

namespace {

// Also the size of Draw's buffer, so a run mustn't be longer.
constexpr std::size_t longestRun = 64;
// Within this many pixels, places in a texture and colours are interpolated linearly, without perspective.
constexpr std::size_t unevenRun = 16;

// The 128 is half a byte, so that dropping the low 8 bits rounds: 0.5 becomes 32768 and then 128.
// A full channel gives 65408, which still fits into 16 bits.
std::uint16_t ToPath(float channel) { return static_cast<std::uint16_t>(Clamp(channel, 0.0f, 1.0f) * 255 * 256 + 128); }

PixelBytes ToBytes(const Color& color) {
    const auto byte = [](float channel) { return static_cast<std::uint8_t>(ToPath(channel) >> 8); };
    return {.r = byte(color.r), .g = byte(color.g), .b = byte(color.b), .a = byte(color.a)};
}

// Clamps to the range from -limit to limit. NaN becomes 0.
std::int32_t Whole(double value, double limit) {
    return std::isnan(value) ? 0 : static_cast<std::int32_t>(std::clamp(value, -limit, limit));
}

// The pixel whose centre is the first at or after `edge`. Triangles that share an edge share no pixel.
int FirstAfter(float edge, int low, int high) {
    // An edge at 2.5 gives 2 and one at 2.6 gives 3. The same result begins one triangle and ends
    // its neighbour. Limiting comes before the conversion, so that far places can't overflow an
    // int.
    return static_cast<int>(Clamp(std::ceil(edge - 0.5f), static_cast<float>(low), static_cast<float>(high)));
}

// A value that changes evenly across the picture.
struct Slope {
    double start = 0, across = 0, up = 0;

    double At(double x, double y) const { return start + across * x + up * y; }
};

// A triangle's side, from its lower to its upper end.
struct Side {
    Vector3 low, high;
    float slope = 0;

    Side() = default;
    // Ordering the ends makes two triangles compute a shared side alike, whichever way round each
    // lists it. A level side divides by 0, but Crosses is false for it, so that slope isn't used.
    Side(const Vector3& from, const Vector3& to)
        : low(from.y <= to.y ? from : to),
          high(from.y <= to.y ? to : from),
          slope((high.x - low.x) / (high.y - low.y)) {}
    // The lower end counts and the upper doesn't, so a row that runs exactly through a corner
    // between a lower and an upper side meets one of them, not both.
    bool Crosses(float y) const { return low.y <= y && high.y > y; }
    float At(float y) const { return low.x + (y - low.y) * slope; }
};

}  // namespace

// Areas that don't meet give an empty one, not a negative size: from 0 to 10 and from 20 to 30
// gives 20 to 20.
Rect Common(const Rect& a, const Rect& b) {
    const Vector2 low{std::max(a.x, b.x), std::max(a.y, b.y)};
    return Rect::FromCorners(
        low, {std::max(low.x, std::min(a.Max().x, b.Max().x)), std::max(low.y, std::min(a.Max().y, b.Max().y))});
}

// What a triangle looks like at each pixel.
class Raster::Triangle {
public:
    // Keeps a reference to the clip, so that mustn't move or go before the triangle does. The
    // brush is copied.
    Triangle(const std::array<Corner, 3>& corners, const Brush& brush, const Clip& givenClip, int bottom, int top)
        : clip(givenClip), firstRow(bottom), endRow(top), _origin(corners[0].place), _brush(brush) {
        const Corner &a = corners[0], &b = corners[1], &c = corners[2];
        _sides = {Side(a.place, b.place), Side(b.place, c.place), Side(c.place, a.place)};
        const auto [farthest, nearest] = std::minmax({a.nearness, b.nearness, c.nearness});
        _isFlat = nearest - farthest <= nearest * 1e-4f;  // less than a pixel of difference
        _isPlain = a.color == b.color && b.color == c.color;
        const double bx = b.place.x - a.place.x, by = b.place.y - a.place.y;
        const double cx = c.place.x - a.place.x, cy = c.place.y - a.place.y;
        // Twice the area, negative for one of the two winding orders. The slopes divide by it, so
        // the sign cancels and both orders are drawn. For 0 they are useless, and Fill drops the
        // triangle through IsEmpty.
        _size = bx * cy - by * cx;
        const auto slope = [&](auto valueOf) {
            const double start = valueOf(a), toB = valueOf(b) - start, toC = valueOf(c) - start;
            // Solves for the plane through three values. Corners at (0, 0), (4, 0) and (0, 2) with
            // values 1, 9 and 5 have a size of 8, and so across = 8 * 2 / 8 = 2 and up = 4 * 4 / 8
            // = 2.
            return Slope{.start = start, .across = (toB * cy - toC * by) / _size, .up = (toC * bx - toB * cx) / _size};
        };
        _depth = slope([](const Corner& corner) { return double{corner.place.z}; });
        _nearness = slope([](const Corner& corner) { return double{corner.nearness}; });
        if (brush.texture != nullptr) {
            // In perspective u itself doesn't change evenly across the picture, but u times
            // nearness does. Dividing by the nearness at a pixel brings u back.
            _u = slope([](const Corner& corner) { return double{corner.uv.x} * corner.nearness; });
            _v = slope([](const Corner& corner) { return double{corner.uv.y} * corner.nearness; });
            // Smoothing mustn't mix opposite edges unless the texture really repeats.
            const auto isWithin = [](const Corner& corner) {
                constexpr float rounding = 1e-4f;
                return std::min(corner.uv.x, corner.uv.y) > -rounding &&
                       std::max(corner.uv.x, corner.uv.y) < 1 + rounding;
            };
            _wrap = std::ranges::all_of(corners, isWithin) ? WrapMode::Clamp : brush.texture->wrapMode;
            if (_isFlat) {
                _texture = &LevelAt(0.5 - a.place.x, 0.5 - a.place.y);
            } else {
                brush.texture->Level(std::numeric_limits<int>::max());  // now, since rows are filled in parallel
            }
        }
        _hasOpaqueTexture = brush.texture == nullptr || brush.texture->Level(0).isOpaque;
        const bool isOpaque = _isPlain && a.color.a >= 1 && _hasOpaqueTexture;
        // Draw may write such a triangle straight into the picture, since nothing behind it shows
        // through.
        _isSolid = (isOpaque || !brush.blends) && !brush.adds;
        if (_isPlain) {
            _tint = {.start = TintOf(a.color), .step = {}};
            _isWhite = a.color == Color::white;
            Tint(_tint, {&_plain, 1});
        } else {
            for (std::size_t i = 0; i < 4; ++i) {
                _colors[i] =
                    slope([i](const Corner& corner) { return double{(&corner.color.r)[i]} * corner.nearness; });
            }
        }
    }

    void IgnoreDepth() { _brush.depth = DepthUse::None; }

    bool IsEmpty() const { return _size == 0; }
    const Brush& GetBrush() const { return _brush; }
    // Flat triangles of one colour change evenly, so long runs stay exact; others are calculated
    // anew every 16 pixels.
    std::size_t RunLength() const { return _isFlat && _isPlain ? longestRun : unevenRun; }
    bool IsSolid() const { return _isSolid; }

    // The pixels of a row whose centres are inside, and lie from `left` to before `right`.
    std::pair<int, int> PixelsOfRow(int y, int left, int right) const {
        const float middle = static_cast<float>(y) + 0.5f;
        float edges[2];
        int found = 0;
        for (const Side& side : _sides) {
            if (found < 2 && side.Crosses(middle)) edges[found++] = side.At(middle);
        }
        if (found < 2) return {};
        // Edges at 2.2 and 6.7 give 2 and 7, so pixels 2 to 6 are filled. The two sides may come
        // in either order, hence the min and max.
        return {FirstAfter(std::min(edges[0], edges[1]), left, right),
                FirstAfter(std::max(edges[0], edges[1]), left, right)};
    }

    // Overwrites the run, whatever it held. The flash comes after the tint, so the tint can't
    // darken it.
    void Paint(int x, int y, PixelRun run) const {
        const double across = x + 0.5 - _origin.x, up = y + 0.5 - _origin.y;
        if (_brush.texture != nullptr) {
            PaintTexture(across, up, run);
            if (_isPlain && !_isWhite) Tint(_tint, run);
        } else {
            std::ranges::fill(run, _plain);
        }
        if (!_isPlain) Tint(ColorsAt(across, up, run.size()), run);
        if (_brush.flash != Color::clear) Brighten(ToBytes(_brush.flash), run);
        // Without blending, the texture's alpha must not let the background through.
        if (!_brush.blends && !_hasOpaqueTexture) {
            for (PixelBytes& pixel : run) pixel.a = 255;
        }
    }

    DepthPath DepthAt(int x, int y) const {
        // Depth changes evenly across the picture without a division by nearness, so one step
        // serves the whole run.
        return {.start = static_cast<float>(_depth.At(x + 0.5 - _origin.x, y + 0.5 - _origin.y)),
                .step = static_cast<float>(_depth.across)};
    }

    const Clip& clip;
    const int firstRow, endRow;

private:
    std::array<std::uint16_t, 4> TintOf(const Color& color) const {
        const float alpha = _brush.blends ? Clamp(color.a, 0.0f, 1.0f) : 1;
        const auto multiplied = [&](float channel) { return ToPath(Clamp(channel, 0.0f, 1.0f) * alpha); };
        return {multiplied(color.r), multiplied(color.g), multiplied(color.b), ToPath(alpha)};
    }

    ColorPath ColorsAt(double across, double up, std::size_t count) const {
        const auto at = [&](double x) {
            const double distance = 1 / _nearness.At(x, up);
            const auto channel = [&](std::size_t i) { return static_cast<float>(_colors[i].At(x, up) * distance); };
            return TintOf({channel(0), channel(1), channel(2), channel(3)});
        };
        const int steps = std::max(static_cast<int>(count) - 1, 1);
        ColorPath path{.start = at(across), .step = {}};
        const auto end = at(across + steps);
        // Exact at the run's start, straight from there. Falling from 3000 to 1500 in 15 steps
        // gives -100, stored as 65436; Tint's sums wrap around to the right value.
        for (std::size_t i = 0; i < 4; ++i) path.step[i] = static_cast<std::uint16_t>((end[i] - path.start[i]) / steps);
        return path;
    }

    // The level of detail at which the texture's pixels are about as large as the picture's.
    const TextureLevel& LevelAt(double across, double up) const {
        const double distance = 1 / _nearness.At(across, up);
        const double u = _u.At(across, up) * distance, v = _v.At(across, up) * distance;
        const auto pixelsPer = [&](double du, double dv, double dn) {
            // How fast u changes per pixel: the slope of a quotient, as u is _u over _nearness.
            // Times the width, it counts the texture's pixels.
            const double x = (du - u * dn) * distance * _brush.texture->Width();
            const double y = (dv - v * dn) * distance * _brush.texture->Height();
            return std::sqrt(x * x + y * y);
        };
        const double pixels =
            std::max(pixelsPer(_u.across, _v.across, _nearness.across), pixelsPer(_u.up, _v.up, _nearness.up));
        constexpr double sharpness = 1.5;  // the most pixels of the texture that one of the picture may skip
        // 1.5 pixels still use level 0, 2 use level 1 and 3 use level 2. The limit of 1e6 keeps an
        // infinite count out of the conversion.
        const int level = pixels > sharpness ? static_cast<int>(std::log2(std::min(pixels, 1e6) / sharpness)) + 1 : 0;
        return _brush.texture->Level(level);
    }

    void PaintTexture(double across, double up, PixelRun run) const {
        const TextureLevel& texture = _isFlat ? *_texture : LevelAt(across, up);
        const double steps = std::max(static_cast<double>(run.size()) - 1, 1.0);
        const double distance = 1 / _nearness.At(across, up), endDistance = 1 / _nearness.At(across + steps, up);
        const auto place = [&](const Slope& slope, int size, std::int32_t& start, std::int32_t& step) {
            const double first = slope.At(across, up) * distance;
            const double last = slope.At(across + steps, up) * endDistance;
            // Leaves out whole repetitions of the texture, so that the numbers fit into 32 bits.
            const double skipped =
                _wrap == WrapMode::Repeat || _wrap == WrapMode::Mirror ? std::floor(first / 2) * 2 : 0;
            // At both limits, 63 steps of a run reach about 1.6e9, still below the 2.1e9 that 32
            // bits hold.
            constexpr double mostStart = 1 << 30, mostStep = 1 << 23;
            // The skipped part is even, since a mirrored texture repeats after two: 7.25 becomes
            // 1.25. Half a pixel goes off because a path counts from the middle of the first
            // pixel.
            start = Whole(((first - skipped) * size - 0.5) * 65536, mostStart);
            step = Whole((last - first) / steps * size * 65536, mostStep);
        };
        TexturePath path;
        place(_u, texture.width, path.u, path.stepU);
        place(_v, texture.height, path.v, path.stepV);
        Sample(texture, _brush.texture->filterMode, _wrap, path, run);
    }

    Vector3 _origin;  // the first corner
    Brush _brush;
    std::array<Side, 3> _sides;
    double _size;
    bool _isFlat, _isPlain, _isWhite = false;
    bool _hasOpaqueTexture, _isSolid;  // solid if every pixel replaces what is behind it
    Slope _depth, _nearness, _u, _v;   // relative to the first corner; the last two and the colours are times nearness
    std::array<Slope, 4> _colors;
    ColorPath _tint{};  // of a plain triangle
    PixelBytes _plain;  // its colour, if it has no texture
    WrapMode _wrap = WrapMode::Clamp;
    const TextureLevel* _texture = nullptr;  // for flat triangles
};

// Sets an area to one colour, or its depths to the farthest.
struct Raster::Wipe {
    // The area must lie inside the picture, as FillRow takes it as it is. Fractions are cut off.
    Wipe(const Rect& area, std::optional<PixelBytes> givenColor)
        : firstRow(static_cast<int>(area.y)),
          endRow(static_cast<int>(area.Max().y)),
          left(static_cast<std::size_t>(area.x)),
          width(static_cast<std::size_t>(area.Max().x) - left),
          color(givenColor) {}

    int firstRow, endRow;
    std::size_t left, width;
    std::optional<PixelBytes> color;
};

// The spare depths lend their memory: before the first use, Fill sets their size and queues a
// wipe.
Raster::Raster(Texture2D& picture, std::vector<float> spareDepths)
    : clip{.inside = {0, 0, static_cast<float>(picture.Width()), static_cast<float>(picture.Height())}, .holes = {}},
      _picture(picture),
      _pixels(picture.Pixels8()),
      _depths(std::move(spareDepths)) {}

// Steps that Finish hasn't drawn are dropped here.
Raster::~Raster() = default;

void Raster::Clear(const Rect& area, const Color& color) { _steps.emplace_back(Wipe(area, ToBytes(color))); }

void Raster::ClearDepths(const Rect& area) {
    // As long as no triangle has asked to write depths, there are none to clear.
    if (_hasDepths) _steps.emplace_back(Wipe(area, std::nullopt));
}

void Raster::Fill(const std::array<Corner, 3>& triangle, const Brush& brush) {
    if (brush.texture == &_picture) return;  // threads would read what others are drawing
    const auto& [a, b, c] = triangle;
    const auto isFinite = [](const Corner& corner) {
        return std::isfinite(corner.place.x) && std::isfinite(corner.place.y) && std::isfinite(corner.nearness);
    };
    if (!std::ranges::all_of(triangle, isFinite)) return;
    const int left = static_cast<int>(clip.inside.x), right = static_cast<int>(clip.inside.Max().x);
    const int low = static_cast<int>(clip.inside.y), high = static_cast<int>(clip.inside.Max().y);
    const int bottom = FirstAfter(std::min({a.place.y, b.place.y, c.place.y}), low, high);
    const int top = FirstAfter(std::max({a.place.y, b.place.y, c.place.y}), low, high);
    // Drops triangles whose box holds no pixel's centre inside the clip.
    if (bottom >= top || FirstAfter(std::min({a.place.x, b.place.x, c.place.x}), left, right) >=
                             FirstAfter(std::max({a.place.x, b.place.x, c.place.x}), left, right)) {
        return;
    }
    // Triangles in a row with the same clip share a copy, so clip may change between calls without
    // touching those already queued.
    if (_clips.empty() || _clips.back() != clip) _clips.push_back(clip);
    Triangle filled(triangle, brush, _clips.back(), bottom, top);
    if (filled.IsEmpty()) return;
    if (!_hasDepths && brush.depth == DepthUse::TestAndWrite) {
        _depths.resize(_pixels.size());
        _hasDepths = true;  // not before there was enough memory
        // _hasDepths must be true by now, or this would do nothing. The wipe is queued before the
        // triangle, so it runs first.
        ClearDepths({0, 0, static_cast<float>(_picture.Width()), static_cast<float>(_picture.Height())});
    }
    if (!_hasDepths) filled.IgnoreDepth();
    if (brush.texture != nullptr && (_textures.empty() || _textures.back() != brush.texture)) {
        _textures.emplace_back(brush.texture);
    }
    _steps.emplace_back(filled);
    constexpr std::size_t mostSteps = 4096;  // so that they take little memory
    if (_steps.size() >= mostSteps) Finish();
}

void Raster::Finish() {
    // Each thread takes some rows through all steps, so that each pixel gets them in their order.
    constexpr std::size_t band = 16;
    const auto drawRows = [this](std::size_t first, std::size_t end) {
        const auto draw = [&](const auto& shape) {
            // Each thread keeps to its own rows, so pixels and depths need no lock.
            const int low = std::max(shape.firstRow, static_cast<int>(first));
            const int high = std::min(shape.endRow, static_cast<int>(end));
            for (int y = low; y < high; ++y) FillRow(shape, y);
        };
        for (const auto& step : _steps) std::visit(draw, step);
    };
    if (!_steps.empty()) Jobs::Get().ParallelFor(static_cast<std::size_t>(_picture.Height()), band, drawRows);
    _steps.clear();
    _clips.clear();
    _textures.clear();
}

void Raster::FillRow(const Wipe& wipe, int y) {
    const std::size_t start = static_cast<std::size_t>(y * _picture.Width()) + wipe.left;
    if (wipe.color) {
        std::ranges::fill(_pixels.subspan(start, wipe.width), *wipe.color);
    } else {
        std::ranges::fill(std::span(_depths).subspan(start, wipe.width), 1.0f);
    }
}

void Raster::FillRow(const Triangle& triangle, int y) {
    const Rect& inside = triangle.clip.inside;
    const auto [first, end] = triangle.PixelsOfRow(y, static_cast<int>(inside.x), static_cast<int>(inside.Max().x));
    for (int x = first; x < end;) {
        const std::size_t count = std::min(static_cast<std::size_t>(end - x), triangle.RunLength());
        Draw(triangle, x, y, _pixels.subspan(static_cast<std::size_t>(y * _picture.Width() + x), count));
        x += static_cast<int>(count);
    }
}

void Raster::Draw(const Triangle& triangle, int x, int y, PixelRun picture) {
    const Brush& brush = triangle.GetBrush();
    if (triangle.IsSolid() && brush.depth == DepthUse::None && triangle.clip.holes.empty())
        return triangle.Paint(x, y, picture);
    std::array<PixelBytes, longestRun> buffer;
    const PixelRun run = std::span(buffer).first(picture.size());
    triangle.Paint(x, y, run);
    for (const Rect& hole : triangle.clip.holes) {
        for (std::size_t i = 0; i < run.size(); ++i) {
            const Vector2 middle{static_cast<float>(x + static_cast<int>(i)) + 0.5f, static_cast<float>(y) + 0.5f};
            // An empty pixel changes nothing in Cover or AddLight, so the picture shows through
            // the hole.
            if (hole.Contains(middle)) run[i] = {.r = 0, .g = 0, .b = 0, .a = 0};
        }
    }
    if (brush.depth != DepthUse::None) {
        // Comes before the mixing, because it empties hidden pixels in the run.
        HideBehind(triangle.DepthAt(x, y), &_depths[static_cast<std::size_t>(y * _picture.Width() + x)],
                   brush.depth == DepthUse::TestAndWrite, run);
    }
    if (brush.adds) {
        AddLight(run, picture.data());
    } else {
        Cover(run, picture.data());
    }
}

}  // namespace rail::engine
