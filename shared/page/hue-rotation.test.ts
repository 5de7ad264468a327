/*
 * Checks the turning of hues from single colours up to whole texts. Conversions to and from OKLCH
 * come first, since later checks measure a turned colour by converting it back and reading its
 * hue. The text cases then show which colours are rewritten and which lookalikes stay, and the
 * last table shows which values pass as a rotation.
 */
import { describe, expect, it } from 'vitest';
import {
  cleanRotation,
  coloursIn,
  type HueRotation,
  oklchToRgb,
  recolour,
  rgbToOklch,
  rotateColour,
} from './hue-rotation.ts';

/** Reds turn to greens. */
const turn: HueRotation = { centre: 25, delta: 120, width: 50 };

const hueOf = (text: string) => rgbToOklch(...coloursIn(text)[0]!)[2];

it('reads and writes OKLCH as published', () => {
  const [light, chroma, hue] = rgbToOklch(1, 0, 0);
  expect([light, chroma, hue]).toEqual([0.628, 0.2577, 29.23].map((n) => expect.closeTo(n, 2)));
  oklchToRgb(light, chroma, hue).forEach((part, at) => void expect(part).toBeCloseTo(at ? 0 : 1, 3));
});

it.each([
  ['the band', 25, 145],
  ['its edge', 75, 195],
  ['half of the fading', 85, 145],
  ['what lies beyond', 96, 96],
])('turns %s by its share', (_what, from, to) => {
  // Lightness and chroma are the same in each row, so only the distance from the centre matters.
  // With centre 25 and width 50, hue 75 still turns by the full 120, 85 turns by 60, and 96 stays
  // where it is.
  const turned = rotateColour(...oklchToRgb(0.7, 0.08, from), turn);
  expect(rgbToOklch(...turned)[2]).toBeCloseTo(to, 1);
});

it('keeps the lightness and gives up only the strength that a screen can not show', () => {
  const yellow = rgbToOklch(1, 1, 0);
  // Centring the band on yellow's own hue gives it the full turn of 150 into the blues. No sRGB
  // blue this light is as strong as yellow, so chroma has to fall while lightness holds.
  const blue = rgbToOklch(...coloursIn(recolour('#ffff00', { centre: yellow[2], delta: 150, width: 30 }))[0]!);
  expect(blue[0]).toBeCloseTo(yellow[0], 1);
  expect(blue[1]).toBeLessThan(yellow[1]);
});

it('lets faint surfaces follow, whatever their own hue, and leaves greys alone', () => {
  const surface = recolour('#f0f4ff', { ...turn, surfaces: 'follow' });
  // The pale blue lies far outside the band, yet lands near 145, which is the centre 25 plus 120,
  // not its own hue plus 120. A precision of -1 allows a difference of just under 5 degrees.
  expect(hueOf(surface)).toBeCloseTo(145, -1);
  expect(recolour('#f0f4ff', turn)).toBe('#f0f4ff');
  expect(recolour('#eee #fff', { ...turn, surfaces: 'follow' })).toBe('#eeeeee #ffffff');
});

describe('in a text', () => {
  // The expected texts are built from this result, so the rows test where a colour is recognised,
  // not how far it turns.
  const red = recolour('#cc3333', turn);

  it.each([
    ['three digits', 'color:#c33', `color:${red}`],
    ['an alpha of one digit', 'color:#C338;', `color:${red}88;`],
    ['an alpha of two', '#cc333380', `${red}80`],
    ['a colour beside a word', '1px solid#c33!important', `1px solid${red}!important`],
    ['a word that only begins like a colour', '#c33z #c3-3 #cc333', '#c33z #c3-3 #cc333'],
    ['characters by their number', 'A &#333; B', 'A &#333; B'],
    ['addresses', 'fill:url(#c33) #c33;', `fill:url(#c33) ${red};`],
    [
      'links',
      '<a href="#c33" color="#c33"><use xlink:href = "#c33">',
      `<a href="#c33" color="${red}"><use xlink:href = "#c33">`,
    ],
    [
      'elements named in selectors',
      '/* #c33 { */ #add, a:not(#c33) > #fade { color: #c33 } @media print { #c33{fill:#c33} }',
      `/* #c33 { */ #add, a:not(#c33) > #fade { color: ${red} } @media print { #c33{fill:${red}} }`,
    ],
    [
      'braces and semicolons in addresses and texts',
      '#a { background: #c33 url("data:image/svg+xml;,{#c33}"); content: "{;"; color: #c33 }',
      `#a { background: ${red} url("data:image/svg+xml;,{#c33}"); content: "{;"; color: ${red} }`,
    ],
  ])('keeps apart %s', (_what, text, expected) => {
    expect(recolour(text, turn)).toBe(expected);
  });

  it('writes colour functions with their alpha as it was', () => {
    const [r, g, b] = coloursIn(red)[0]!.map((part) => Math.round(part * 255));
    expect(recolour('rgba(204,51,51,.5)', turn)).toBe(`rgba(${r}, ${g}, ${b}, .5)`);
    // 204, 51, 51 is #cc3333 again, so the parts match `red`. Output has commas whatever the input
    // had, and the alpha is copied as text, even a variable.
    expect(recolour('rgb(204 51 51 / var(--a))', turn)).toBe(`rgba(${r}, ${g}, ${b}, var(--a))`);
    expect(recolour('RGBA( 204 , 51, 51 )', turn)).toBe(`rgb(${r}, ${g}, ${b})`);
    expect(recolour('rgb(80% 20% 20%) rgb(var(--r) 1 2)', turn)).toBe('rgb(80% 20% 20%) rgb(var(--r) 1 2)');
  });

  it('finds the hex colours before the others, up to the next address', () => {
    const black = [0, 0, 0];
    const white = [1, 1, 1];
    // `#add` is a selector and is skipped. White precedes the black of `rgb()` although it stands
    // later, while `#000` comes last because an address lies between.
    expect(coloursIn('#add{color:rgb(0,0,0)} b{color:#fff} url(#abc) #000')).toEqual([white, black, black]);
  });

  // Each would take minutes if every beginning were followed to the end of the text.
  it.each(['url(', 'rgb(1', '/*{', '({', 'href="', '"{', '#a{"'])('reads a text full of %s once', (part) => {
    const text = part.repeat(200_000);
    expect(recolour(text, turn)).toBe(text);
  });
});

it.each([
  [
    { centre: 0, delta: 1, width: 180, surfaces: 'always', more: 1 },
    { centre: 0, delta: 1, width: 180 },
  ],
  [
    { centre: 359.5, delta: 359.5, width: 1, surfaces: 'follow' },
    { centre: 359.5, delta: 359.5, width: 1, surfaces: 'follow' },
  ],
  [{ centre: 0, delta: 0, width: 50 }, null],
  [{ centre: 0, delta: 360, width: 50 }, null],
  [{ centre: 360, delta: 5, width: 50 }, null],
  [{ centre: 0, delta: 5, width: 0 }, null],
  [{ centre: 0, delta: 5, width: 181 }, null],
  [{ centre: '0', delta: 5, width: 50 }, null],
  [{ centre: 0, delta: Number.NaN, width: 50 }, null],
  [null, null],
])('accepts of %j what is a rotation', (value, expected) => {
  // An unknown `surfaces` value or an extra key is dropped without refusing the rest. A centre of
  // 0 passes but 360 does not, and a width may reach 180.
  expect(cleanRotation(value)).toEqual(expected);
});
