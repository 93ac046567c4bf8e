// A twisted cord that glows as it burns.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float twist = fract(along * 0.8 + across.x * 1.2), thick = 0.3 + 0.06 * sin(twist * 3.14);
    Paint(INK, Within(Out(), thick));
    Paint(mix(vec3(0.9, 0.74, 0.5), pencil * 0.7, 0.45 * twist),
          Within(Out(), thick - 0.09) * Within(0.12, twist));
    Paint(vec3(1.0, 0.6, 0.15), Within(Out(), thick - 0.09) * smoothstep(0.45, 0.7, _Gone));
}
#endif
