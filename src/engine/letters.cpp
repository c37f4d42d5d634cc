/*
 * Finds the font that has a given letter by a binary search in a constant table of code ranges,
 * and gives null for a letter that lies in none of them.
 */
#include <algorithm>

#include "engine/fonts.h"

namespace engine {

namespace {
// Both ends belong to the range, so a single letter has `first` equal to `last`. The search needs
// the ranges in ascending order and without overlap, so a new one must go to its place by code.
struct Range {
  char32_t first, last;
  const char* font;
};
// The letters of each font that tools/art_ui makes, without invisible signs for the direction of text.
constexpr Range RANGES[] = {
    {0x20, 0x7e, USUAL_FONT},     {0xa0, 0xac, USUAL_FONT},     {0xae, 0x17f, USUAL_FONT},
    {0x1a0, 0x1a1, USUAL_FONT},   {0x1af, 0x1b0, USUAL_FONT},   {0x218, 0x21b, USUAL_FONT},
    {0x384, 0x38a, "greek"},      {0x38c, 0x38c, "greek"},      {0x38e, 0x3a1, "greek"},
    {0x3a3, 0x3ce, "greek"},      {0x400, 0x45f, USUAL_FONT},   {0x490, 0x491, USUAL_FONT},
    {0x60c, 0x61b, "arabic"},     {0x61e, 0x6ff, "arabic"},     {0xe01, 0xe3a, "thai"},
    {0xe3f, 0xe5b, "thai"},       {0x1ea0, 0x1ef9, USUAL_FONT}, {0x2013, 0x2014, USUAL_FONT},
    {0x2018, 0x201a, USUAL_FONT}, {0x201c, 0x201e, USUAL_FONT}, {0x2022, 0x2022, USUAL_FONT},
    {0x2026, 0x2026, USUAL_FONT}, {0x2030, 0x2030, USUAL_FONT}, {0x2039, 0x203a, USUAL_FONT},
    {0x20ac, 0x20ac, USUAL_FONT}, {0x20bd, 0x20bd, USUAL_FONT}, {0x2116, 0x2116, USUAL_FONT},
    {0x2122, 0x2122, USUAL_FONT}, {0x2190, 0x2193, "signs"},    {0x21ba, 0x21bb, "signs"},
    {0x25ba, 0x25ba, USUAL_FONT}, {0x2690, 0x2690, "signs"},    {0x3001, 0x3003, "east"},
    {0x3005, 0x3007, "east"},     {0x300a, 0x3019, "east"},     {0x301c, 0x301f, "east"},
    {0x3041, 0x3094, "east"},     {0x3099, 0x309e, "east"},     {0x30a0, 0x30f6, "east"},
    {0x30fb, 0x30fe, "east"},     {0x3105, 0x3129, "east"},     {0x3131, 0x318e, "east"},
    {0x4e00, 0x9fa5, "east"},     {0xac00, 0xd7a3, "east"},     {0xfb50, 0xfbc1, "arabic"},
    {0xfbd3, 0xfbff, "arabic"},   {0xfe70, 0xfe74, "arabic"},   {0xfe76, 0xfefc, "arabic"},
    {0xff01, 0xff5e, "east"},     {0x1f441, 0x1f441, "signs"}};
}

const char* fontWith(char32_t letter) {
  // Finds the first range that doesn't end before the letter. Only this one can contain it, as all
  // later ranges begin higher.
  const Range* range = std::lower_bound(std::begin(RANGES), std::end(RANGES), letter,
                                        [](const Range& r, char32_t code) { return r.last < code; });
  // The letter may still lie in a gap: 0xad leads to the range from 0xae to 0x17f, which begins
  // after it, so the result is null. Above 0x1f441 there is no range to read, so the test for the
  // end must come first.
  return range != std::end(RANGES) && range->first <= letter ? range->font : nullptr;
}

}
