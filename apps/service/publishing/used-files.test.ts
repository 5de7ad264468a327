/*
 * Checks which pages a form's `action` leads to from `Box/index.html`: a query is dropped and `..`
 * followed, while dotted names and other sites give no page.
 */
import { expect, test } from 'vitest';
import { pagesAfter } from './used-files.ts';

test.each([
  ['beside it', 'Thanks.html?from=form', ['Box/Thanks.html']],
  ['in a folder around it', '../Thanks.html', ['Thanks.html']],
  ['that lists who has booked', '.data/Evening%20bk_1.html', []],
  ['of a chat', '../.chat/ada/Plan.html', []],
  ['of another site', 'https://example.com/Thanks.html', []],
])('people are led from a form to the page %s', (_where, action, pages) => {
  expect(pagesAfter(`<form action="${action}"></form>`, 'Box/index.html')).toEqual(pages);
});
