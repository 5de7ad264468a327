/*
 * Holds `isBarePage` to both sides: freshly built pages must pass, and a single foreign piece must
 * make a page fail.
 */
import { expect, test } from 'vitest';
import { isBarePage } from './bare-page.ts';
import { blankDocumentHtml } from './blank-document.ts';
import { blankSheetHtml } from './blank-sheet.ts';
import { SLIDE_PALETTE } from './slide-palette.ts';

// Whatever the blank builders or the palette come to write must also fit the pieces that
// `isBarePage` lists, or this fails.
test.each([
  blankDocumentHtml('Untitled', { lang: 'ar', cover: 'band' }),
  blankSheetHtml('Budget', 'Tab 1'),
  `<head>${SLIDE_PALETTE}<script defer src="/static/presentation/presentation-widget.js"></script></head><h1>Fair</h1>`,
])('a page as it begins brings nothing in', (html) => {
  expect(isBarePage(html)).toBe(true);
});

// `&#117;` spells the "u" of `url(`. `<p` never closes, so no piece matches it. The last has
// 20,003 characters, three over the limit.
test.each([
  '<script>1</script>',
  '<script defer src="/static/../api/v1/preview/x.js"></script>',
  '<script defer src="/static/a.js">1</script>',
  '<p onclick="a()">',
  '<p lang="a"onclick="a()">',
  '<p style="background:url(//x)">',
  '<style>@import "//x"</style>',
  '<p style="background:&#117;rl(//x)">',
  '<style>p{background:image-set("//x" 1x)}</style>',
  '<meta http-equiv="refresh" content="0;url=//x">',
  '<img src="a.png">',
  '<a href="javascript:a()">',
  '<p',
  `<p>${'a'.repeat(20_000)}`,
])('one with %s may', (html) => {
  expect(isBarePage(html)).toBe(false);
});
