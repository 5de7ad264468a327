// The texts of the first run. It speaks the app's languages, and more where it has a file of its own for one.
import { useEffect, useMemo, useState } from 'react';
import { ENGLISH } from '../../core/words/english.ts';
import {
  type Dictionary,
  filled,
  type TextParameters,
  type Translate,
  textUnder,
} from '../../core/words/translate.ts';

export interface Ot {
  (key: string, parameters?: TextParameters): string;
  /** False while the language's texts are on their way. */
  ready: boolean;
}

const LOADERS = new Map(
  Object.entries(import.meta.glob<Dictionary>('../../i18n/tmo/*.json', { import: 'default' })).map(
    ([path, load]) => [path.slice(path.lastIndexOf('/') + 1, -'.json'.length), load],
  ),
);

/** For the life of the page. */
const loaded = new Map<string, Dictionary>();

/** `outer` is the app's own translator, which is asked first. */
export function makeOt(language: string, outer?: Translate | null): Ot {
  const ot = (key: string, parameters?: TextParameters): string => {
    const own = textUnder(loaded.get(language), key);
    const said = outer?.(key, parameters);
    // The app reads English where it has nothing better.
    const isBetter =
      said && said !== key && !(own && said === filled(textUnder(ENGLISH, key) ?? '', parameters));
    return isBetter ? said : filled(own ?? textUnder(ENGLISH, key) ?? key, parameters);
  };
  return Object.assign(ot, { ready: loaded.has(language) || !LOADERS.has(language) });
}

export function useOt(locale: string, outer?: Translate | null): Ot {
  const language = langOf(locale);
  const [arrivals, setArrivals] = useState(0);
  useEffect(() => {
    const load = LOADERS.get(language);
    if (!load || loaded.has(language)) return;
    let isShown = true;
    load().then(
      (texts) => {
        loaded.set(language, texts);
        if (isShown) setArrivals((count) => count + 1);
      },
      () => {
        // English goes on.
      },
    );
    return () => {
      isShown = false;
    };
  }, [language]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each arrival is another dictionary.
  return useMemo(() => makeOt(language, outer), [language, outer, arrivals]);
}

/** "pt-BR" has the texts of "pt", unless it has its own. */
function langOf(locale: string): string {
  const code = locale.toLowerCase();
  return LOADERS.has(code) ? code : code.split(/[-_]/)[0]!;
}
