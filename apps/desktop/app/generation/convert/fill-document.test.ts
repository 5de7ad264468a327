import { expect, test } from 'vitest';
import { blankDocHtml } from '../blank-create/blank-pages.ts';
import { fillDocWithBlocks } from './fill-document.ts';

const BLOCKS = [{ kind: 'paragraph' as const, text: 'a < b' }];

test.each([
  [
    '<h1 data-lxp-start="1" title="a > b"> <br></h1> <p data-lx-placeholder="x"><br></p><p>Kept</p>',
    '<h1 title="a > b">$&amp;</h1>\n<p>a &lt; b</p><p>Kept</p>',
  ],
  ['<i></i><h1 data-lxp-start>Own</h1><p>Text</p>', '<i></i><h1>Own</h1>\n<p>a &lt; b</p><p>Text</p>'],
  ['<h2>No heading</h2>', null],
])('%s', (page, expected) => {
  expect(fillDocWithBlocks(page, BLOCKS, '$&')).toBe(expected);
});

test('a new document takes the blocks and keeps no empty line', () => {
  const page = fillDocWithBlocks(blankDocHtml('T', undefined, { cover: null }), BLOCKS, 'T')!;
  expect(page).toContain('T</h1>\n<p>a &lt; b</p>\n</section>');
});
