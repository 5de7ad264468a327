// Opens the search of the menus: Alt and "/", the page itself, or a button. It comes with its first opening.
import { type ReactNode, Suspense, useCallback, useEffect, useState } from 'react';
import { isMenuSearchKey } from '#shared/frame/typed-keys.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { onDocUi } from '../reports/frame-reports.ts';
import { openSearch } from '../view/typed-after-enter.ts';

const MenuSearch = lazyNamed(() => import('./menu-search.tsx'), 'MenuSearch');

export interface DocMenuSearch {
  open(): void;
  /** The search while it is open. */
  element: ReactNode;
}

export function useDocMenuSearch(isActive: boolean): DocMenuSearch {
  const [isOpen, setOpen] = useState(false);
  const open = useCallback(() => openSearch(() => setOpen(true)), []);
  const close = useCallback(() => setOpen(false), []);
  useEffect(() => {
    if (!isActive) return;
    const onKey = (event: KeyboardEvent) => {
      if (!isMenuSearchKey(event)) return;
      event.preventDefault();
      // A dialog keeps the keyboard until it is closed.
      if (!isDialogOpen()) open();
    };
    window.addEventListener('keydown', onKey);
    const endMessages = onDocUi((message) => {
      if (message.open === 'menus') setOpen(true);
    });
    return () => {
      window.removeEventListener('keydown', onKey);
      endMessages();
      close();
    };
  }, [isActive, open, close]);
  const element = isOpen && isActive && (
    <Suspense>
      <MenuSearch onClose={close} />
    </Suspense>
  );
  return { open, element };
}
