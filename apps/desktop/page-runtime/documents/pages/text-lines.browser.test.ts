/*
 * Checks lineEdges against the browser's own layout. Each case draws its three lines in one
 * paragraph, parted by br, and then each line in a paragraph alone. An edge has to lie where the
 * heights of the lines down to it add up.
 */
import { expect, test } from 'vitest';
import { lineEdges } from './text-lines.ts';

test.each([
  ['alike', 'line-height: 1.56', ['one', '<b>two</b>', 'three']],
  ['higher letters', 'line-height: 1.56', ['one', 'two <span style="font-size: 29px">high</span>', 'three']],
  [
    'lower ones, and a mark',
    'line-height: 1.3',
    ['one <small>low</small>', 'two<sup style="line-height: 0">2</sup>', 'x'],
  ],
  ['a picture', 'line-height: 1.5', ['one', '<img alt="" style="height: 60px; width: 9px"> two', 'three']],
  [
    'a formula',
    'line-height: 1.5',
    ['one', 'two <math><mfrac><mi>a</mi><mi>b</mi></mfrac></math> high', 'three'],
  ],
  ['two lines in one', 'line-height: 1.5', ['one', 'two <i style="display: inline-block">a<br>b</i>', 'three']],
  ['close lines', 'line-height: 1', ['one', '<span style="font-size: 21px">two</span>', 'three']],
  ['a frame', 'line-height: 1.4; padding: 7px; border: 2px solid', ['one', 'two', 'three']],
])('the lines of a text end where each would alone: %s', (_, style, lines) => {
  const draw = (html: string, look: string) => {
    const text = Object.assign(document.createElement('p'), { innerHTML: html });
    // Without margins, the height of a paragraph is that of its lines and frame alone.
    text.style.cssText = `margin: 0; font-family: serif; ${look}`;
    document.body.append(text);
    return text;
  };
  const text = draw(lines.join('<br>'), style);
  const heightOf = (el: Element) => el.getBoundingClientRect().height;
  const edges = lineEdges(text, heightOf(text));
  // The frame is left out here, or it would be counted once for each line.
  const alone = lines.map((line) => heightOf(draw(line, `${style}; padding: 0; border: 0`)));
  // In the framed case this is 2 + 7 = 9 pixels.
  const above = text.clientTop + Number.parseFloat(getComputedStyle(text).paddingTop);
  expect(edges).toHaveLength(3);
  expect(edges[0]).toBeCloseTo(above + alone[0]!, 1);
  expect(edges[1]).toBeCloseTo(above + alone[0]! + alone[1]!, 1);
  // Exact, as lineEdges puts the given height there, bottom frame included.
  expect(edges[2]).toBe(heightOf(text));
});
