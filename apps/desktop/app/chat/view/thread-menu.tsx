// What can be done with a conversation: a small menu where it was asked for.
import { Pencil, Pin, Trash2 } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { displayFaceMode } from '../../core/kit/type/stream-theme.ts';
import { useTranslation } from '../../core/words/provider.tsx';

export type ThreadAction = 'rename' | 'pin' | 'delete';

export interface ThreadMenuProps {
  /** Where the pointer is. */
  at: { x: number; y: number };
  isPinned: boolean;
  onAction(action: ThreadAction): void;
  onClose(): void;
}

/**
 * These two don't set the size of the menu but hold it inside the window. In one 800 high, a click
 * at 760 puts the top at 650; in one 120 high it would be -30 and becomes 0. With more rows the
 * height has to grow too.
 */
const HEIGHT = 150;
const WIDTH = 190;

export function PinIcon({ size = 14 }: { size?: number }): ReactNode {
  return <Pin size={size} strokeWidth={1.8} aria-hidden="true" />;
}

export function ThreadMenu({ at, isPinned, onAction, onClose }: ThreadMenuProps): ReactNode {
  const { t, locale } = useTranslation();
  const menu = useRef<HTMLDivElement>(null);
  // Runs once for each opening, before the menu is painted, so the keys work in it from the start.
  useLayoutEffect(() => {
    const before = document.activeElement;
    const frame = menu.current;
    frame?.querySelector('button')?.focus({ preventScroll: true });
    return () => {
      // Focus goes back just when it is still in the menu or nowhere. If something else has taken
      // it in the meantime, it is left there.
      const isHeld = frame?.contains(document.activeElement) || document.activeElement === document.body;
      if (isHeld && before instanceof HTMLElement) before.focus({ preventScroll: true });
    };
  }, []);
  const move = (event: KeyboardEvent) => {
    const rows = [...menu.current!.querySelectorAll('button')];
    const place = rows.indexOf(document.activeElement as HTMLButtonElement);
    // From the last of three rows ArrowDown gives 3, and 3 % 3 is 0, the first. From the first
    // ArrowUp gives -1, which `at` counts from the end. Other keys give undefined here.
    const next = { ArrowDown: place + 1, ArrowUp: place - 1, Home: 0, End: rows.length - 1 }[event.key];
    if (next !== undefined) rows.at(next % rows.length)?.focus();
    else if (event.key === 'Escape' || event.key === 'Tab') onClose();
    else return;
    // Reached just by the keys dealt with above; Enter and Space have returned before and still
    // press the focused row. React events bubble through a portal to the component's parents, so
    // without the stop an Escape would reach them too.
    event.preventDefault();
    event.stopPropagation();
  };
  const row = (action: ThreadAction, icon: ReactNode, label: string) => (
    <button
      type="button"
      role="menuitem"
      className="ds-menu-row"
      data-testid={`thread-${action}`}
      data-danger={action === 'delete' || undefined}
      onClick={() => {
        // Closing first doesn't lose the conversation: the list's `onAction` still holds the menu
        // state of the render it was made in.
        onClose();
        onAction(action);
      }}
    >
      {icon}
      {label}
    </button>
  );
  // Lies directly under the body, so no scrolling or clipping box around the list can cut it off.
  return createPortal(
    <div className="gss-root cht-menu-root" data-display={displayFaceMode(locale)}>
      <div
        className="cht-menu-ground"
        onPointerDown={(event) => event.target === event.currentTarget && onClose()}
        onContextMenu={(event) => {
          // A second right click closes the menu and doesn't bring up the window's own.
          event.preventDefault();
          onClose();
        }}
      >
        <div
          ref={menu}
          className="ds-menu cht-menu"
          role="menu"
          aria-label={t('chat.menu.label')}
          style={{
            left: Math.max(0, Math.min(at.x, innerWidth - WIDTH)),
            top: Math.max(0, Math.min(at.y, innerHeight - HEIGHT)),
          }}
          onKeyDown={move}
        >
          {row('rename', <Pencil size={16} aria-hidden="true" />, t('chat.menu.rename'))}
          {row('pin', <PinIcon size={16} />, t(isPinned ? 'chat.menu.unpin' : 'chat.menu.pin'))}
          {row('delete', <Trash2 size={16} aria-hidden="true" />, t('chat.menu.delete'))}
        </div>
      </div>
    </div>,
    document.body,
  );
}
