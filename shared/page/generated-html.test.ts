/*
 * Feeds whole replies to `extractGeneratedHtml` and compares the page that comes out. The rows
 * cover talk, code fences, unfinished pages and bare pieces of markup. A reply without a page
 * gives an empty text.
 */
import { expect, test } from 'vitest';
import { extractGeneratedHtml } from './generated-html.ts';

const DOCUMENT = '<!DOCTYPE html>\n<html><body><p>Hi</p></body></html>';

test.each([
  ['a page alone', DOCUMENT, DOCUMENT],
  ['talk around a page', `Here it is:\n${DOCUMENT}\nShall I go on?`, DOCUMENT],
  ['a fence and talk', `Sure!\n\`\`\`html\n${DOCUMENT}\n\`\`\`\nEnjoy.`, DOCUMENT],
  [
    'a page that is still arriving',
    'Sure!\n```html\n<!doctype html><body><p>Hel',
    '<!doctype html><body><p>Hel',
  ],
  ['a piece of a page', 'The card:\n<div><b>1</b><br></div>\nIt has one row.', '<div><b>1</b><br></div>'],
  ['a fenced piece', '```html\n<p>One<p>Two\n```\nTwo paragraphs.', '<p>One<p>Two'],
  ['a piece that is still open', '<div><p>One</p>and tw', '<div><p>One</p>and tw'],
  ['talk that names a tag', 'Use <b> for bold and 1 < 2.', ''],
  ['nothing', '', ''],
])('%s', (_, reply, html) => {
  expect(extractGeneratedHtml(reply).html).toBe(html);
});

test('tells how much stood around the page', () => {
  // The page ends at its closing html tag, then the closing fence is dropped from what follows.
  // Both counts are of trimmed talk: 5 for "Sure!" and 6 for "Enjoy.", with neither fences nor
  // line breaks included.
  expect(extractGeneratedHtml(`Sure!\n\`\`\`html\n${DOCUMENT}\n\`\`\`\nEnjoy.`)).toEqual({
    html: DOCUMENT,
    isDocument: true,
    strippedLeadingChars: 5,
    strippedTrailingChars: 6,
    strippedFence: true,
  });
});
