// What every language must hold, and how its texts must fit the English ones.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { parseSendTo } from '#shared/asks/results/send-to.ts';
import { EMPTY_CONTENTS } from '#shared/documents/empty-contents.ts';
import { FRAME_STRINGS } from '#shared/frame/frame-strings.ts';
import { READER_LOCALES } from '#shared/page/reader-words.ts';
import { ROOT } from '../../../../scripts/folders.ts';
import { SAID_SENTENCES } from '../../../../scripts/said-sentences.ts';
import { textsNamedIn } from '../../../../scripts/texts-with-code.ts';
import { englishTexts, misfit, OTHER_LOCALES, textsOf } from '../../../../scripts/translations.ts';

type Texts = Record<string, string>;

const read = (...path: string[]): Texts => JSON.parse(readFileSync(join(import.meta.dirname, ...path), 'utf8'));
/**
 * Puts all files under en into one flat table. If two files had the same key, the text of the one
 * read last would stay.
 */
const english: Texts = Object.assign(
  {},
  ...globSync('**/*.json', { cwd: join(import.meta.dirname, 'en') }).map((name) => read('en', name)),
);
const all = englishTexts();

/** A start may show these before anything else: no language leaves them in English. */
const AT_THE_START =
  /^(?:boot|common|auth|settings\.language|signupConvert\.benefit|phoneSignIn\.continue|consent\.(?:title|body$|choice))/;

test.each(OTHER_LOCALES)('%s has the texts of the start, and fits the English ones', (code) => {
  const texts = textsOf(code);
  // An empty text counts as missing too. Keys outside AT_THE_START may be absent from a language
  // without failing here.
  const missing = Object.keys(english).filter((key) => AT_THE_START.test(key) && !texts[key]);
  // `npm run translations` drops them.
  const unfit = Object.entries(texts).flatMap(([key, text]) =>
    misfit(text, all[key]) ? `${key}: ${text} (${misfit(text, all[key])})` : [],
  );
  // Both lists are compared at once, so a failure prints the missing keys and the unfit texts
  // together.
  expect({ missing, unfit }).toEqual({ missing: [], unfit: [] });
});

test('a signed document whose contents list nothing yet says the same to people of all languages', () => {
  // Takes the one sentence from English and from each other language. Whoever changes its
  // translation must change EMPTY_CONTENTS as well, or the new sentence is listed here.
  const sentences = [all, ...OTHER_LOCALES.map(textsOf)].map((texts) => texts.docTocEmpty);
  expect(sentences.filter((sentence) => !EMPTY_CONTENTS.includes(sentence!))).toEqual([]);
});

test('what can be put into a page is called the same in the page and in the menus over it', () => {
  const inPage = Object.entries(FRAME_STRINGS).filter(([key]) => key.startsWith('menus.'));
  // Without this, the next check would pass on an empty list if the keys no longer began with
  // "menus.".
  expect(inPage.length).toBeGreaterThan(0);
  expect(inPage.filter(([key, text]) => english[key] !== text)).toEqual([]);
});

test.each(OTHER_LOCALES)('what %s shows as an example of sending a file is read as that', (code) => {
  const shown = textsOf(code)['teammate.mine.placeholderSend'];
  // Takes what follows the first opening quote of any of these styles, up to the end, without the
  // closing one: a text ending in “Send it to Ann” gives "Send it to Ann". A text without quotes
  // gives no example, and then nothing is checked.
  const [, example] = /[“„”«「『"‘]\s*(.+?)\s*[”“»」』"’]?$/u.exec(shown ?? '') ?? [];
  if (example) expect(parseSendTo(example, [])).toMatchObject({ typed: expect.stringMatching(/./) });
});

test('the readers of pages have the languages of the windows', () => {
  // The order counts too, since toEqual compares lists place by place.
  expect(READER_LOCALES).toEqual(OTHER_LOCALES);
});

test('what the program says of its failures is said so in its code', () => {
  const cwd = join(ROOT, 'apps/desktop');
  const code = globSync(['{main,platform}/**/*.ts', 'app/core/service/*.ts'], { cwd, exclude: ['**/*.test.*'] })
    .map((path) => readFileSync(join(cwd, path), 'utf8'))
    .join('\n');
  // The code has an expression where the sentence has {n}, so the words on each side are looked
  // for on their own: "Wait {n} minutes" becomes "Wait " and " minutes".
  const pieces = SAID_SENTENCES.flatMap((sentence) => sentence.split('{n}'));
  expect(pieces.filter((piece) => !code.includes(piece))).toEqual([]);
});

test('every key that a screen names has an English text', () => {
  const app = join(import.meta.dirname, '..');
  const sources = globSync('**/*.{ts,tsx}', { cwd: app }).filter((path) => !path.includes('.test.'));
  // Only a key that is the whole single-quoted argument is found. In t('notifications.day.' + day)
  // the quote isn't followed by a bracket, so that beginning of a key is not taken for a key.
  const keys = sources.flatMap(
    (path) =>
      readFileSync(join(app, path), 'utf8').match(/(?<=\b(?:t|translateStandalone)\(')[\w.-]+(?=')/g) ?? [],
  );
  // Shows that the pattern still finds keys; with none found, the check below would pass without
  // testing anything.
  expect(keys).toContain('common.cancel');
  expect(keys.filter((key) => !english[key])).toEqual([]);
});

test('every English text comes with a file that names it, or waits translated for its screen', () => {
  const places = ['apps/desktop/app', 'apps/desktop/main', 'shared'].map((place) => join(ROOT, place));
  const named = places.flatMap((cwd) =>
    globSync('**/*.ts{,x}', { cwd, exclude: ['**/*.{test,bench}.*'] }).flatMap((path) =>
      Object.keys(textsNamedIn(readFileSync(join(cwd, path), 'utf8'))),
    ),
  );
  const reached = new Set(named);
  // Keys of the start are let off, even if no file names them.
  const alone = Object.keys(english).filter((key) => !reached.has(key) && !AT_THE_START.test(key));
  // Most often a key that is put together from parts: the part in front must be spelled out with its first dot.
  expect(alone).toEqual([]);
});

test('a file is given the texts of its keys, and of those that begin as it says', () => {
  const keysIn = (code: string): string[] => Object.keys(textsNamedIn(code)).sort();
  // Of these four dotted names only one is expected: 'untitled.page' and 'node.js' are quoted but
  // give no text, and common.close stands outside quotes.
  expect(keysIn(`t('untitled.page'); t("common.cancel") + 'node.js' + common.close`)).toEqual([
    'common.cancel',
  ]);
  const days = Object.keys(english).filter((key) => key.startsWith('notifications.day.'));
  // With fewer than two such keys, the next line could not show that a beginning brings in all the
  // keys that go on from it.
  expect(days.length).toBeGreaterThan(1);
  expect(keysIn("t('notifications.day.' + day)")).toEqual(days.sort());
  // A text may have a key that others go on from.
  const link = ['teammate.w3.send.link.failed', 'teammate.w3.send.link.failed.changed'];
  // The beginning has no dot at its end here, so the key that equals it is expected along with the
  // longer ones. Sorting puts it first, as a string comes before those that extend it.
  expect(keysIn('t(`teammate.w3.send.link.failed${').slice(0, 2)).toEqual(link);
});
