// Whoever has another language than English asks for its texts in the head of the start page, beside the shell's code: the first
// picture is in that language, and no later than in English.
import type { Plugin, Rollup } from 'vite';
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
  return headScript(askForTexts, marks, appLocaleFromTag);
}

/** Finds the language as `detectLocale` does. `marks` has what the names of each language's files end with. */
function askForTexts(
  marks: Readonly<Record<string, string>>,
  localeOf: (tag: string | null | undefined) => string,
): void {
  const asked = new URLSearchParams(location.search).get('lang');
  const wanted = [asked?.toLowerCase(), localeOf(asked)];
  try {
    wanted.push(localStorage.getItem('veskarune_locale') ?? undefined);
    wanted.push(/(?:^|; *)veskarune_locale=([^;]*)/.exec(document.cookie)?.[1]);
  } catch {
    // Then the browser's own language says it.
  }
  wanted.push(localeOf(navigator.languages?.[0] ?? navigator.language));
  const code = wanted.find((one) => one === 'en' || (one && Object.hasOwn(marks, one)));
  for (const mark of marks[code ?? '']?.split(' ') ?? []) {
    const link = document.createElement('link');
    const href = `/assets/${code}-${mark}.json`;
    document.head.append(Object.assign(link, { rel: 'preload', as: 'fetch', crossOrigin: '', href }));
  }
}
