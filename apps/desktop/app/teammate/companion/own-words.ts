// Words that an area of the teammate brings along: in the person's language, and in English until that is here.
import { useEffect, useMemo, useState } from 'react';
import { ENGLISH } from '../../core/words/english.ts';
import {
  type Dictionary,
  ensureLocaleLoaded,
  filled,
  TEAMMATE_PRODUCT,
  type TextParameters,
  type Translate,
  textUnder,
} from '../../core/words/translate.ts';

/** Takes a key below the area's own, or a whole one of the teammate. */
export type OwnTranslate = (key: string, parameters?: TextParameters) => string;

/** The app's own text comes first, where it has one. `begin` stands before each key of the area. */
export function ownT(begin: string, dictionary: Dictionary, appT?: Translate | null): OwnTranslate {
  return (short, given) => {
    const key = short.startsWith('teammate.') ? short : begin + short;
    const parameters = { product: TEAMMATE_PRODUCT.name, ...given };
    const text = appT?.(key, parameters);
    if (text && text !== key) return text;
    return filled(textUnder(dictionary, key) || textUnder(ENGLISH, key) || key, parameters);
  };
}

export function useOwnT(begin: string, locale: string, appT?: Translate): OwnTranslate {
  const [dictionary, setDictionary] = useState<Dictionary>(ENGLISH);
  useEffect(() => {
    let isWanted = true;
    void ensureLocaleLoaded(locale).then((loaded) => isWanted && setDictionary(loaded));
    return () => {
      isWanted = false;
    };
  }, [locale]);
  return useMemo(() => ownT(begin, dictionary, appT), [begin, dictionary, appT]);
}
