// The list of keyboard shortcuts. "?" opens it, and Control or Command with "/", wherever the person is.
import { type ReactNode, Suspense, useCallback, useEffect, useState } from 'react';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { isDialogOpen } from '../../core/kit/dialogs/keyboard-place.ts';
import { OPEN_SHORTCUTS_EVENT } from '../../core/window-events.ts';
import { onFrameReport } from '../reports/frame-reports.ts';

const ShortcutsSheet = lazyNamed(() => import('./shortcuts-list.tsx'), 'ShortcutsSheet');

type KeyPress = Pick<KeyboardEvent, 'key' | 'metaKey' | 'ctrlKey' | 'altKey'>;

const TYPED_INTO = 'input, textarea, select';

/**
 * "?" is refused where it may be part of the typing, while "/" with Control or Command opens the
 * sheet even from a text field. Alt refuses both.
 */
export function isShortcutSheetKey(event: KeyPress, target: EventTarget | null): boolean {
  const hasCommand = event.metaKey || event.ctrlKey;
  if (event.altKey) return false;
  if (event.key === '/') return hasCommand;
  if (event.key !== '?' || hasCommand) return false;
  // The target may be the window or the document, which has no `matches`. The optional calls then
  // count it as not typed into.
  const el = target as Partial<HTMLElement> | null;
  return !el?.matches?.(TYPED_INTO) && !el?.isContentEditable;
}

/** The sheet while it is open. */
export function useShortcutsSheet(): ReactNode {
  const [isOpen, setOpen] = useState(false);
  const close = useCallback(() => setOpen(false), []);
  useEffect(() => {
    const open = () => setOpen(true);
    const onKey = (event: KeyboardEvent) => {
      // At the window, the target of a key pressed in a shadow tree is the tree's host. The first
      // entry of the path is the innermost element that may be seen, such as the field itself.
      if (!isShortcutSheetKey(event, event.composedPath()[0] ?? event.target)) return;
      // Asked before `preventDefault`, so that an open dialog still gets the key with its usual
      // effect.
      if (isDialogOpen()) return;
      event.preventDefault();
      open();
    };
    window.addEventListener(OPEN_SHORTCUTS_EVENT, open);
    window.addEventListener('keydown', onKey);
    const endReports = onFrameReport('shortcuts:open', open);
    return () => {
      window.removeEventListener(OPEN_SHORTCUTS_EVENT, open);
      window.removeEventListener('keydown', onKey);
      endReports();
    };
  }, []);
  return <Suspense fallback={null}>{isOpen && <ShortcutsSheet onClose={close} />}</Suspense>;
}
