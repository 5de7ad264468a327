/*
 * Checks that somebody's caret is found again after the page has been replaced. "^" marks the
 * caret in the markup that goes in and comes out. The old page is asked where the writing stands,
 * and its answer is handed unchanged to the new one.
 */
import { expect, test } from 'vitest';
import { openPage } from '../../editing/written-page.ts';
import { installWritingPlace } from './writing-place.ts';

installWritingPlace();

const p = (id: string, words: string) => `<p data-lumivex-ele-id="${id}">${words}</p>`;

// In the second case the caret stands at 6 of "Two three"; the new line has seven more letters
// before it, so it comes to 13.
test.each([
  [
    'the same line, under another id',
    p('a', 'One') + p('b', 'Two^ three'),
    p('x', 'One') + p('a', 'Two three'),
    'Two^ three',
  ],
  [
    'a line whose beginning has changed',
    p('a', 'One') + p('b', 'Two th^ree'),
    p('b', 'Number two three'),
    'Number two th^ree',
  ],
  ['a line that says something else', p('b', 'Tw^o'), p('a', 'One') + p('b', 'Everything'), 'Everything^'],
  [
    'one of several that say the same',
    p('a', 'Yes') + p('b', 'Ye^s'),
    p('a', 'Yes') + p('b', 'Yes'),
    '<p>Yes</p><p>Ye^s</p>',
  ],
  [
    'an empty line',
    p('a', 'One') + p('b', '^<br>'),
    p('c', 'New') + p('a', 'One') + p('b', '<br>'),
    '<p>One</p><p>^<br></p>',
  ],
])('in a page that begins afresh, the caret stands in %s', (_, before, after, shown) => {
  const left = openPage(before);
  left.hear('page:where-written');
  const place = left.posted.find(({ channel }) => channel === 'page:writing-at')?.payload;
  const page = openPage(after);
  page.hear('page:write-on', place);
  expect(page.shown()).toContain(shown);
});

test('where the line is gone, the caret stays where the page has put it', () => {
  const page = openPage(`${p('a', 'One^')}${p('b', 'Two')}`);
  // Neither the id nor the words occur in this page, so no line is found and nothing moves.
  page.hear('page:write-on', { id: 'z', words: 'Gone', at: 2 });
  expect(page.shown()).toBe('<p>One^</p><p>Two</p>');
});
