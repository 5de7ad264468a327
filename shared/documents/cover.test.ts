/*
 * Checks how a cover's frame is read and written, and that a picture's address stays inside its
 * url().
 */
import { expect, test } from 'vitest';
import { DEFAULT_DOC_COVER_FRAME, docCoverFrameText, parseDocCoverFrame } from './cover.ts';
import { docCoverCss } from './dom/cover-style.ts';

// A negative place fits the pattern and is clamped to 0, but a zoom takes no sign, so "1 2 -3"
// falls back to the default.
test.each([
  ['-20 140 100', { x: 0, y: 100, zoom: 100 }],
  [' 12.5  3 900 ', { x: 12.5, y: 3, zoom: 300 }],
  ['10 20', DEFAULT_DOC_COVER_FRAME],
  ['left top large', DEFAULT_DOC_COVER_FRAME],
  ['1 2 -3', DEFAULT_DOC_COVER_FRAME],
  [50, DEFAULT_DOC_COVER_FRAME],
])('the frame "%s"', (written, frame) => {
  expect(parseDocCoverFrame(written)).toEqual(frame);
  expect(parseDocCoverFrame(docCoverFrameText(frame))).toEqual(frame);
});

test('no address of a picture ends the style that names it', () => {
  const css = docCoverCss(`media/a") } </style><script>'\\ b.png`, DEFAULT_DOC_COVER_FRAME);
  expect(css).not.toMatch(/<|script>|\) \}|[\\']/);
  expect(css).toContain('url("media/a%22');
});
