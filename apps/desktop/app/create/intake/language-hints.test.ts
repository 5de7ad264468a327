/*
 * Notes one request's languages and reads the hints back at made-up times, so no clock has to be
 * waited for.
 */
import { expect, test } from 'vitest';
import { HINTS_LAST_MS, languageHintsFor, noteIntakeLanguages } from './language-hints.ts';

const languages = { promptLanguage: 'en-GB', ideaLanguage: 'de', supportLanguage: 'en' };

test.each([
  ['the language that it was asked for in', languages, 'en-US', 0, { askedLocale: 'de' }],
  ['nothing for another language', languages, 'fr', 0, {}],
  ['nothing after a while', languages, 'en', HINTS_LAST_MS, {}],
  ['nothing of an earlier request', { supportLanguage: 'fr' }, 'en', 0, {}],
])('a request is told %s', (_, noted, locale, later, hints) => {
  // Left by an earlier request: if this note outlived the next one, the last row would get 'cy' as
  // its supportLocale.
  noteIntakeLanguages({ promptLanguage: 'en', supportLanguage: 'cy' }, 5);
  noteIntakeLanguages(noted, 5);
  expect(languageHintsFor(locale, 5 + later)).toEqual(hints);
});
