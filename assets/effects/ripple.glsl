// Rings that run through the picture, as if up to three drops had fallen into water.
//
// An effect is a function from a place of the picture, 0 to 1 from the lower left, to its colour there.
// `picture` and `curve` (read from 0 to 1) are always there.

uniform vec4 _Params1;     // aspect, 1, seconds that a ring needs for the picture's height, 0
uniform vec4 _Drop1;       // place × _Params1.xy, seconds since it fell, how far it reaches
uniform vec4 _Drop2;
uniform vec4 _Drop3;
uniform vec4 _DropStrength;

vec2 Push(vec2 place, vec4 drop, float strength) {
    vec2 way = place - drop.xy;
    float far = length(way);
    float since = drop.z - far * _Params1.z; // seconds since the ring came through here
    if (since <= 0.0 || since >= 1.0 || far >= drop.w)
        return vec2(0);
    float height = texture(curve, vec2(since, 0.5)).r * 2.0 - 1.0;
    float left = 1.0 - far / drop.w;
    return way / max(far, 0.001) * height * left * strength * 0.06;
}

vec3 Effect(vec2 at) {
    vec2 place = at * _Params1.xy;
    vec2 push = Push(place, _Drop1, _DropStrength.x) + Push(place, _Drop2, _DropStrength.y) +
                Push(place, _Drop3, _DropStrength.z);
    // A slope towards the light shines.
    return texture(picture, at + push / _Params1.xy).rgb * (1.0 + dot(push, vec2(-4.0, 4.0)));
}
