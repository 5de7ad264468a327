// The few texts that the main process shows by itself, from the app's own dictionaries.
import { readFileSync } from 'node:fs';
import { appLocaleFromTag } from '#shared/text/app-locale.ts';

/** The text in the language of a locale such as "pt-BR", else in English, else the key. */
export function mainString(locale: string, key: string): string {
  const language = appLocaleFromTag(locale);
  const own =
    /^[a-z]{2,3}(?:-[a-z]+)?$/.test(language) && language !== 'en' && textsOf(`main/${language}`)[key];
  return own || textsOf(`en/${key.split('.')[0]}`)[key] || key;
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
