import { expect, test } from 'vitest';
import { appLocaleFromTag } from './app-locale.ts';

test.each([
  ['zh_TW', 'zh-tw'],
  ['zh-Hant', 'zh-tw'],
  ['zh-tw-x', 'zh'],
  ['zh-Hant-HK', 'yue'],
  ['zh-HK', 'yue'],
  ['zh-yue', 'yue'],
  ['zh-Hans-HK', 'zh'],
  ['nn-NO', 'nb'],
  ['en-GB', 'en'],
  ['sr-Latn', 'sr'],
  ['  ', ''],
  [null, ''],
])('%s is %s', (tag, code) => {
  expect(appLocaleFromTag(tag)).toBe(code);
});
