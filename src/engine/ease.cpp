/*
 * Maps a progress t from 0 to 1 to an eased one that also runs from 0 to 1. Basic curves are
 * written out, and the templates out() and inOut() derive others from them by mirroring.
 */
#include <cmath>
#include <numbers>

#include "engine/owner.h"

namespace engine::ease {

namespace {
constexpr float PI = std::numbers::pi_v<float>;
constexpr float BACK = 1.70158f;  // inBack() first goes 10 % backwards; outBack() goes 10 % too far

template <int N>
float power(float t) {
  float p = t;
  for (int i = 1; i < N; ++i) p *= t;
  return p;
}
// An "in" easing begins slowly. out() reverses it, so that it ends slowly. inOut() begins and ends slowly.
template <float (*In)(float)>
float out(float t) {
  return 1 - In(1 - t);
}
template <float (*In)(float)>
float inOut(float t) {
  return t < 0.5f ? In(2 * t) / 2 : 1 - In(2 - 2 * t) / 2;
}
}

float linear(float t) { return t; }
float inQuad(float t) { return power<2>(t); }
float outQuad(float t) { return out<power<2>>(t); }
float inOutQuad(float t) { return inOut<power<2>>(t); }
// Slows down towards the middle and speeds up again after it: 0.25 gives 0.375 and 0.75 gives
// 0.625.
float outInQuad(float t) { return t < 0.5f ? outQuad(2 * t) / 2 : 0.5f + inQuad(2 * t - 1) / 2; }
float inCubic(float t) { return power<3>(t); }
float outCubic(float t) { return out<power<3>>(t); }
float inOutCubic(float t) { return inOut<power<3>>(t); }
float inQuart(float t) { return power<4>(t); }
float outQuart(float t) { return out<power<4>>(t); }
float inQuint(float t) { return power<5>(t); }
float outQuint(float t) { return out<power<5>>(t); }
float inOutSine(float t) { return (1 - std::cos(t * PI)) / 2; }
// Without the case for 0 the curve would start at 2^-10, about 0.001, and outExpo() would miss 1
// at its end.
float inExpo(float t) { return t <= 0 ? 0 : std::exp2(10 * (t - 1)); }
float outExpo(float t) { return out<inExpo>(t); }
float inBack(float t) { return t * t * ((BACK + 1) * t - BACK); }
float outBack(float t) { return out<inBack>(t); }
// Four parabolas, joined where they reach 1: K is 2.75 squared, so the first ends at K * (1 /
// 2.75)^2 = 1.
float outBounce(float t) {
  constexpr float K = 7.5625f;
  for (auto [end, middle, base] : {std::array{1 / 2.75f, 0.f, 0.f},
                                   {2 / 2.75f, 1.5f / 2.75f, 0.75f},
                                   {2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}})
    if (t < end) return K * (t - middle) * (t - middle) + base;
  t -= 2.625f / 2.75f;
  return K * t * t + 0.984375f;
}
float outElastic(float t) {
  // At 1 the formula below would still give about 1.0005.
  if (t <= 0 || t >= 1) return t <= 0 ? 0 : 1;
  return std::exp2(-10 * t) * std::sin((t - 0.075f) * 2 * PI / 0.3f) + 1;
}
// inOut() expects an "in" easing, so out() first reverses outElastic().
float inOutElastic(float t) { return inOut<out<outElastic>>(t); }

}
