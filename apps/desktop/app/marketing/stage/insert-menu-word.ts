// The words of a document's insert menu, by the keys of its rows and titles.
import { INSERT_MENU_STRINGS } from '#shared/frame/insert-menu-strings.ts';
import type { Translate } from '../../core/words/translate.ts';

const WORDS: Readonly<Record<string, string>> = INSERT_MENU_STRINGS;

export function insertMenuWord(t: Translate, name: string): string {
  const key = name in WORDS ? name : `toolDialogs.insertMenu.${name}`;
  return t(key, { defaultValue: WORDS[key] });
}
