/*
 * Checks the software rasterizer by filling triangles and comparing single pixels with values
 * worked out by hand. Most tests draw quads into a picture of 8 x 8 through one shared fixture.
 * Filling may hand triangles to other threads, so Finish has to come before the pixels are read.
 * The last tests turn to short memory, extreme numbers and whether drawing on threads gives the
 * same bytes as drawing in turn.
 */
#include "engine/paint/raster.h"

#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "engine/render/texture_2d.h"
#include "engine/testing/headless_app.h"
#include "tests/memory_limit.h"

namespace rail::engine {

// Lets failures show numbers: without int the bytes would print as characters. It stays outside
// the unnamed namespace because the test library finds it through the namespace of PixelBytes.
static void PrintTo(const PixelBytes& pixel, std::ostream* out) {
    *out << int{pixel.r} << ' ' << int{pixel.g} << ' ' << int{pixel.b} << ' ' << int{pixel.a};
}

namespace {

// Half of 255 is 127.5, which rounds to 128.
constexpr PixelBytes black{0, 0, 0, 255}, clear{0, 0, 0, 0}, grey{128, 128, 128, 255};

class Pictures : public testing::Test {
protected:
    explicit Pictures(const Color& background = Color::black) : picture(8, 8), raster(picture) {
        raster.Clear({0, 0, 8, 8}, background);
    }

    // Two triangles that share the diagonal from the first corner to the last. The texture is
    // stretched over the whole quad.
    void FillQuad(const Rect& place, const Brush& brush, const Color& color = Color::white, float depth = 0) {
        const auto corner = [&](float u, float v) {
            return Corner{
                .place = {place.x + place.width * u, place.y + place.height * v, depth}, .uv = {u, v}, .color = color};
        };
        raster.Fill({corner(0, 0), corner(0, 1), corner(1, 1)}, brush);
        raster.Fill({corner(1, 1), corner(1, 0), corner(0, 0)}, brush);
        // Everything queued is drawn after this, so a test can read pixels right away.
        raster.Finish();
    }
    // Rows follow each other, 8 pixels each: (3, 2) is at index 19.
    PixelBytes At(int x, int y) const { return picture.Pixels8()[static_cast<std::size_t>(y * 8 + x)]; }

    const HeadlessApp app;  // triangles are drawn on its threads
    // The raster draws into the picture, so the picture comes first and outlives it.
    Texture2D picture;
    Raster raster;
};

TEST_F(Pictures, TwoTrianglesCoverEachPixelOfTheirQuadOnce) {
    // White at half strength shows double drawing: a pixel hit once becomes 128, one hit twice
    // about 191, and a gap stays black.
    FillQuad({1, 2, 5, 5}, {}, {1, 1, 1, 0.5f});
    for (int y = 0; y < 8; ++y) {
        for (int x = 0; x < 8; ++x) {
            const bool isInside = x >= 1 && x < 6 && y >= 2 && y < 7;
            EXPECT_EQ(At(x, y), isInside ? grey : black) << x << ", " << y;
        }
    }
}

TEST_F(Pictures, MasksKeepAnAreaAndCutHoles) {
    // Rows 0 to 3 are kept, and the hole takes out columns 2 to 4. The pixels below lie on both
    // sides of these borders.
    raster.clip = {.inside = {0, 0, 8, 4}, .holes = {{2, 0, 3, 8}}};
    FillQuad({0, 0, 8, 8}, {}, Color::red);
    EXPECT_EQ(At(1, 3), (PixelBytes{255, 0, 0, 255}));
    EXPECT_EQ(At(2, 3), black);
    EXPECT_EQ(At(5, 3), (PixelBytes{255, 0, 0, 255}));
    EXPECT_EQ(At(1, 4), black);
}

TEST_F(Pictures, ClearPartsStayClearAndColoursKeepTheirStrength) {
    raster.Clear({0, 0, 8, 8}, Color::clear);
    FillQuad({0, 0, 4, 8}, {}, {1, 0, 0, 0.5f});
    // The colour is stored at full strength and the alpha separately, not multiplied together.
    EXPECT_EQ(At(0, 0), (PixelBytes{255, 0, 0, 128}));
    EXPECT_EQ(At(4, 0), clear);
    FillQuad({0, 0, 8, 4}, {}, {0, 0, 1, 0.5f});
    // Blue at 0.5 over red at 0.5 gives an alpha of about 0.75. Blue's share is 0.5 / 0.75, or
    // 170, and red's is 0.25 / 0.75, or 85.
    EXPECT_EQ(At(0, 0), (PixelBytes{85, 0, 170, 192}));
    EXPECT_EQ(At(4, 0), (PixelBytes{0, 0, 255, 128}));
    FillQuad({0, 4, 8, 4}, {.adds = true}, {0, 0.25f, 0});
    // Light on a clear pixel becomes its alpha: 0.25 gives 64, with green at full strength.
    EXPECT_EQ(At(4, 7), (PixelBytes{0, 255, 0, 64}));
}

TEST_F(Pictures, LightIsAddedUpToWhite) {
    raster.Clear({0, 0, 8, 8}, {0.5f, 0.5f, 0.5f});
    FillQuad({0, 0, 8, 8}, {.adds = true}, {0.2f, 1, 0, 0.6f});
    // The background is 128. Red adds 0.2 x 0.6 x 255 = 30.6, which makes 159. Green adds 153 and
    // stops at 255.
    EXPECT_EQ(At(3, 3), (PixelBytes{159, 255, 128, 255}));
}

TEST_F(Pictures, AFlashBrightensWhatIsDark) {
    // Each channel has its own flash: 0.5 lifts red from 0 to half, 0 leaves green alone and 1
    // takes blue to full.
    FillQuad({0, 0, 8, 8}, {.flash = {0.5f, 0, 1}}, {0, 0.5f, 0.5f});
    EXPECT_EQ(At(3, 3), (PixelBytes{128, 128, 255, 255}));
}

TEST_F(Pictures, ShrunkTexturesAreAveraged) {
    const auto board = MakeShared<Texture2D>(64, 64);
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) board->SetPixel(x, y, (x + y) % 2 == 0 ? Color::white : Color::black);
    }
    // Each pixel covers 8 x 8 pixels of the board, half of them white. Picking single ones would
    // give black or white instead of grey.
    FillQuad({0, 0, 8, 8}, {.texture = board.Get()});
    for (const PixelBytes& pixel : picture.Pixels8()) EXPECT_EQ(pixel, grey);
}

TEST_F(Pictures, StretchedTexturesBlendTheirPixelsButNotTheirOppositeEdges) {
    const auto pair = MakeShared<Texture2D>(2, 1);
    // The other pixel isn't set and counts as white, as a new texture's pixels do.
    pair->SetPixel(0, 0, Color::black);
    FillQuad({0, 0, 8, 8}, {.texture = pair.Get()});
    // The texture's pixel centres fall on x = 2 and x = 6. Outside them nothing may blend in from
    // the opposite edge, so the first column stays black and the last white.
    EXPECT_EQ(At(0, 0), black);
    EXPECT_EQ(At(7, 0), (PixelBytes{255, 255, 255, 255}));
    EXPECT_LT(At(3, 0).r, At(4, 0).r);
    // Without blending the colour changes at once, between columns 3 and 4.
    pair->filterMode = FilterMode::Point;
    FillQuad({0, 0, 8, 8}, {.texture = pair.Get()});
    EXPECT_EQ(At(3, 0), black);
    EXPECT_EQ(At(4, 0), (PixelBytes{255, 255, 255, 255}));
}

TEST_F(Pictures, ATransparentPixelLendsItsNeighboursNoColour) {
    const auto edge = MakeShared<Texture2D>(2, 1);
    edge->SetPixel(0, 0, Color::red);
    // Green that can't be seen. If colours were blended without regard to alpha, it would tint the
    // edge.
    edge->SetPixel(1, 0, {0, 1, 0, 0});
    FillQuad({0, 0, 8, 8}, {.texture = edge.Get()});
    for (int x = 0; x < 8; ++x) EXPECT_EQ(At(x, 0).g, 0) << x;
    EXPECT_EQ(At(7, 0), black);
}

TEST_F(Pictures, WhatIsNearHidesWhatIsDrawnLater) {
    // A smaller depth is nearer. This writes 0.1 into the left half, which then hides the blue at
    // 0.2 there but not on the right.
    FillQuad({0, 0, 4, 8}, {.blends = false, .depth = DepthUse::TestAndWrite}, Color::red, 0.1f);
    FillQuad({0, 0, 8, 8}, {.depth = DepthUse::Test}, Color::blue, 0.2f);
    EXPECT_EQ(At(3, 0), (PixelBytes{255, 0, 0, 255}));
    EXPECT_EQ(At(4, 0), (PixelBytes{0, 0, 255, 255}));
    FillQuad({0, 0, 8, 8}, {.depth = DepthUse::Test}, Color::green, 0);
    EXPECT_EQ(At(3, 0), (PixelBytes{0, 255, 0, 255}));
}

TEST_F(Pictures, APictureGoesOnAfterItHadTooLittleMemory) {
    constexpr int size = 2000;
    Texture2D large(size, size);
    Raster canvas(large);
    canvas.Clear({0, 0, size, size}, Color::black);
    const auto fill = [&](const Color& color, float depth) {
        const auto corner = [&](float x, float y) { return Corner{.place = {x, y, depth}, .color = color}; };
        canvas.Fill({corner(0, 0), corner(0, size), corner(size, 0)}, {.depth = DepthUse::TestAndWrite});
    };
    {
        const MemoryLimit limit(1 << 20);
        // Whether the fill fails here is left open, so both outcomes have to pass below.
        try {
            fill(Color::red, 0);
        } catch (const std::exception&) {
        }
    }
    fill(Color::green, 0.1f);
    fill(Color::blue, 0.2f);
    canvas.Finish();
    // Red if the first fill worked, otherwise green. Black would mean that drawing stopped for
    // good, and blue that green's depth was lost.
    EXPECT_NE(large.Pixels8()[0], black);
    EXPECT_NE(large.Pixels8()[0], (PixelBytes{0, 0, 255, 255}));
}

// Whatever a damaged mesh or a strange camera gives.
TEST_F(Pictures, AnyNumbersCanBeDrawn) {
    const auto texture = MakeShared<Texture2D>(3, 5);
    std::minstd_rand random(7);
    constexpr float inf = std::numeric_limits<float>::infinity(), nan = std::numeric_limits<float>::quiet_NaN();
    // 3e38 is close to the largest float, so the difference of two such values can overflow to
    // infinity.
    constexpr float odd[] = {0, 1, 4, -3, 7.5f, 1e-30f, 1e9f, -1e9f, 3e38f, -3e38f, inf, -inf, nan};
    const auto any = [&] { return odd[random() % std::size(odd)]; };
    for (int i = 0; i < 100'000; ++i) {
        std::array<Corner, 3> triangle;
        for (Corner& corner : triangle) {
            corner = {.place = {any(), any(), any()},
                      .nearness = any(),
                      .uv = {any(), any()},
                      .color = {any(), any(), any(), any()}};
        }
        // The counter's remainders mix the settings, and the pattern repeats after 30 triangles.
        // Those without a texture all have the first kind of depth use.
        raster.Fill(triangle, {.texture = i % 3 == 0 ? nullptr : texture.Get(),
                               .blends = i % 2 == 0,
                               .adds = i % 5 == 0,
                               .depth = static_cast<DepthUse>(i % 3)});
    }
    // No pixel is checked: the test passes if all triangles are drawn without a crash or an
    // exception.
    raster.Finish();
}

TEST_F(Pictures, ThreadsDrawWhatOneTriangleAfterTheOtherGives) {
    static constexpr int size = 300;
    // Both runs start from the same seed and so draw the same 6000 triangles. They differ in when
    // Finish is called.
    const auto draw = [](bool isTogether) {
        auto drawn = MakeShared<Texture2D>(size, size);
        Raster canvas(*drawn);
        std::minstd_rand random(7);
        const auto part = [&] { return static_cast<float>(random() % 1000) / 1000; };
        for (int i = 0; i < 6000; ++i) {
            // Glyphs' textures, for one, may be gone before their triangles are drawn.
            const auto texture = MakeShared<Texture2D>(2, 2);
            texture->SetPixel(1, 0, {part(), part(), part(), part()});
            // Every fourth triangle is cut at row 100. The area changes while earlier triangles
            // may still be waiting, so each has to keep its own.
            canvas.clip.inside = {0, 0, size, i % 4 == 0 ? 100.0f : size};
            // Most triangles are small, but every hundredth can span the picture and overlap many
            // others.
            const float x = part() * size, y = part() * size, reach = i % 100 == 0 ? size : 20;
            std::array<Corner, 3> triangle;
            for (Corner& corner : triangle) {
                corner = {.place = {x + part() * reach, y + part() * reach, part()},
                          .nearness = 0.5f + part(),
                          .uv = {part(), part()},
                          .color = {part(), part(), part(), part()}};
            }
            canvas.Fill(triangle, {.texture = i % 3 == 0 ? nullptr : texture.Get(),
                                   .adds = i % 5 == 0,
                                   .depth = static_cast<DepthUse>(i % 3)});
            // Drawn one by one, the triangles can't get out of order. This run gives the picture
            // to compare with.
            if (!isTogether) canvas.Finish();
        }
        canvas.Finish();
        return drawn->GetBytes();
    };
    EXPECT_TRUE(draw(true) == draw(false));
}

}  // namespace
}  // namespace rail::engine
