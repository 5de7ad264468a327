/*
 * Checks that elements standing twice under one id are joined in the first, and that pairs which
 * only look like twins are left alone. The cases are written in a shorthand that `page` turns into
 * real ids, for the text and the expected result alike.
 */
import { expect, test } from 'vitest';
import { withSplices } from '../text/with-splices.ts';
import { stepsToJoinTwins } from './twin-blocks.ts';

/** "<p 1>" stands for a paragraph with that id. */
const page = (text: string) => text.replace(/<(p|section) (\w+)/g, '<$1 data-lumivex-ele-id="$2"');

// The nested paragraph takes two steps: the inner one is first put behind the outer, then 'a new'
// and 'a b' become 'a new b'. Paragraphs without a common word stay two, but tabs are joined
// without one.
test.each([
  [
    'a paragraph, each with the words of one',
    '<p 1>old and</p><p 1>mine old</p><p 2>b</p>',
    '<p 1>mine old and</p><p 2>b</p>',
  ],
  [
    'the word in front of which somebody is writing one',
    '<p 1>a clebase b</p><p 1>a cleobase b</p>',
    '<p 1>a cleobase b</p>',
  ],
  ['the word that one has seen half of', '<p 1>a hel</p><p 1>a hello</p>', '<p 1>a hello</p>'],
  [
    'a tab, each with the paragraph of one',
    '<section t a=""><p 1>a</p></section>\n<section t a><p 2>b</p></section>',
    '<section t a=""><p 1>a</p><p 2>b</p></section>\n',
  ],
  [
    'a tab, one in the other',
    '<section t><p 1>a</p><section t><p 2>b</p></section></section>',
    '<section t><p 1>a</p><p 2>b</p></section>',
  ],
  ['a paragraph, one in the other', '<p 1>a new<p 1>a b</p></p>', '<p 1>a new b</p>'],
  ['a paragraph, one of them without words', '<p 1></p><p 1>a b</p><p 2>b</p>', '<p 1>a b</p><p 2>b</p>'],
  ['an empty line made of one', '<p 1>a</p><p 1><br></p>', '<p 1>a</p><p 1><br></p>'],
  ['two paragraphs made of one', '<p 1>a</p><p 1>b</p>', '<p 1>a</p><p 1>b</p>'],
  [
    'the id of a tag that is gone',
    '<main> data-lumivex-ele-id="1"<p 1>a</p></main>',
    '<main> data-lumivex-ele-id="1"<p 1>a</p></main>',
  ],
  ['an id given twice', '<p 1 data-lumivex-ele-id="1">a</p>', '<p 1 data-lumivex-ele-id="1">a</p>'],
])('what two people have put back: %s', (_what, text, joined) => {
  // The steps are applied in order, because each counts its places in the text that the one before
  // it leaves.
  expect(stepsToJoinTwins(page(text)).reduce(withSplices, page(text))).toBe(page(joined));
});
