import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { openPage } from '../written-page.ts';

const BOLD_TWICE = '{Control>}bb{/Control}';

test.each([
  ['<p>one t^wo</p><p>thr^ee</p>', `${BOLD_TWICE}x`, '<p>one tx^ee</p>'],
  ['<ul><li>^one</li><li>two^</li><li>three</li></ul>', `${BOLD_TWICE}x`, '<ul><li>x^</li><li>three</li></ul>'],
  ['<p>^one</p><p>two^</p><p>three</p>', `${BOLD_TWICE}{Delete}`, '<p>^<br></p><p>three</p>'],
  [
    '<ul><li>o^ne<ul><li>two^</li></ul></li><li>three</li></ul>',
    `${BOLD_TWICE}x`,
    '<ul><li>ox^</li><li>three</li></ul>',
  ],
  [
    '<p>one two three^</p>',
    '{Control>}{Shift>}{ArrowLeft}{/Shift}b{Shift>}{ArrowLeft}{/Shift}{/Control}x',
    '<p>one x^</p>',
  ],
  [
    '<p>one two three^</p>',
    '{Control>}{Shift>}{ArrowLeft}{/Shift}ib{Shift>}{ArrowLeft}{/Shift}{/Control}x',
    '<p>one x^</p>',
  ],
])('a format leaves selected what was, by the same end: %s, %s', async (inner, keys, expected) => {
  const page = openPage(inner);
  await userEvent.keyboard(keys);
  expect(page.shown()).toBe(expected);
});
