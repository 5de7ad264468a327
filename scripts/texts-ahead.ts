// Whoever has another language than English asks for its texts in the head of the start page, beside the shell's code: the first
// picture is in that language, and no later than in English.
import type { Plugin, Rollup } from 'vite';
import { findLocale, storedLocale } from '../apps/desktop/app/core/words/find-locale.ts';
import { isSupportedLocale } from '../apps/desktop/app/core/words/locales.ts';
import { appLocaleFromTag } from '../shared/text/app-locale.ts';
import { headScript } from './head-script.ts';

export function textsAhead(): Plugin {
  return {
    name: 'texts-ahead',
    transformIndexHtml: {
      order: 'post',
      handler: (html, { bundle }) => html.replace(/(?=<link\b)/, () => askForTextsOf(bundle)),
    },
  };
}

/** The script for a start page. */
export function askForTextsOf(bundle: Rollup.OutputBundle = {}): string {
  const marks: Record<string, string> = {};
  for (const { type, fileName } of Object.values(bundle)) {
    const [, code, mark] = /^assets\/([a-z-]+)-([\w-]{8})\.json$/.exec(fileName) ?? [];
    if (type === 'asset' && mark && isSupportedLocale(code))
      marks[code] = marks[code] ? `${marks[code]} ${mark}` : mark;
  }
  return headScript(askForTexts, marks, findLocale, appLocaleFromTag, storedLocale);
}

/** `marks` has what the names of each language's files end with. */
function askForTexts(
  marks: Readonly<Record<string, string>>,
  find: typeof findLocale,
  ...given: [Parameters<typeof findLocale>[1], Parameters<typeof findLocale>[2]]
): void {
  const code = find((one) => one === 'en' || (!!one && Object.hasOwn(marks, one)), ...given);
  for (const mark of marks[code]?.split(' ') ?? []) {
    const link = document.createElement('link');
    const href = `/assets/${code}-${mark}.json`;
    // The language says whose texts these are: `core/words/translate.ts` finds them by it.
    const what = { rel: 'preload', as: 'fetch', crossOrigin: '', hreflang: code, href };
    document.head.append(Object.assign(link, what));
  }
}
