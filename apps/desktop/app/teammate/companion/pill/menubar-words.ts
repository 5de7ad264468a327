// The words of the teammate's quiet mark.
import { type Dictionary, ensureLocaleLoaded, type Translate } from '../../../core/words/translate.ts';
import { type OwnTranslate, ownT, useOwnT } from '../own-words.ts';

const BEGIN = 'teammate.w3.menubar.';

/** Each language is read once; English takes the place of one that can't be. */
export function loadMenubarStrings(locale: string): Promise<Dictionary> {
  return ensureLocaleLoaded(locale);
}

export function menubarT(dictionary: Dictionary, appT?: Translate | null): OwnTranslate {
  return ownT(BEGIN, dictionary, appT);
}

export function useMenubarT(locale: string, appT?: Translate): OwnTranslate {
  return useOwnT(BEGIN, locale, appT);
}
