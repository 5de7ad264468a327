// Finds a command of the page’s menus, or what stands in its bars, by typing, and runs it.
import { Check } from 'lucide-react';
import { type ReactNode, useMemo, useState } from 'react';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { PickPanel } from '../find/pick-panel.tsx';
import { barItems } from './bar-items.ts';
import { isSwitchedOn, runMenuItem, searchMenus } from './menu-item.ts';
import { openMenus } from './open-menus.ts';
import { useMenuItems } from './use-menu-items.ts';

const RECENT_KEY = 'lx_recent_menu_items';
const MOST_RECENT = 9;

export function MenuSearch({ onClose }: { onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const menus = useMenuItems();
  // The bar items are worked out from the menu items and joined behind them, so both are searched
  // as one list, and it is rebuilt when `menus` changes.
  const items = useMemo(() => [...menus, ...barItems(menus)], [menus]);
  const deps = useStore(openMenus, (open) => open?.deps);
  // Read once, as the search opens. A pick is written to storage but not to this state, so the
  // order holds still until the next opening.
  const [recent] = useState(readRecent);
  const find = (query: string) => {
    const found = searchMenus(items, query, recent);
    // Who comes for the first time sees what there is.
    const isFresh = !query.trim() && !found.length;
    // Disabled commands go before the cut, so they take none of the nine places. A typed query
    // without a match skips this and stays empty.
    return isFresh ? items.filter(({ disabled }) => !disabled).slice(0, MOST_RECENT) : found;
  };
  return (
    <PickPanel
      label={t('menus.search')}
      placeholder={t('menus.placeholder')}
      testId="menu-search"
      find={find}
      keyOf={(item) => item.id}
      row={(item) => (
        <>
          <span className="qo-name">
            {item.label}
            {isSwitchedOn(item) && <Check size={15} className="qo-on" aria-label={t('menus.isOn')} />}
          </span>
          <span className="qo-place">{item.path.join(' › ')}</span>
        </>
      )}
      empty={(query) => t('menus.none', { query })}
      onPick={(item) => {
        // The picked id moves to the front without a duplicate: picking b from a, b, c keeps b, a,
        // c. With nine others kept, the last one falls out.
        keepRecent([item.id, ...recent.filter((id) => id !== item.id)].slice(0, MOST_RECENT));
        if (deps) runMenuItem(item, deps);
      }}
      onClose={onClose}
    />
  );
}

function readRecent(): string[] {
  try {
    // A missing entry reads as an empty list. What is stored may have any shape, so anything but
    // an array is dropped, and so are entries that aren't strings.
    const kept: unknown = JSON.parse(localStorage.getItem(RECENT_KEY) ?? '[]');
    return Array.isArray(kept) ? kept.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function keepRecent(ids: string[]): void {
  try {
    // Writing throws when storage is full or refused, and that must not stop the picked command,
    // which runs after this.
    localStorage.setItem(RECENT_KEY, JSON.stringify(ids));
  } catch {
    // They are forgotten with the window.
  }
}
