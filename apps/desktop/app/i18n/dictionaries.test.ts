// What every language must hold, and how its texts must fit the English ones.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ROOT } from '../../../../scripts/folders.ts';
import { textsNamedIn } from '../../../../scripts/texts-with-code.ts';
import { LOCALES } from '../core/words/locales.ts';

type Texts = Record<string, string>;

const read = (...path: string[]): Texts => JSON.parse(readFileSync(join(import.meta.dirname, ...path), 'utf8'));
const english: Texts = Object.assign(
  {},
  ...globSync('**/*.json', { cwd: join(import.meta.dirname, 'en') }).map((name) => read('en', name)),
);
const others = LOCALES.filter((code) => code !== 'en');

/** A start may show these before anything else: no language leaves them in English. */
const AT_THE_START =
  /^(?:boot|common|auth|settings\.language|signupConvert\.benefit|phoneSignIn\.continue|consent\.(?:title|body$|choice))/;

const placeholders = (text = ''): string[] => (text.match(/\{\w+\}/g) ?? []).sort();

test.each(others)('%s has the texts of the start, and fills the same gaps as English', (code) => {
  const texts = read('main', `${code}.json`);
  const missing = Object.keys(english).filter((key) => AT_THE_START.test(key) && !texts[key]);
  const unfit = Object.entries(texts).filter(
    ([key, text]) => !english[key] || placeholders(text).join() !== placeholders(english[key]).join(),
  );
  expect({ missing, unfit }).toEqual({ missing: [], unfit: [] });
});

test('every key that a screen names has an English text', () => {
  const app = join(import.meta.dirname, '..');
  const sources = globSync('**/*.{ts,tsx}', { cwd: app }).filter((path) => !path.includes('.test.'));
  const keys = sources.flatMap(
    (path) =>
      readFileSync(join(app, path), 'utf8').match(/(?<=\b(?:t|translateStandalone)\(')[\w.-]+(?=')/g) ?? [],
  );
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
  const alone = Object.keys(english).filter((key) => !reached.has(key) && !AT_THE_START.test(key));
  // Most often a key that is put together from parts: the part in front must be spelled out with its first dot.
  expect(alone).toEqual([]);
});

test('a file is given the texts of its keys, and of those that begin as it says', () => {
  const keysIn = (code: string): string[] => Object.keys(textsNamedIn(code)).sort();
  expect(keysIn(`t('untitled.page'); t("common.cancel") + 'node.js' + common.close`)).toEqual([
    'common.cancel',
  ]);
  const days = Object.keys(english).filter((key) => key.startsWith('notifications.day.'));
  expect(days.length).toBeGreaterThan(1);
  expect(keysIn("t('notifications.day.' + day)")).toEqual(days.sort());
  // A text may have a key that others go on from.
  const link = ['teammate.w3.send.link.failed', 'teammate.w3.send.link.failed.changed'];
  expect(keysIn('t(`teammate.w3.send.link.failed${').slice(0, 2)).toEqual(link);
});
