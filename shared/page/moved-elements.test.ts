import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { movesBetween } from './moved-elements.ts';

const paragraph = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

test.each(['\n', '\n    ', '\n\n    '])(
  'a paragraph dragged behind a bare word stands behind it, after %j',
  (gap) => {
    const page = `<main>${gap}${paragraph('1', 'one')}${gap}word${gap}${paragraph('2', 'two')}\n</main>`;
    const moved = page.replace(paragraph('1', 'one'), '').replace('word', `word${paragraph('1', 'one')}`);
    expect(withSplices(page, movesBetween(page, moved))).toBe(moved);
  },
);
