// What the insert toolbar offers beside the page's own commands. The menus and their search have it, too.
import { createStore } from '../../core/store.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { MenuItem } from './menu-item.ts';

export interface OwnInsert {
  /** `menus.NAME.words` finds it, too. */
  name: string;
  /** Its text's key. */
  label: string;
  call(): void;
}

/** Filled in by the toolbar while it is there. */
export const ownInserts = createStore<readonly OwnInsert[]>([]);

/** The last part of the insert menu. */
const PART = 1000;

export function ownInsertItems(t: Translate, inserts: readonly OwnInsert[]): MenuItem[] {
  return inserts.map(({ name, label, call }) => ({
    id: `insert.own.${name}`,
    label: t(label),
    path: [t('menus.menu.insert'), t('menus.menu.more')],
    keywords: t(`menus.${name}.words`, { defaultValue: ' ' }),
    menu: 'insert',
    part: PART,
    run: { call },
  }));
}
