// Streaks that chase each other along the stroke.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    for (float streak = -1.0; streak < 1.5; streak++) {
        float run = fract(along * (0.05 + 0.015 * streak) - _Time * 1.6 + streak * 0.37);
        float swell = sin(3.14 * min(run * 1.25, 1.0)) * (0.22 - 0.07 * abs(streak));
        float off = OutFrom(streak * 0.55 + 0.18 * sin(along * 0.45 - _Time * 7.0 + streak * 2.0));
        Paint(pencil * 0.8, Within(off, swell * 1.45 - 0.01));
        Paint(PAPER, Within(off, swell - 0.02));
    }
}
#endif
