#include "engine/ui/image.h"

#include <gtest/gtest.h>

#include "engine/scene/game_object.h"
#include "engine/testing/headless_app.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {
namespace {

class Images : public testing::Test {
protected:
    Images() {
        static_cast<RectTransform&>(image.GetTransform()).SetSizeDelta({100, 100});
        image.SetSprite(sprite);
    }
    float Area() {
        const WidgetMesh& mesh = image.Mesh();
        float area = 0;
        for (std::size_t i = 0; i < mesh.corners.size(); i += 3) {
            const auto at = [&](std::size_t corner) {
                return mesh.vertices[static_cast<std::size_t>(mesh.corners[i + corner])].position;
            };
            area += Length(Cross(at(1) - at(0), at(2) - at(0))) / 2;
        }
        return area / 10000;
    }
    static GameObject& Make() {
        GameObject& object = GameObject::Create("image");
        object.AddComponent<RectTransform>();
        return object;
    }

    HeadlessApp app;
    Image& image = Make().AddComponent<Image>();
    Shared<Sprite> sprite = MakeShared<Sprite>(MakeShared<Texture2D>(64, 32), Rect{32, 0, 32, 32});
};

TEST_F(Images, FillTheRequestedAmount) {
    image.SetType(ImageType::Filled);
    for (const FillMethod method : {FillMethod::Horizontal, FillMethod::Vertical, FillMethod::Radial90,
                                    FillMethod::Radial180, FillMethod::Radial360}) {
        for (int origin = 0; origin < (method >= FillMethod::Radial90 ? 4 : 2); ++origin) {
            for (const bool isClockwise : {true, false}) {
                SCOPED_TRACE(static_cast<int>(method) * 100 + origin * 10 + (isClockwise ? 1 : 0));
                image.SetMethod(method);
                image.SetFillOrigin(origin);
                image.SetFillClockwise(isClockwise);
                image.SetFillAmount(0.5f);
                EXPECT_NEAR(Area(), 0.5f, 1e-4f);
                image.SetFillAmount(7);
                EXPECT_NEAR(Area(), 1, 1e-4f);
                image.SetFillAmount(0);
                EXPECT_EQ(Area(), 0);
            }
        }
    }
}

TEST_F(Images, KeepTheirBordersWhenStretched) {
    sprite->border = {8, 4, 8, 4};
    image.SetType(ImageType::Sliced);
    const WidgetMesh& mesh = image.Mesh();
    EXPECT_NEAR(Area(), 1, 1e-4f);
    ASSERT_EQ(mesh.vertices.size(), 36u);
    EXPECT_EQ(mesh.vertices[2].position, (Vector3{-42, -46, 0}));
    EXPECT_EQ(mesh.vertices[2].uv, (Vector2{0.5f + 8.0f / 64, 4.0f / 32}));

    image.SetNativeSize();
    EXPECT_EQ(image.Rectangle().GetRect(), (Rect{-16, -16, 32, 32}));
    image.SetType(ImageType::Tiled);
    image.Rectangle().SetSizeDelta({80, 32});
    EXPECT_EQ(image.Mesh().vertices.size(), 12u);
}

// Counts how often it is drawn.
class Ink : public Image {
public:
    int drawn = 0;

protected:
    void FillMesh(WidgetMesh&) override { ++drawn; }
};

TEST_F(Images, AreRebuiltOnlyAfterAChange) {
    auto& ink = Make().AddComponent<Ink>();
    app.Frames(3);
    EXPECT_EQ(ink.drawn, 1);
    ink.SetColor(Color::red);
    ink.SetColor(Color::red);
    app.Frames(2);
    ink.Rectangle().SetSizeDelta({5, 5});
    app.Frames(2);
    EXPECT_EQ(ink.drawn, 3);
    ink.Rectangle().SetPivot({0, 0});
    app.Frames(2);
    EXPECT_EQ(ink.drawn, 4);
}

}  // namespace
}  // namespace rail::engine
