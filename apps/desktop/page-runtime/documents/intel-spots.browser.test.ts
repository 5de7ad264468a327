/*
 * Checks how quotes are matched against the text of a small page, and when lighting them scrolls.
 * The body is reset before each test, and a spy stands in for scrolling.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { showIntelSpots, spotRanges } from './intel-spots.ts';

/**
 * The first price is broken by a line end and a bold element, so its quote has to match across
 * both.
 */
const PAGE = `<p>The price is
  <b>120</b> USD.</p><script>var s = "Price is 12"</script><p>The Price is 135 USD.</p><p>a.b (c)</p>`;

beforeEach(() => {
  document.body.innerHTML = PAGE;
});

it.each([
  ['price is 120 USD', 'price is\n  120 USD'],
  ['Price  is', 'Price is'],
  ['PRICE is', undefined],
  ['a.b (c)', 'a.b (c)'],
  ['a+b', undefined],
  ['  ', undefined],
])('the quote %j is found as %j', (quote, found) => {
  expect(spotRanges(document, [quote]).map(String)).toEqual(found === undefined ? [] : [found]);
});

it('scrolls only to what is out of sight, and puts the light out again', () => {
  document.body.insertAdjacentHTML('beforeend', '<p style="margin-top: 4000px">Far away</p>');
  const scroll = vi.fn();
  expect(showIntelSpots(document, ['price is'], scroll)).toBe(1);
  expect(scroll).not.toHaveBeenCalled();
  // Only one of the two quotes is on the page, hence 1.
  expect(showIntelSpots(document, ['Far away', 'nothing'], scroll)).toBe(1);
  expect(scroll).toHaveBeenCalledWith(document.body.lastElementChild);
  showIntelSpots(document, [], scroll);
  expect(CSS.highlights.has('lx-page-intel')).toBe(false);
});
