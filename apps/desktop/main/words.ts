// The few texts that the main process shows by itself, from the app's own dictionaries.
import { readFileSync } from 'node:fs';
import { saidKey } from '#shared/service/said.ts';
import { appLocaleFromTag } from '#shared/text/app-locale.ts';

/** The text in the language of a locale such as "pt-BR", else in English, else the key. */
export function mainString(locale: string, key: string): string {
  return textIn(locale, key) || textsOf(`en/${key.split('.')[0]}`)[key] || key;
}

/** For what stands in English in the code: the same sentence in the language of a locale, where that has it. */
export function saidIn(locale: string, sentence: string): string {
  const { key, n = '' } = saidKey(sentence);
  return textIn(locale, key)?.replace('{n}', n) || sentence;
}

function textIn(locale: string, key: string): string | undefined {
  const language = appLocaleFromTag(locale);
  const isOther = /^[a-z]{2,3}(?:-[a-z]+)?$/.test(language) && language !== 'en';
  return isOther ? textsOf(`main/${language}`)[key] : undefined;
}

const dictionaries = new Map<string, Record<string, string>>();

function textsOf(name: string): Record<string, string> {
  let texts = dictionaries.get(name);
  if (!texts) {
    try {
      texts = JSON.parse(readFileSync(new URL(`../app/i18n/${name}.json`, import.meta.url), 'utf8'));
    } catch {
      // A language without a dictionary reads English.
    }
    dictionaries.set(name, (texts ??= {}));
  }
  return texts;
}
