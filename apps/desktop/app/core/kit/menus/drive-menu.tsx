// The one menu of the drive: a popover beside its anchor, or a sheet from the bottom edge on a phone. Arrow keys move
// between rows, the forward arrow opens a submenu, the back arrow and Escape close it.

import { Check, ChevronRight } from 'lucide-react';
import {
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { goBackTo, keyboardPlace } from '../dialogs/keyboard-place.ts';
import { usePhone } from '../use-phone.ts';
import './drive-menu.css';
import { type MenuAnchor, type MenuPlace, placeMenu } from './menu-placement.ts';
import { applyMenuFilter, type DriveMenuItem, flattenForSheet } from './menu-rows.ts';

interface MenuProps {
  items: DriveMenuItem[];
  anchor: MenuAnchor;
  onClose(): void;
  label?: string;
  footer?: ReactNode;
}

export interface DriveMenuHandle {
  openAt(items: DriveMenuItem[], anchor: MenuAnchor, label?: string, footer?: ReactNode): void;
  close(): void;
  /** The menu to draw, or null. */
  node: ReactNode;
  isOpen: boolean;
  isOpenFor(element: Element | null): boolean;
}

/** One menu at a time: opening another replaces it, afresh. */
export function useDriveMenu(): DriveMenuHandle {
  // `opening` becomes the menu's React key. Opening over menu 1 gives 2, so React drops the old
  // DriveMenu with its query, place and remembered focus instead of feeding it new rows.
  const [menu, setMenu] = useState<(Omit<MenuProps, 'onClose'> & { opening: number }) | null>(null);
  const close = useCallback(() => setMenu(null), []);
  const openAt = useCallback<DriveMenuHandle['openAt']>((items, anchor, label, footer) => {
    setMenu((before) => ({ items, anchor, label, footer, opening: (before?.opening ?? 0) + 1 }));
  }, []);
  return useMemo(
    () => ({
      openAt,
      close,
      node: menu && <DriveMenu key={menu.opening} {...menu} onClose={close} />,
      isOpen: menu !== null,
      // Either element of the anchor counts. With no menu open the list holds two undefined
      // values, which no element equals.
      isOpenFor: (element) => element !== null && [menu?.anchor.el, menu?.anchor.trigger].includes(element),
    }),
    [menu, openAt, close],
  );
}

/**
 * Draws the rows into the body, outside the caller's layout, though React still passes their
 * events up to the caller's components. A popover goes through two passes: hidden and unplaced so
 * that it can be measured, then at the place `placeMenu` gives, where its first row takes focus. A
 * sheet has no computed place and skips the second pass.
 */
export function DriveMenu({ items, anchor, onClose, label, footer }: MenuProps): ReactNode {
  const frame = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<MenuPlace | null>(null);
  const [query, setQuery] = useState('');
  const isSheet = usePhone();
  // Flattening comes first, so on a phone the query runs over the flattened rows.
  const rows = applyMenuFilter(isSheet ? flattenForSheet(items) : items, query);

  // While it is drawn for the first time, nothing in it has taken the keyboard yet.
  const [from] = useState(keyboardPlace);
  useLayoutEffect(() => {
    // Held in a constant because the ref may already be empty when the cleanup runs.
    const menu = frame.current!;
    return () => goBackTo(from, menu);
  }, [from]);
  // A layout effect runs before the browser paints, so the unplaced menu is never seen. Typing in
  // the filter doesn't measure again: the menu keeps its place while its rows get fewer.
  useLayoutEffect(() => {
    const menu = frame.current!;
    const size = { width: menu.offsetWidth, height: menu.offsetHeight };
    if (!isSheet) setPlace(placeMenu(size, { width: innerWidth, height: innerHeight }, anchor));
  }, [anchor, isSheet]);
  // Waits for the place, since a popover is hidden until it has one.
  useFirstRow(frame, isSheet || place !== null);

  return createPortal(
    <div
      className="dm-ground"
      data-sheet={isSheet || undefined}
      // A finger's tap ends here: it would go on to press what lies below.
      onPointerDown={(event) =>
        event.target === event.currentTarget && event.pointerType !== 'touch' && onClose()
      }
      onClick={(event) => event.target === event.currentTarget && onClose()}
      onContextMenu={(event) => {
        // Keeps the browser's own menu away. The event bubbles, so a right click on a row closes
        // the menu as well as one beside it.
        event.preventDefault();
        onClose();
      }}
    >
      <div
        ref={frame}
        className="ds-menu dm-menu"
        role="menu"
        aria-label={label}
        data-testid="drive-menu"
        style={
          isSheet
            ? undefined
            : {
                left: place?.left,
                top: place?.top,
                maxHeight: anchor.margin && innerHeight - 2 * anchor.margin,
                transformOrigin: place?.origin,
                visibility: place ? undefined : 'hidden',
              }
        }
        onKeyDown={(event) => moveInMenu(event, onClose)}
      >
        {rows.map((row, index) => (
          <MenuRow key={row.id ?? index} row={row} query={query} setQuery={setQuery} onClose={onClose} />
        ))}
        {footer && <div className="dm-footer">{footer}</div>}
      </div>
    </div>,
    document.body,
  );
}

/** The small lozenge after a row's label. */
export function MenuBadge({ text }: { text: string }): ReactNode {
  return (
    <>
      {/* Read out, it is a word of its own. */ ' '}
      <span className="dm-badge">{text}</span>
    </>
  );
}

interface RowProps {
  row: DriveMenuItem;
  query: string;
  setQuery(query: string): void;
  onClose(): void;
}

/**
 * The first kind that applies decides, and the rest of the row is ignored: a separator with a
 * label is still just a line. A row of none of these kinds becomes a button.
 */
function MenuRow({ row, query, setQuery, onClose }: RowProps): ReactNode {
  if (row.separator) return <hr className="ds-menu-line" />;
  if (row.header) return <div className="dm-header">{row.header}</div>;
  if (row.banner) return <div className="dm-banner">{row.banner}</div>;
  if (row.note) return <div className="dm-note">{row.label}</div>;
  if (row.filter) {
    return (
      <input
        className="ds-field dm-filter"
        placeholder={row.filter.placeholder}
        aria-label={row.filter.placeholder}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
      />
    );
  }
  return <ChoiceRow row={row} onClose={onClose} />;
}

/**
 * A row may have an action, a submenu or both. Pointing at it opens the submenu and leaving closes
 * it; a click prefers the action, while the keys handled below prefer the submenu.
 */
function ChoiceRow({ row, onClose }: Pick<RowProps, 'row' | 'onClose'>): ReactNode {
  const [open, setOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const hasMore = Boolean(row.submenu?.length);
  const closeSubmenu = (): void => {
    setOpen(false);
    // The focused row vanishes with the submenu, so focus would otherwise be lost and the arrow
    // keys with it.
    button.current?.focus();
  };
  const choose = (): void => {
    if (row.onSelect || !hasMore) {
      // Closing comes first: if the action opens another menu through the same handle, a later
      // close would wipe it out again. A row with neither action nor submenu just closes.
      onClose();
      row.onSelect?.();
    } else {
      setOpen(true);
    }
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    const forward = document.documentElement.dir === 'rtl' ? 'ArrowLeft' : 'ArrowRight';
    if (!hasMore || ![forward, 'Enter', ' '].includes(event.key)) return;
    // Without this, Enter or Space would also click the button, and a row with an action would run
    // it.
    event.preventDefault();
    event.stopPropagation();
    setOpen(true);
  };
  return (
    <div
      className="dm-choice"
      onPointerEnter={() => hasMore && setOpen(true)}
      onPointerLeave={() => setOpen(false)}
    >
      <button
        ref={button}
        type="button"
        className="ds-menu-row"
        {...row.marks}
        role={row.radio ? 'menuitemradio' : row.checked === undefined ? 'menuitem' : 'menuitemcheckbox'}
        aria-checked={row.checked}
        aria-haspopup={hasMore ? 'menu' : undefined}
        aria-expanded={hasMore ? open : undefined}
        data-testid={row.id && `menu-${row.id}`}
        data-danger={row.danger || undefined}
        data-indent={row.indent || undefined}
        disabled={row.disabled}
        onClick={choose}
        onKeyDown={onKeyDown}
      >
        {row.icon && <span className="dm-icon">{row.icon}</span>}
        <span className="dm-label">
          {row.label}
          {row.badge && <MenuBadge text={row.badge} />}
          {row.hint && <span className="dm-hint">{row.hint}</span>}
        </span>
        {row.checked && <Check size={16} aria-hidden="true" />}
        {hasMore && <ChevronRight className="dm-more" size={16} aria-hidden="true" />}
      </button>
      {open && <Submenu rows={row.submenu!} beside={button.current!} onBack={closeSubmenu} onClose={onClose} />}
    </div>
  );
}

/**
 * Opens beside its row and has the same rows as the menu, so submenus can nest. `onBack` closes
 * this level alone, `onClose` the whole menu.
 */
function Submenu(props: {
  rows: DriveMenuItem[];
  beside: Element;
  onBack(): void;
  onClose(): void;
}): ReactNode {
  const frame = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<{ left: number; top: number } | null>(null);
  useLayoutEffect(() => {
    const menu = frame.current!;
    const row = props.beside.getBoundingClientRect();
    const hasRoomBefore = row.left > menu.offsetWidth;
    const hasRoomAfter = row.right + menu.offsetWidth < innerWidth;
    // Reading from left to right it goes after the row if it fits there, else before it. From
    // right to left it goes before the row if it fits, else after it.
    const after = document.documentElement.dir === 'rtl' ? !hasRoomBefore : hasRoomAfter;
    // Counted from the row, with 4px of overlap. A row 200 wide and a submenu 240 wide give left
    // 196 after it or -236 before it. In a window 800 high, a row at 700 with a submenu 200 high
    // gives 800 - 8 - 700 - 200 = -108, so the submenu moves up and ends 8px above the edge.
    setPlace({
      left: after ? row.width - 4 : -menu.offsetWidth + 4,
      top: Math.min(-5, innerHeight - 8 - row.top - menu.offsetHeight),
    });
  }, [props.beside]);
  useFirstRow(frame, place !== null);
  return (
    <div
      ref={frame}
      className="ds-menu dm-submenu"
      role="menu"
      style={{ ...place, visibility: place ? undefined : 'hidden' }}
      onKeyDown={(event) => {
        const back = document.documentElement.dir === 'rtl' ? 'ArrowRight' : 'ArrowLeft';
        // With `onBack` as its way to close, Escape and Tab also go back just one level from here.
        moveInMenu(event, props.onBack, back);
      }}
    >
      {props.rows.map((row, index) => (
        <MenuRow key={row.id ?? index} row={row} query="" setQuery={() => {}} onClose={props.onClose} />
      ))}
    </div>
  );
}

/** Gives focus to the first row. What is still hidden can't take it. */
function useFirstRow(menu: RefObject<HTMLElement | null>, isShown: boolean): void {
  useLayoutEffect(() => {
    // Scrolling is prevented so that taking focus doesn't shift what lies around the menu. A menu
    // without a usable row leaves focus where it was.
    if (isShown) rowButtons(menu.current!)[0]?.focus({ preventScroll: true });
  }, [menu, isShown]);
}

function moveInMenu(event: KeyboardEvent<HTMLElement>, onClose: () => void, back?: string): void {
  const rows = rowButtons(event.currentTarget);
  // -1 when focus is on none of the rows; the down arrow then goes to the first.
  const place = rows.indexOf(document.activeElement as HTMLElement);
  const next = { ArrowDown: place + 1, ArrowUp: place - 1, Home: 0, End: rows.length - 1 }[event.key];
  if (event.key === 'Escape' || event.key === 'Tab' || event.key === back) onClose();
  else if (next !== undefined) rows.at(next % rows.length)?.focus();
  else return;
  event.preventDefault();
  // A submenu lies inside its parent menu, whose handler would otherwise act on the same key and
  // close that menu too.
  event.stopPropagation();
}

/** The rows of one menu, without those of a submenu inside it. */
function rowButtons(menu: HTMLElement): HTMLElement[] {
  // The filter field counts as a row, so the arrows stop there too; disabled rows are passed over.
  return [...menu.querySelectorAll<HTMLElement>('.dm-filter, .ds-menu-row:enabled')].filter(
    (row) => row.closest('[role="menu"]') === menu,
  );
}
