// The menu of one slide in the rail.
import { type KeyboardEvent, type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { goBackTo, keyboardPlace } from '../../core/kit/dialogs/keyboard-place.ts';
import { type PopupPoint, useClampedToViewport } from './clamped-popup.ts';

export interface SlideMenuProps {
  label: string;
  at: PopupPoint;
  onClose(): void;
  children: ReactNode;
}

export function SlideMenu({ label, at, onClose, children }: SlideMenuProps): ReactNode {
  const [menu, setMenu] = useState<HTMLDivElement | null>(null);
  const place = useClampedToViewport(at, menu);
  const isPlaced = place !== null;
  useEffect(() => {
    if (isPlaced) menuItems(menu)[0]?.focus({ preventScroll: true });
  }, [menu, isPlaced]);
  useOutsidePress(menu, onClose);
  const [before] = useState(keyboardPlace);
  useEffect(() => () => goBackTo(before), [before]);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const leaves = event.key === 'Tab' || event.key === 'Escape';
    if (!leaves) {
      moveInSlideMenu(event, menuItems(menu));
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    onClose();
  };
  return createPortal(
    <div
      ref={setMenu}
      className="ds-menu dk-menu"
      role="menu"
      tabIndex={-1}
      aria-label={label}
      data-testid="slide-menu"
      style={{ ...(place ?? { left: 0, top: 0 }), visibility: place ? undefined : 'hidden' }}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      {children}
    </div>,
    document.body,
  );
}

export interface RailMenuItemProps {
  label: string;
  icon: ReactNode;
  danger?: boolean;
  onClick(): void;
}

export function RailMenuItem({ label, icon, danger, onClick }: RailMenuItemProps): ReactNode {
  return (
    <button
      type="button"
      role="menuitem"
      className="ds-menu-row"
      data-danger={danger || undefined}
      onClick={onClick}
    >
      {icon}
      <span className="dk-cut">{label}</span>
    </button>
  );
}

/** The arrow keys, Home and End go through the items and around. */
export function moveInSlideMenu(
  event: Pick<KeyboardEvent, 'key' | 'preventDefault' | 'stopPropagation'>,
  items: readonly HTMLElement[],
): void {
  if (!items.length) return;
  const now = items.indexOf(document.activeElement as HTMLElement);
  const last = items.length - 1;
  const next = {
    ArrowDown: now === last ? 0 : now + 1,
    ArrowUp: now <= 0 ? last : now - 1,
    Home: 0,
    End: last,
  }[event.key];
  if (next === undefined) return;
  event.preventDefault();
  event.stopPropagation();
  items[next]!.focus({ preventScroll: true });
}

/** A press anywhere else closes what floats, as does one into the page. */
export function useOutsidePress(popup: HTMLElement | null, onClose: () => void): void {
  useEffect(() => {
    if (!popup) return;
    const press = (event: Event) => {
      if (!event.composedPath().includes(popup)) onClose();
    };
    // The page is another document: a press there takes the focus out of this window.
    const leave = () => document.activeElement instanceof HTMLIFrameElement && onClose();
    window.addEventListener('pointerdown', press, true);
    window.addEventListener('blur', leave);
    return () => {
      window.removeEventListener('pointerdown', press, true);
      window.removeEventListener('blur', leave);
    };
  }, [popup, onClose]);
}

function menuItems(menu: HTMLElement | null): HTMLElement[] {
  return [...(menu?.querySelectorAll<HTMLElement>('[role="menuitem"]') ?? [])];
}
