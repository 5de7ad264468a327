// What every language must hold, and how its texts must fit the English ones.
import { globSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { SUPPORTED_LANGUAGES } from '../core/words/locales.ts';

type Texts = Record<string, string>;

const read = (...path: string[]): Texts => JSON.parse(readFileSync(join(import.meta.dirname, ...path), 'utf8'));
const english: Texts = Object.assign(
  {},
  ...readdirSync(join(import.meta.dirname, 'en')).map((name) => read('en', name)),
);
const others = SUPPORTED_LANGUAGES.map(({ code }) => code).filter((code) => code !== 'en');

/** A start may show these before anything else: no language leaves them in English. */
const AT_THE_START = /^(?:boot|common|auth|settings\.language)/;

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
