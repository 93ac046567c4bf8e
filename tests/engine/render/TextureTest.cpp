/*
 * Checks that a picture survives the way to PNG bytes and back, that a packed picture answers like
 * an unpacked one, and that damaged bytes are refused or at least survived. Three tests share one
 * small flag and compare it pixel by pixel; sampling and sprite sizes are checked against figures
 * worked out by hand.
 */
#include "engine/render/Texture.h"

#include <gtest/gtest.h>

static const Color32 RED_PIXEL{255, 0, 0}, BLUE_PIXEL{0, 0, 255}, GLASS{10, 20, 30, 40};

// Blue above red, with one glassy pixel in the upper right corner.
static std::shared_ptr<Texture> Flag() {
    auto flag = std::make_shared<Texture>(3, 2, RED_PIXEL);
    // Row 0 is the lowest, so y = 1 paints the upper row.
    for (int x = 0; x < 3; x++) flag->SetPixel(x, 1, BLUE_PIXEL);
    flag->SetPixel(2, 1, GLASS);
    return flag;
}

TEST(TextureTest, APictureComesBackFromPngPixelForPixel) {
    auto flag = Flag();
    std::string png = flag->EncodePng();
    auto read = Texture::DecodePng(png);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->Width(), 3);
    EXPECT_EQ(read->Height(), 2);
    EXPECT_EQ(read->Pixels(), flag->Pixels());
    EXPECT_EQ(read->EncodePng(), png);
}

TEST(TextureTest, APackedPictureIsOneLikeOthersAndNeverLosesPaint) {
    auto flag = Flag(), packed = Texture::PackedPng(flag->EncodePng());
    ASSERT_TRUE(packed);
    EXPECT_EQ(packed->GetPixel(2, 1), GLASS);
    packed->PackAgain();
    EXPECT_EQ(packed->Pixels(), flag->Pixels());
    packed->PackAgain();
    // Painting on a packed picture and packing it again must keep the new pixel, not go back to
    // the older bytes.
    packed->SetPixel(0, 0, GLASS);
    packed->PackAgain();
    flag->SetPixel(0, 0, GLASS);
    EXPECT_EQ(packed->Copy()->Pixels(), flag->Pixels());
    EXPECT_FALSE(Texture::PackedPng("no picture"));
}

TEST(TextureTest, AFingerMeetsTheInkOfAPackedPictureWhereItIs) {
    Texture line(100, 60);
    for (int x = 0; x < 100; x++) line.SetPixel(x, 30, {0, 0, 0, 255});
    auto packed = Texture::PackedPng(line.EncodePng());
    // Height 0.5 of 60 rows is row 30, the line itself, and 0.9 is row 54, which is bare. At x =
    // 1.0 the column would be 100, one too many, and the last one has to answer.
    for (float x : {0.0f, 0.3f, 1.0f}) {
        EXPECT_EQ(packed->InkAt({x, 0.5f}), 1);
        EXPECT_EQ(packed->InkAt({x, 0.9f}), 0);
    }
    // Ink that was found before must not be remembered after the picture is wiped.
    packed->Fill({0, 0, 0, 0});
    EXPECT_EQ(packed->InkAt({0.3f, 0.5f}), 0);
}

TEST(TextureTest, BrokenBytesAreNoPicture) {
    std::string png = Texture(64, 64, GLASS).EncodePng();
    // The last 20 bytes are left out because a PNG closes with a 12-byte chunk without pixels, so
    // a cut there may still give a whole picture.
    for (size_t size = 0; size < png.size() - 20; size++)
        EXPECT_FALSE(Texture::DecodePng(png.substr(0, size))) << size;
    // Whatever one wrong byte does, it does not bring the game down.
    for (size_t place = 0; place < png.size(); place++) {
        std::string broken = png;
        broken[place] ^= 0x5a;
        if (auto picture = Texture::DecodePng(broken)) {
            EXPECT_LE(picture->Width(), Texture::LARGEST_SIDE);
        }
    }
    std::string huge = png;
    // Bytes 16 to 19 hold the width, highest byte first: 64 becomes 0x40000040, which is
    // 1073741888.
    huge[16] = 0x40;  // the width, now over a thousand million
    EXPECT_FALSE(Texture::DecodePng(huge));
}

TEST(TextureTest, SamplingMixesNeighboursAndKeepsToTheEdge) {
    auto flag = Flag();
    // On 3 by 2 pixels this is (1.5, 0.5), the centre of a red pixel. Height 0.5 lies on the
    // border of the rows and takes half of each.
    EXPECT_EQ(flag->Sample({0.5f, 0.25f}), Color::Red);
    EXPECT_EQ(flag->Sample({0.5f, 0.5f}), (Color{0.5f, 0, 0.5f}));
    EXPECT_EQ(flag->Sample({-3, -3}), Color::Red);
    EXPECT_EQ(flag->GetPixel(99, 99), GLASS);
    flag->filtering = Filtering::Nearest;
    EXPECT_EQ(flag->Sample({0.5f, 0.49f}), Color::Red);
    flag->repeats = true;
    // Wrapped round, -1 is the last column and row, and (3, 2) is (0, 0) again.
    EXPECT_EQ(flag->GetPixel(-1, -1), GLASS);
    EXPECT_EQ(flag->GetPixel(3, 2), RED_PIXEL);
}

TEST(TextureTest, SpritesMeasureInUnits) {
    auto sprite = Sprite::Create(std::make_shared<Texture>(50, 200));
    // A hundred pixels make one unit.
    EXPECT_EQ(sprite->Size(), (Vector2{0.5f, 2}));
    EXPECT_EQ(sprite->pivot, (Vector2{0.5f, 0.5f}));
}
