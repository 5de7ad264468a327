/*
 * Builds random pages from a few kinds of blocks, has measureCuts find the places to cut and
 * planBands choose among them, then holds the bands against the boxes that the browser really laid
 * out. Each failure names seed and round, since the page can't be known beforehand.
 */
import { expect, test } from 'vitest';
import { planBands } from '../../deck/bands.ts';
import { CANVAS_H_PX } from '../../deck/slide-size.ts';
import { measureCuts } from './cut-candidates.ts';

const BLOCKS = [
  (height: number) => `<h2>Heading</h2><p style="height:${height}px">Words</p>`,
  (height: number) =>
    `<div class="whole" style="height:${height}px;border:1px solid"><p>Card</p><p>with more</p></div>`,
  (height: number) => `<label>Name</label><div><input style="height:${height / 4}px"></div>`,
  (height: number) => `<p style="width:${height}px">${'Words that go on. '.repeat(20)}</p>`,
  () => `<ul>${'<li>Item</li>'.repeat(15)}</ul>`,
  (height: number) =>
    `<div style="display:flex"><p style="padding-top:${height / 3}px">Left</p><p>${'Right<br>'.repeat(9)}</p></div>`,
];

test('whatever stands on a page, it is cut between lines and cards, and no heading is parted from its text', () => {
  const seed = Math.floor(Math.random() * 2 ** 31);
  let state = seed;
  const random = (below: number) => {
    // The product stays below 2 ** 53, so the same seed gives the same pages; rounds go on from
    // one state, so a later one needs those before it.
    state = (state * 48271) % 2147483647;
    return state % below;
  };
  for (let round = 0; round < 12; round++) {
    const blocks = Array.from({ length: 25 }, () => BLOCKS[random(BLOCKS.length)]!(100 + random(400)));
    document.body.innerHTML = `<main>${blocks.join('')}</main>`;
    const page = measureCuts(document.body);
    const bands = planBands({ deckBands: [], ...page });
    const where = `seed ${seed}, round ${round}`;
    expect(Math.max(...bands.map(({ height }) => height)), where).toBeLessThanOrEqual(CANVAS_H_PX);
    // The first band starts the page and is no cut; the others become viewport pixels, like the
    // client rects.
    const cuts = bands.slice(1).map(({ top }) => top - scrollY);
    const range = document.createRange();
    const isCut = (element: Element) => {
      range.selectNodeContents(element);
      // A card counts as one box, other text line by line, so a paragraph may be cut between its
      // lines.
      const boxes = element.matches('.whole') ? [element.getBoundingClientRect()] : [...range.getClientRects()];
      return boxes.some(({ top, bottom }) => cuts.some((y) => y > top + 4 && y < bottom - 4));
    };
    const inline = [...document.querySelectorAll('.whole, h2, label, li, p')];
    expect(
      inline.filter(isCut).map((element) => element.outerHTML.slice(0, 60)),
      where,
    ).toEqual([]);
    const parted = [...document.querySelectorAll('h2, label')].filter((heading) => {
      const [above, below] = [heading, heading.nextElementSibling!].map(
        (one) => one.getBoundingClientRect().top,
      );
      // With a heading at 200 and its text at 240, a cut above 204 and up to 240 parts them.
      return cuts.some((y) => y > above! + 4 && y <= below!);
    });
    expect(parted.length, where).toBe(0);
  }
});
