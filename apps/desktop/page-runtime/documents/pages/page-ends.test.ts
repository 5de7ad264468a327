/*
 * Checks where pages end from heights alone, without a browser. A short notation is turned into
 * units by `blocks`, `pageEnds` runs over them with pages of 100, and the ends it finds are
 * written back as a line of text to compare. The borders of a table and a column section that has
 * to be parted have tests of their own below.
 */
import { expect, test } from 'vitest';
import { type FlowUnit, pageEnds } from './page-ends.ts';

/**
 * Blocks one after the other, for pages of 100: "60" is a block of that height, "h20" a heading, "|" an end of the page
 * by the author, "6x10" a text of six lines, "c50" a column section, "t20" the head of a table of all that follows. A
 * number behind "+" is the space above.
 */
function blocks(text: string): FlowUnit[] {
  let top = 0;
  let headHeight = 0;
  return text.split(' ').map((word) => {
    const [, sign = '', size = '0', line, above = '0'] = /^([hct|]?)(\d*)(?:x(\d+))?(?:\+(\d+))?$/.exec(word)!;
    // The space above is added before `from` is taken, so it lies between two units and belongs to
    // neither: "60 30+10" stands at 0-60 and 70-100.
    top += Number(above);
    const from = top;
    const height = Number(size) * Number(line ?? 1);
    top += height;
    if (sign === 't') headHeight = height;
    return {
      headHeight,
      top: from,
      bottom: top,
      endsPage: sign === '|',
      keepsWithNext: sign === 'h',
      parts: sign === 'c' ? ('anywhere' as const) : undefined,
      lines: () => (line ? Array.from({ length: Number(size) }, (_, i) => from + (i + 1) * Number(line)) : []),
    };
  });
}

// After the name come the blocks, the ends and the room left on the last page. In "60 5x10" the
// lines end at 70 to 110. Four would fit, but two must go along, so the cut is at 90 with 10 left:
// "1@90:10".
test.each([
  ['one page', '60 40', '', 0],
  ['a block that does not fit', '60 30+10 60+10', '2:0', 40],
  ['the space above the first block of a page is dropped', '100 90+20 10', '1:0', 0],
  ['a heading goes along', '60 h20 50', '1:40', 30],
  ['two headings go along', '60 h10 h10 50', '1:40', 30],
  ['a heading that opens the page stays', 'h20 90 10', '1:80', 0],
  ['a text is cut between its lines', '60 8x10', '1@100:0', 60],
  ['one line alone does not begin the next page', '60 5x10', '1@90:10', 80],
  ['nor does one line stay behind', '85 8x10', '1:15', 20],
  ['of three lines two stay, as in print', '75 3x10', '1@95:5', 90],
  ['a text over three pages', '25x10', '0@100:0 0@200:0', 50],
  ['a heading stays with the beginning of a cut text', '50 h20 6x10', '2@100:0', 70],
  ['a high one stays where it fits', '30 h30 50', '2:40', 50],
  ['the head of a table stands above its rows again', 't20 40 40 40 40 30', '3:0 5:0', 50],
  ['what is too tall gets one longer page', '50 150 50', '1:50 2:0', 50],
  ['the author ends a page', '50 | 20+30 20', '2:50!', 30],
  ['an end of the page where it is full anyway', '100 | 20', '2:0!', 80],
  ['an end of the page behind everything', '50 |', '', 50],
])('%s: %s', (_, text, expected, room) => {
  const pages = pageEnds(blocks(text), 0, 100);
  const shown = pages.ends.map(
    ({ next, cut, room, isForced }) => `${next}${cut === null ? '' : `@${cut}`}:${room}${isForced ? '!' : ''}`,
  );
  expect(shown.join(' ')).toBe(expected);
  expect(pages.room).toBe(room);
});

test('a table begins and ends with its border', () => {
  const rows = [0, 50, 100, 150].map((top) => ({ top, bottom: top + 50 }));
  const [first, second, third, last] = rows as [FlowUnit, FlowUnit, FlowUnit, FlowUnit];
  const ends = (units: FlowUnit[]) => pageEnds(units, 0, 100).ends.map(({ next }) => next);
  // The second row ends at 100 and would just fit, but the border below it makes 101.
  expect(ends([first, { ...second, trail: 1 }, third])).toEqual([1]);
  // The border above the third row has the second page begin at 99, so the last row, which ends at
  // 200, is 1 too low for it.
  expect(ends([first, second, { ...third, lead: 1 }, last])).toEqual([2, 3]);
});

test('a column section that crosses the end of a page is to be parted first', () => {
  // The section begins at 40, which leaves 60 of the page. Nothing below it is worked out before
  // it is parted.
  expect(pageEnds(blocks('30 c90+10 50'), 0, 100).parted).toEqual({ unit: 1, room: 60 });
});
