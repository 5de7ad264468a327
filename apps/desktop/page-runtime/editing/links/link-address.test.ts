/*
 * Runs the address normalizer over three groups of input, where the first item of a row is both
 * the title and the expected result: nothing at all, a prefix before the input, or the input
 * unchanged.
 */
import { expect, test } from 'vitest';
import { __normalizeLinkUrl } from './link-address.ts';

test.each([
  [
    '',
    [
      '',
      '  ',
      'javascript:alert(1)',
      ' JavaScript:x',
      'java\tscript:x',
      '\u0001data:text/html,x',
      'VBScript:x',
    ],
  ],
  [
    'https://',
    ['example.com', 'sub.example.com/a b', 'localhost', 'localhost/a', 'a@example.com', 'münchen.de'],
  ],
  [
    'as typed',
    [
      'mailto:a@example.com',
      '/a',
      '//example.com',
      '#a',
      '?a=1',
      './a',
      '../a',
      'report.PDF#page=2',
      'photo.jpeg',
      'localhost:3000',
      'example.com:80',
      'word',
      'two words. Three',
      '.',
    ],
  ],
])('%s', (result, typed) => {
  for (const text of typed) {
    expect(__normalizeLinkUrl(text), text).toBe(result === 'as typed' ? text : result && `${result}${text}`);
  }
});
