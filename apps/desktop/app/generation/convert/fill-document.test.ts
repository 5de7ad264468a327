/*
 * Checks the HTML that comes of putting blocks into a page, mostly as whole strings, so that tags,
 * escaping and line breaks count too. Small handwritten pages cover the heading's cases, a real
 * blank page shows that the two modules fit together, and the last test covers how lists split and
 * nest.
 */
import { expect, test } from 'vitest';
import { blankDocHtml } from '../blank-create/blank-pages.ts';
import { fillDocWithBlocks, pdfBlocksHtml } from './fill-document.ts';

const BLOCKS = [{ kind: 'paragraph' as const, text: 'a < b' }];

test.each([
  [
    '<h1 data-lxp-start="1" title="a > b"> <br></h1> <p data-lx-placeholder="x"><br></p><p>Kept</p>',
    '<h1 title="a > b">$&amp;</h1>\n<p>a &lt; b</p><p>Kept</p>',
  ],
  ['<i></i><h1 data-lxp-start>Own</h1><p>Text</p>', '<i></i><h1>Own</h1>\n<p>a &lt; b</p><p>Text</p>'],
  ['<h2>No heading</h2>', null],
])('%s', (page, expected) => {
  // The title "$&" would be read as a pattern in a string replacement; here it has to arrive as
  // plain text, escaped.
  expect(fillDocWithBlocks(page, BLOCKS, '$&')).toBe(expected);
});

test('a new document takes the blocks and keeps no empty line', () => {
  const page = fillDocWithBlocks(blankDocHtml('T', undefined, { cover: null }), BLOCKS, 'T')!;
  expect(page).toContain('T</h1>\n<p>a &lt; b</p>\n</section>');
});

test('each point of a printed list keeps its own number or letter', () => {
  const item = (text: string, number?: number, more = {}) => ({
    text,
    level: 0,
    ...(number && { number }),
    ...more,
  });
  const letters = [1, 2].map((number) => item(`l${number}`, number, { level: 1, isLetter: true }));
  const items = [
    item('Parties'),
    item('a', 1),
    item('b', 2),
    ...letters,
    item('note'),
    item('c', 3),
    item('e', 5),
  ];
  // The unnumbered "note" ends the first numbered list, so "c" opens one at 3. After it 4 would
  // follow, and 5 therefore opens another.
  expect(pdfBlocksHtml([{ kind: 'list', items }])).toBe(
    '<ul><li>Parties</li></ul><ol><li>a</li><li>b<ol style="list-style-type:lower-alpha"><li>l1</li><li>l2</li></ol></li></ol>' +
      '<ul><li>note</li></ul><ol start="3"><li>c</li></ol><ol start="5"><li>e</li></ol>',
  );
});
