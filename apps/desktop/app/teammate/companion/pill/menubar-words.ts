// The words of the teammate's quiet mark, in the person's language, and in English until that is here.
import { useEffect, useMemo, useState } from 'react';
import { ENGLISH } from '../../../core/words/english.ts';
import {
  type Dictionary,
  ensureLocaleLoaded,
  filled,
  TEAMMATE_PRODUCT,
  type TextParameters,
  type Translate,
  textUnder,
} from '../../../core/words/translate.ts';

/** A key is "pill.label", or a whole one of the teammate. */
export type MenubarTranslate = (key: string, parameters?: TextParameters) => string;

/** Each language is read once; English takes the place of one that can't be. */
export function loadMenubarStrings(locale: string): Promise<Dictionary> {
  return ensureLocaleLoaded(locale);
}

/** The app's own text comes first, where it has one. */
export function menubarT(dictionary: Dictionary, appT?: Translate | null): MenubarTranslate {
  return (short, given) => {
    const key = short.startsWith('teammate.') ? short : `teammate.w3.menubar.${short}`;
    const parameters = { product: TEAMMATE_PRODUCT.name, ...given };
    const text = appT?.(key, parameters);
    if (text && text !== key) return text;
    return filled(textUnder(dictionary, key) || textUnder(ENGLISH, key) || key, parameters);
  };
}

export function useMenubarT(locale: string, appT?: Translate): MenubarTranslate {
  const [dictionary, setDictionary] = useState<Dictionary>(ENGLISH);
  useEffect(() => {
    let isWanted = true;
    void loadMenubarStrings(locale).then((loaded) => isWanted && setDictionary(loaded));
    return () => {
      isWanted = false;
    };
  }, [locale]);
  return useMemo(() => menubarT(dictionary, appT), [dictionary, appT]);
}
