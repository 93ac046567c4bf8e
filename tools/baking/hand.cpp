// The hand that paints every picture, as a last pass over its pixels: uneven pigment, crayon streaks and a
// wobble. Lengths are in tenths of a unit, as in the drawings. painter.py compiles and calls it.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

namespace {
constexpr double TILT = 50 * M_PI / 180;  // of the crayon
constexpr float WOBBLE = 2.45f;
constexpr float PAPER[] = {0.88f, 0.97f, 1, 1};

using Pixel = std::array<float, 4>;  // blue, green, red and alpha; the colours are already multiplied by it

float Between(float one, float other, float share) { return one + (other - one) * share; }

// Two smooth noises around 0, each the sum of octaves.
class Noise {
public:
    Noise(int seed, int octaves) : octaves(octaves) {
        auto random = [&seed] { return seed = int(16807LL * seed % 2147483647); };
        for (auto& slopes : slopesOfNoise) {
            for (Slope& slope : slopes) {
                slope.right = float(random() % 512 - 256);
                slope.down = float(random() % 512 - 256);
                float length = std::hypot(slope.right, slope.down);
                slope = {slope.right / length, slope.down / length};
            }
        }
        for (int i = 0; i < 256; i++) shuffled[i] = i;
        for (int i = 255; i > 0; i--) std::swap(shuffled[i], shuffled[random() % 256]);
    }

    std::array<float, 2> At(double x, double y) const {
        std::array<float, 2> sums = {};
        float weight = 1;
        for (int octave = 0; octave < octaves; octave++, x *= 2, y *= 2, weight /= 2) {
            int column = int(std::floor(x)), row = int(std::floor(y));
            float right = float(x - column), down = float(y - row);
            float across = right * right * (3 - 2 * right), along = down * down * (3 - 2 * down);
            int here = Shuffled(column) + row, next = Shuffled(column + 1) + row;
            for (int i = 0; i < 2; i++) {
                auto height = [&](int corner, float x, float y) {
                    const Slope& slope = slopesOfNoise[i][Shuffled(corner)];
                    return slope.right * x + slope.down * y;
                };
                float above = Between(height(here, right, down), height(next, right - 1, down), across);
                float below =
                    Between(height(here + 1, right, down - 1), height(next + 1, right - 1, down - 1), across);
                sums[i] += Between(above, below, along) * weight;
            }
        }
        return sums;
    }

private:
    struct Slope {
        float right, down;
    };

    int Shuffled(int place) const { return shuffled[place & 255]; }

    int octaves;
    int shuffled[256];
    Slope slopesOfNoise[4][256];
};
}  // namespace

// The picture shows the drawing from left, top on, at so many pixels for a length of 1.
extern "C" void PaintByHand(uint8_t* pixels, int width, int height, double left, double top, double scale) {
    static const Noise pigment(4, 3), crayon(2, 2);
    std::vector<Pixel> painted(width + 2);  // with nothing on either side
    std::vector<float> shifts(width);
    for (uint8_t* row = pixels; height > 0; height--, row += width * 4, top += 1 / scale) {
        for (int x = 0; x < width; x++) {
            double right = left + x / scale;
            double along = std::cos(TILT) * right - std::sin(TILT) * top;
            double across = std::sin(TILT) * right + std::cos(TILT) * top;
            auto [thickness, shift] = pigment.At(along * 0.035, across * 0.035);
            float thick = std::clamp(thickness * 1.1f + 0.2f, 0.0f, 1.0f);
            float bare = std::clamp(crayon.At(along * 0.12, across * 0.7)[0] * 0.325f, 0.0f, 1.0f);
            shifts[x] = shift * WOBBLE * float(scale);
            float alpha = row[x * 4 + 3];
            for (int i = 0; i < 4; i++) {
                float color = row[x * 4 + i];
                float twice = color * color / std::max(alpha, 1.0f);
                painted[x + 1][i] = Between(Between(color, twice, thick), PAPER[i] * alpha, bare);
            }
        }
        for (int x = 0; x < width; x++) {
            float place = std::clamp(float(x + 1) + shifts[x], 0.0f, float(width));
            int first = int(place);
            for (int i = 0; i < 4; i++) {
                float value = Between(painted[first][i], painted[first + 1][i], place - float(first));
                row[x * 4 + i] = uint8_t(value + 0.5f);
            }
        }
    }
}
