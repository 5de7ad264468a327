// Finds a command of the document's menus by typing, and runs it. Alt and "/" open it.
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { useTranslation } from '../../core/words/provider.tsx';
import { PickPanel } from '../find/pick-panel.tsx';
import { onDocUi } from '../reports/frame-reports.ts';
import { type MenuDeps, type MenuItem, runMenuItem, searchMenus } from './menu-item.ts';

export interface MenuSearchDeps extends MenuDeps {
  items: readonly MenuItem[];
}

export interface DocMenuSearch {
  open(): void;
  /** The search while it is open. */
  element: ReactNode;
}

export function useDocMenuSearch(isActive: boolean, deps: MenuSearchDeps | null): DocMenuSearch {
  const [isOpen, setOpen] = useState(false);
  const open = useCallback(() => setOpen(true), []);
  const close = useCallback(() => setOpen(false), []);
  useEffect(() => {
    if (!isActive) return;
    const onKey = (event: KeyboardEvent) => {
      const hasOthers = event.metaKey || event.ctrlKey || event.shiftKey;
      if (event.code !== 'Slash' || !event.altKey || hasOthers) return;
      event.preventDefault();
      // A dialog keeps the keyboard until it is closed.
      if (!document.querySelector('[aria-modal="true"]')) open();
    };
    window.addEventListener('keydown', onKey);
    const endMessages = onDocUi((message) => {
      if (message.open === 'menus') open();
    });
    return () => {
      window.removeEventListener('keydown', onKey);
      endMessages();
      close();
    };
  }, [isActive, open, close]);
  const isShown = isOpen && isActive && deps !== null;
  return { open, element: isShown ? <MenuSearch deps={deps} onClose={close} /> : null };
}

const RECENT_KEY = 'lx_recent_menu_items';
const MOST_RECENT = 9;

export function MenuSearch({ deps, onClose }: { deps: MenuSearchDeps; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const [recent] = useState(readRecent);
  const find = (query: string) => {
    const found = searchMenus(deps.items, query, recent);
    // Who comes for the first time sees what there is.
    const isFresh = !query.trim() && !found.length;
    return isFresh ? deps.items.filter(({ disabled }) => !disabled).slice(0, MOST_RECENT) : found;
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
          <span className="qo-name">{item.label}</span>
          <span className="qo-place">{item.path.join(' › ')}</span>
        </>
      )}
      empty={(query) => t('menus.none', { query })}
      onPick={(item) => {
        keepRecent([item.id, ...recent.filter((id) => id !== item.id)].slice(0, MOST_RECENT));
        runMenuItem(item, deps);
      }}
      onClose={onClose}
    />
  );
}

function readRecent(): string[] {
  try {
    const kept: unknown = JSON.parse(localStorage.getItem(RECENT_KEY) ?? '[]');
    return Array.isArray(kept) ? kept.filter((id) => typeof id === 'string') : [];
  } catch {
    return [];
  }
}

function keepRecent(ids: string[]): void {
  try {
    localStorage.setItem(RECENT_KEY, JSON.stringify(ids));
  } catch {
    // They are forgotten with the window.
  }
}
