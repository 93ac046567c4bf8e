/*
 * Does the longer arithmetic behind the value types: building and blending turns, filling and
 * inverting matrices, and converting colours between floats, bytes, hue and text. Turns are made
 * from half angles and brought back to length one where blending or rounding would change it.
 * Matrices are filled column by column, so a product applies its right factor first. Apart from
 * the named constants nothing is kept between calls, and degenerate input such as a zero direction
 * often gets a plain fallback instead of NaN.
 */
#include "engine/core/Maths.h"

#include <charconv>

// The initialisers are constant expressions, so these values are ready before dynamic
// initialisation starts and statics elsewhere can use them.
const Vector2 Vector2::Zero{0, 0}, Vector2::One{1, 1}, Vector2::Up{0, 1}, Vector2::Right{1, 0};
const Vector3 Vector3::Zero{0, 0, 0}, Vector3::One{1, 1, 1}, Vector3::Up{0, 1, 0}, Vector3::Down{0, -1, 0},
    Vector3::Left{-1, 0, 0}, Vector3::Right{1, 0, 0}, Vector3::Forward{0, 0, 1}, Vector3::Back{0, 0, -1};
// Clear is black with alpha 0, so a blend towards it darkens as well as fades: White halfway to
// Clear is 0.5 in all four channels.
const Color Color::White{1, 1, 1}, Color::Black{0, 0, 0}, Color::Clear{0, 0, 0, 0}, Color::Red{1, 0, 0},
    Color::Green{0, 1, 0}, Color::Blue{0, 0, 1}, Color::Yellow{1, 0.92f, 0.016f},
    Color::Gray{0.5f, 0.5f, 0.5f};

Vector2 Vector2::Normalized() const {
    float length = Length();
    return length > 1e-5f ? *this / length : Vector2{};
}

Vector3 Vector3::Normalized() const {
    float length = Length();
    return length > 1e-5f ? *this / length : Vector3{};
}

// One root of the product replaces two separate lengths. The clamp is needed because rounding can
// push the quotient just past 1, where acos gives NaN.
float Angle(Vector3 from, Vector3 to) {
    float lengths = std::sqrt(from.SquaredLength() * to.SquaredLength());
    if (lengths < 1e-15f) return 0;
    return std::acos(std::clamp(Dot(from, to) / lengths, -1.0f, 1.0f)) * RADIANS_TO_DEGREES;
}

// Lands exactly on the target instead of passing it: from 0 towards 10 a step of 3 gives 3, but
// from 8 it gives 10. The test for 0 guards the division when step is negative, which otherwise
// moves away from the target.
Vector3 MoveTowards(Vector3 from, Vector3 to, float step) {
    Vector3 way = to - from;
    float length = way.Length();
    return length <= step || length == 0 ? to : from + way / length * step;
}

// A quaternion holds the half angle: 90 degrees about Y gives y = sin 45 = 0.7071 and w = cos 45 =
// 0.7071.
Quaternion Quaternion::AngleAxis(float degrees, Vector3 axis) {
    Vector3 n = axis.Normalized() * std::sin(degrees * DEGREES_TO_RADIANS / 2);
    return {n.x, n.y, n.z, std::cos(degrees * DEGREES_TO_RADIANS / 2)};
}

Quaternion Quaternion::Euler(Vector3 degrees) {
    if (degrees.x == 0 && degrees.y == 0)
        return AngleAxis(degrees.z, Vector3::Forward);  // as nearly all bones
    // The rightmost factor acts first, so changing this order changes the meaning of the angles,
    // and EulerAngles has to be changed with it.
    return AngleAxis(degrees.y, Vector3::Up) * AngleAxis(degrees.x, Vector3::Right) *
           AngleAxis(degrees.z, Vector3::Forward);
}

Vector3 Quaternion::EulerAngles() const {
    // This is the sine of the turn about X; rounding may carry it past 1, which asin cannot take.
    float sinX = std::clamp(2 * (w * x - y * z), -1.0f, 1.0f);
    Vector3 turns;
    turns.x = std::asin(sinX);
    // Within about 0.26 degrees of the vertical both arguments of the usual atan2 calls shrink
    // towards 0 and only noise is left. Y then takes the whole remaining turn and Z stays 0, so
    // the angles can differ from those given to Euler but describe the same turn.
    if (std::abs(sinX) > 0.99999f) {  // looking straight up or down: the turn about Z says it all
        turns.y = std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z));
    } else {
        turns.y = std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y));
        turns.z = std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z));
    }
    turns *= RADIANS_TO_DEGREES;
    // asin and atan2 also give negative angles: -30 becomes 330.
    auto positive = [](float angle) { return angle < 0 ? angle + 360 : angle; };
    return {positive(turns.x), positive(turns.y), positive(turns.z)};
}

// Builds three perpendicular unit axes, then reads the quaternion out of the matrix they form.
// Without a usable forward it gives the identity; when up runs along forward, no sideways axis
// exists and FromTo chooses the turn.
Quaternion Quaternion::LookRotation(Vector3 forward, Vector3 up) {
    Vector3 z = forward.Normalized();
    if (z == Vector3::Zero) return {};
    Vector3 x = Cross(up, z).Normalized();
    if (x == Vector3::Zero) return FromTo(Vector3::Forward, z);
    Vector3 y = Cross(z, x);
    float trace = x.x + y.y + z.z;
    Quaternion q;
    // Each branch divides by four times a component known to be large enough. Facing Back gives a
    // trace of -1 and w = 0, so the first formula would divide by 0; the Y branch gets s = 4 and
    // the result (0, 1, 0, 0).
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        q = {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
    } else if (x.x > y.y && x.x > z.z) {
        float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
        q = {s / 4, (x.y + y.x) / s, (z.x + x.z) / s, (y.z - z.y) / s};
    } else if (y.y > z.z) {
        float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
        q = {(x.y + y.x) / s, s / 4, (y.z + z.y) / s, (z.x - x.z) / s};
    } else {
        float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
        q = {(z.x + x.z) / s, (y.z + z.y) / s, s / 4, (x.y - y.x) / s};
    }
    return q.Normalized();
}

Quaternion Quaternion::FromTo(Vector3 from, Vector3 to) {
    Vector3 a = from.Normalized(), b = to.Normalized();
    // For opposite directions the cross product and 1 + Dot both vanish, so a half turn about some
    // perpendicular axis is made instead. Right steps in when a itself lies along Up.
    if (Dot(a, b) < -0.99999f) {
        Vector3 axis = Cross(Vector3::Up, a);
        return AngleAxis(180, axis.SquaredLength() > 1e-6f ? axis : Vector3::Right);
    }
    Vector3 axis = Cross(a, b);
    // Cross and 1 + Dot stand in the ratio of sine to cosine of the half angle, so normalising is
    // enough. Right to Up gives (0, 0, 1, 1), which becomes 90 degrees about Z. A zero vector ends
    // as the identity.
    return Quaternion{axis.x, axis.y, axis.z, 1 + Dot(a, b)}.Normalized();
}

Quaternion Quaternion::Normalized() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length > 0 ? Quaternion{x / length, y / length, z / length, w / length} : Quaternion{};
}

Quaternion operator*(Quaternion a, Quaternion b) {
    return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y - a.x * b.z + a.y * b.w + a.z * b.x,
            a.w * b.z + a.x * b.y - a.y * b.x + a.z * b.w, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

// Gives the same as turn * v * inverse with fewer multiplications, but only for a turn of length
// one. For 90 degrees about Z and (1, 0, 0), t is (0, 1.414, 0) and the sum is (0, 1, 0).
Vector3 operator*(Quaternion turn, Vector3 v) {
    Vector3 axis{turn.x, turn.y, turn.z};
    Vector3 t = Cross(axis, v) * 2;
    return v + t * turn.w + Cross(axis, t);
}

static float Dot(Quaternion a, Quaternion b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// The dot product is the cosine of half the angle between them, so turns up to about 0.16 degrees
// apart count as equal. The sign matters here: q and -q turn alike but compare as different, while
// Angle gives 0 for them.
bool operator==(Quaternion a, Quaternion b) { return Dot(a, b) > 0.999999f; }

float Angle(Quaternion a, Quaternion b) {
    float dot = std::min(std::abs(Dot(a, b)), 1.0f);
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * RADIANS_TO_DEGREES;
}

Quaternion Slerp(Quaternion from, Quaternion to, float share) {
    float t = Clamp01(share), dot = Dot(from, to);
    if (dot < 0) {  // the same turn, from the side that is nearer
        to = {-to.x, -to.y, -to.z, -to.w};
        dot = -dot;
    }
    float a = 1 - t, b = t;
    // Close together, sin(angle) nears 0 and the division would lose its precision, so the plain
    // linear shares stay and Normalized mends the length. Otherwise, at 90 degrees apart and a
    // share of 0.5, both weights are 0.3827 / 0.7071 = 0.541.
    if (dot < 0.9995f) {
        float angle = std::acos(dot);
        a = std::sin(a * angle) / std::sin(angle);
        b = std::sin(b * angle) / std::sin(angle);
    }
    return Quaternion{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b,
                      from.w * a + to.w * b}
        .Normalized();
}

// Scales first, then turns, then moves. The first three columns are the turned axes times their
// scale, which holds only for a q of length one.
Matrix Matrix::Placement(Vector3 p, Quaternion q, Vector3 s) {
    float xx = 2 * q.x * q.x, yy = 2 * q.y * q.y, zz = 2 * q.z * q.z;
    float xy = 2 * q.x * q.y, xz = 2 * q.x * q.z, yz = 2 * q.y * q.z;
    float wx = 2 * q.w * q.x, wy = 2 * q.w * q.y, wz = 2 * q.w * q.z;
    Vector3 x = Vector3{1 - yy - zz, xy + wz, xz - wy} * s.x;
    Vector3 y = Vector3{xy - wz, 1 - xx - zz, yz + wx} * s.y;
    Vector3 z = Vector3{xz + wy, yz - wx, 1 - xx - yy} * s.z;
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, p.x, p.y, p.z, 1}};
}

// Maps the box to -1 to 1 on each axis: with left 0 and right 10, x = 10 becomes 2 - 1 = 1. Equal
// opposite sides would divide by 0.
Matrix Matrix::Orthographic(float left, float right, float bottom, float top, float nearest, float farthest) {
    float w = right - left, h = top - bottom, d = farthest - nearest;
    return {{2 / w, 0, 0, 0, 0, 2 / h, 0, 0, 0, 0, 2 / d, 0, -(right + left) / w, -(top + bottom) / h,
             -(farthest + nearest) / d, 1}};
}

// The lone 1 copies z into w, so dividing by w shrinks what is far away. With nearest 1 and
// farthest 3, depth 1 gives (2 - 3) / 1 = -1 and depth 3 gives (6 - 3) / 3 = 1.
Matrix Matrix::Perspective(float verticalDegrees, float aspect, float nearest, float farthest) {
    float f = 1 / std::tan(verticalDegrees * DEGREES_TO_RADIANS / 2), d = farthest - nearest;
    return {{f / aspect, 0, 0, 0, 0, f, 0, 0, 0, 0, (farthest + nearest) / d, 1, 0, 0,
             -2 * farthest * nearest / d, 0}};
}

Matrix operator*(const Matrix& a, const Matrix& b) {
    Matrix r;
    for (int column = 0; column < 4; column++)
        for (int row = 0; row < 4; row++) {
            float sum = 0;
            for (int k = 0; k < 4; k++) sum += a.m[k * 4 + row] * b.m[column * 4 + k];
            r.m[column * 4 + row] = sum;
        }
    return r;
}

Matrix Matrix::Inverse() const {
    // Gauss-Jordan with the largest pivot; a scale of zero gives the identity.
    double a[4][8] = {};
    for (int row = 0; row < 4; row++) {
        for (int column = 0; column < 4; column++) a[row][column] = m[column * 4 + row];
        // The right half starts as the identity; the steps that turn the left half into the
        // identity turn this one into the inverse.
        a[row][4 + row] = 1;
    }
    for (int column = 0; column < 4; column++) {
        int pivot = column;
        for (int row = column + 1; row < 4; row++)
            if (std::abs(a[row][column]) > std::abs(a[pivot][column])) pivot = row;
        if (a[pivot][column] == 0) return {};
        std::swap(a[pivot], a[column]);
        double factor = 1 / a[column][column];
        for (double& value : a[column]) value *= factor;
        for (int row = 0; row < 4; row++) {
            double share = a[row][column];
            if (row == column || share == 0) continue;
            for (int k = 0; k < 8; k++) a[row][k] -= share * a[column][k];
        }
    }
    Matrix r;
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++) r.m[column * 4 + row] = float(a[row][4 + column]);
    return r;
}

Vector3 Matrix::Point(Vector3 p) const { return Direction(p) + Position(); }

Vector3 Matrix::Direction(Vector3 v) const {
    return {m[0] * v.x + m[4] * v.y + m[8] * v.z, m[1] * v.x + m[5] * v.y + m[9] * v.z,
            m[2] * v.x + m[6] * v.y + m[10] * v.z};
}

// Point supplies x, y and z because it uses the same upper three rows. Under a Perspective matrix
// a point behind the viewer has a negative w and comes out mirrored.
Vector3 Matrix::Project(Vector3 p) const {
    float w = m[3] * p.x + m[7] * p.y + m[11] * p.z + m[15];
    return w == 0 ? Vector3{} : Point(p) / w;
}

Hsv ToHsv(Color c) {
    float most = std::max({c.r, c.g, c.b}), range = most - std::min({c.r, c.g, c.b});
    if (range == 0 || most == 0) return {0, 0, most};
    // Red sits at 0, green at 2 and blue at 4 sixths, and the other two channels shift the hue
    // from there. Magenta gives (0 - 1) / 1 = -1, which wraps to 5 and a hue of 5/6.
    float sixths = most == c.r   ? (c.g - c.b) / range
                   : most == c.g ? (c.b - c.r) / range + 2
                                 : (c.r - c.g) / range + 4;
    return {(sixths < 0 ? sixths + 6 : sixths) / 6, range / most, most};
}

Color FromHsv(Hsv hsv, float alpha) {
    auto channel = [&](float offset) {
        // Subtracting the floor wraps the hue, so 1.25 counts as 0.25.
        float sixths = std::fmod(offset + (hsv.hue - std::floor(hsv.hue)) * 6, 6.0f);
        return hsv.value * (1 - hsv.saturation * Clamp01(std::min(sixths, 4 - sixths)));
    };
    return {channel(5), channel(3), channel(1), alpha};
}

Color32::Color32(Color c) {
    // Clamping comes first because converting a float outside the byte's range is undefined.
    auto byte = [](float channel) { return uint8_t(std::nearbyint(Clamp01(channel) * 255)); };
    r = byte(c.r);
    g = byte(c.g);
    b = byte(c.b);
    a = byte(c.a);
}

std::optional<Color32> ParseColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    uint32_t bits = 0;
    const char* end = text.data() + text.size();
    if (std::from_chars(text.data() + 1, end, bits, 16).ptr != end) return {};
    // Six digits get an opaque alpha appended, so both forms unpack alike: "#ff8000" becomes
    // ff8000ff.
    if (text.size() == 7) bits = bits << 8 | 0xFF;
    return Color32(uint8_t(bits >> 24), uint8_t(bits >> 16), uint8_t(bits >> 8), uint8_t(bits));
}

bool Bounds::Contains(Vector3 p) const {
    Vector3 d = p - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

// The box only grows. A default Bounds is a point at the origin and keeps the origin inside, so
// begin with a box around the first point.
void Bounds::Encapsulate(Vector3 p) {
    Vector3 min = Min(), max = Max();
    *this = FromCorners({std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)},
                        {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)});
}

void Bounds::Encapsulate(const Bounds& o) {
    // Two opposite corners are enough, since both boxes lie along the axes.
    Encapsulate(o.Min());
    Encapsulate(o.Max());
}
