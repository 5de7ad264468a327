// The menus over an open page. They open by a press or by key, and follow the pointer from one to the next; the page keeps
// its caret and its selection all the while.
import { ChevronLeft, ChevronRight, Menu } from 'lucide-react';
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useSteadyMenu } from '../../core/kit/menus/steady-menu.ts';
import { isPhone } from '../../core/kit/use-phone.ts';
import { useStore } from '../../core/store.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { isSwitchedOn, type MenuItem, runMenuItem } from '../../editor/menus/menu-item.ts';
import { MENUS, type MenuName } from '../../editor/menus/menu-part.ts';
import { openMenus } from '../../editor/menus/open-menus.ts';
import { useMenuItems } from '../../editor/menus/use-menu-items.ts';
import { BarMenu, BarMenuItem } from './bar-menu.tsx';
import { BarPopover } from './bar-popover.tsx';
import { ensureEditorBarStyles } from './bar-styles.ts';
import { shownChord } from './chord.ts';
import { firstRow, moveInRows } from './menu-keys.ts';
import { type PageScopeItem, PageScopeSection } from './page-scope.tsx';
import { keepInPage } from './press.ts';

/**
 * The anchor is the button that the menu hangs from. "all" stands for the single button of a
 * folded bar.
 */
interface Opened {
  menu: MenuName | 'all';
  anchor: Element;
  byKey: boolean;
}

export function BarMenus(props: { isFolded: boolean; scope(): PageScopeItem[] }): ReactNode {
  ensureEditorBarStyles();
  const { isFolded, scope } = props;
  const { t } = useTranslation();
  const [open, setOpen] = useState<Opened | null>(null);
  // Disabled commands are left out when a menu opens. One that drops out while it is open stays as
  // an idle row, so that nothing moves under the pointer.
  const items = useSteadyMenu<MenuItem>(
    useMenuItems().filter(({ disabled }) => !disabled),
    open !== null,
    (item) => ({ ...item, isIdle: true }),
  );
  // A menu without a single item gets no button.
  const menus = MENUS.filter((menu) => items.some((item) => item.menu === menu));
  const close = () => setOpen(null);
  const toggle =
    (menu: Opened['menu']) =>
    ({ currentTarget, detail }: MouseEvent) =>
      setOpen(open?.menu === menu ? null : { menu, anchor: currentTarget, byKey: detail === 0 });
  // Goes round at both ends. With five menus, one step back from index 0 gives -1, which at()
  // reads as the last; one step on from index 4 gives 5 % 5 = 0.
  const step = (by: number) => {
    const next = menus.at((menus.indexOf(open?.menu as MenuName) + by) % menus.length)!;
    // The neighbour's button is looked up in the bar, because the popover needs an element to hang
    // from. A folded bar has no such button, and then nothing changes.
    const anchor = open!.anchor.parentElement!.querySelector(`[data-menu="${next}"]`);
    if (anchor) setOpen({ menu: next, anchor, byKey: true });
  };
  const button = (menu: Opened['menu'], content: ReactNode, label: string) => (
    <button
      key={menu}
      type="button"
      className="eb-btn"
      role="menuitem"
      data-menu={menu}
      data-testid={`bar-menu-${menu}`}
      data-guide={menu === 'view' || menu === 'all' ? 'preview' : undefined}
      aria-label={label}
      aria-haspopup="menu"
      aria-expanded={open?.menu === menu}
      onMouseDown={keepInPage}
      onClick={toggle(menu)}
      onMouseMove={({ currentTarget, movementX, movementY }) => {
        // A button that has moved under a resting pointer wasn't pointed at.
        const isPointed = movementX !== 0 || movementY !== 0;
        // Pointing alone never opens the first menu; it only moves one that is already open.
        if (isPointed && open && open.menu !== menu) setOpen({ menu, anchor: currentTarget, byKey: false });
      }}
    >
      {content}
    </button>
  );
  /** An open menu hears the arrows itself once it has the keyboard. */
  const onKey = (event: KeyboardEvent<HTMLElement>) => {
    const button = event.target as HTMLElement;
    const menu = button.dataset.menu as Opened['menu'] | undefined;
    if (event.key === 'ArrowDown' && menu && !open) {
      event.preventDefault();
      setOpen({ menu, anchor: button, byKey: true });
      return;
    }
    // Other keys give undefined and are left alone.
    const by = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    // React passes events up its own tree, so a key may come from an element that isn't inside the
    // bar's DOM; such a key isn't the bar's to handle.
    if (!by || !event.currentTarget.contains(button)) return;
    event.preventDefault();
    // In a right-to-left bar the next menu lies to the left, so the step is turned round.
    const way = getComputedStyle(button).direction === 'rtl' ? -by : by;
    if (open) return step(way);
    // With no menu open the arrows only move the focus, and go round at the ends as in step.
    const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-menu]')];
    buttons.at((buttons.indexOf(button) + way) % buttons.length)?.focus();
  };
  return (
    <div role="menubar" aria-label={t('editorBar.menus')} className="eb-menubar" onKeyDown={onKey}>
      {isFolded
        ? button('all', <Menu size={18} aria-hidden="true" />, t('editorBar.menus'))
        : menus.map((menu) => button(menu, t(`menus.menu.${menu}`), t(`menus.menu.${menu}`)))}
      {open && (
        <BarPopover
          key={`open-${open.menu}`}
          anchor={open.anchor}
          byKey={open.byKey}
          label={open.menu === 'all' ? t('editorBar.menus') : t(`menus.menu.${open.menu}`)}
          onClose={close}
          testId="bar-menu"
        >
          {open.menu === 'all' ? (
            <FoldedMenus menus={menus} items={items} scope={scope} close={close} />
          ) : (
            <MenuRows
              items={items.filter(({ menu }) => menu === open.menu)}
              scope={open.menu === 'file' ? scope() : []}
              close={close}
              onSide={step}
            />
          )}
        </BarPopover>
      )}
    </div>
  );
}

/**
 * Serves the menus of the bar, those of a folded bar and the submenus alike; they differ in what
 * onSide and back do.
 */
interface MenuRowsProps {
  items: readonly MenuItem[];
  scope: PageScopeItem[];
  close(): void;
  /** An arrow has left the menu to one side. */
  onSide?(by: -1 | 1): void;
  /** On a phone it lies over the menu that led here. */
  back?: { from: string; go(): void };
}

/** A menu's commands in their parts; those that belong under a row of their own open beside it. */
function MenuRows({ items, scope, close, onSide, back }: MenuRowsProps): ReactNode {
  const { t } = useTranslation();
  // The submenu is this same component, given its items with the path cut to one element. They
  // become plain rows there; with the full path they would again be a row that opens a submenu.
  const [sub, setSub] = useSubmenu();
  const rows: ReactNode[] = [];
  // The group of the row before: a submenu's name, or the number of a part as a string. Items of
  // one group must follow each other, or the group would show up twice.
  let part: string | undefined;
  for (const item of items) {
    const under = item.path[1];
    const here = under ?? String(item.part);
    // Within a group, a plain item gets its row, while one under a submenu is already stood for by
    // the row that its first item made.
    if (here === part) {
      if (!under) rows.push(<Row key={item.id} item={item} close={close} onHover={() => setSub(null)} />);
      continue;
    }
    // A line goes between groups, but not between two submenus in a row. Groups 1, "A", "B", 2 get
    // a line before "A" and before 2, and none before "B".
    const isNewPart = part !== undefined && (!under || !rowsAreUnder(items, part));
    if (isNewPart) rows.push(<hr key={`line-${item.id}`} />);
    part = here;
    // A submenu's row is disabled only when all its items are idle. Hovering over it opens after a
    // pause, a press at once.
    rows.push(
      under ? (
        <button
          key={`under-${under}`}
          type="button"
          role="menuitem"
          aria-haspopup="menu"
          aria-expanded={sub?.name === under}
          disabled={items.every(({ path, isIdle }) => path[1] !== under || isIdle)}
          data-testid={`bar-submenu-${item.id.split('.')[1]}`}
          onMouseEnter={({ currentTarget }) => setSub({ name: under, anchor: currentTarget, byKey: false })}
          onClick={({ currentTarget, detail }) =>
            setSub({ name: under, anchor: currentTarget, byKey: detail === 0 }, true)
          }
        >
          <span className="eb-menu-ic" />
          <span className="eb-menu-label">{under}</span>
          <ChevronRight size={14} className="eb-more" aria-hidden="true" />
        </button>
      ) : (
        <Row key={item.id} item={item} close={close} onHover={() => setSub(null)} />
      ),
    );
  }
  const onKey = (event: KeyboardEvent) => {
    // Keys that move within the rows are done with here; only the sideways arrows are left.
    if (moveInRows(event)) return;
    if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
      const row = event.target as Element;
      // Forward is ArrowRight in left-to-right text and ArrowLeft in right-to-left text: both
      // sides of the comparison are then true, or both false.
      const isForward = (event.key === 'ArrowRight') === (getComputedStyle(row).direction === 'ltr');
      event.preventDefault();
      // A submenu lies inside its parent menu, and that inside the bar. Without this, one press
      // would be handled again by each of them and close or change more than one level.
      event.stopPropagation();
      // click() sends a detail of 0, so the submenu opens as if by key. Forward on a plain row
      // goes on to the next menu instead, where onSide allows it.
      if (isForward && row.getAttribute('aria-haspopup')) (row as HTMLElement).click();
      else onSide?.(isForward ? 1 : -1);
    }
  };
  return (
    <BarMenu onKeyDown={onKey}>
      {back && isPhone() && (
        <>
          <BarMenuItem
            icon={<ChevronLeft size={16} className="eb-more" />}
            label={back.from}
            name={`${t('toolbar.back')}: ${back.from}`}
            testId="bar-menu-back"
            onClick={back.go}
          />
          <hr />
        </>
      )}
      {rows}
      <PageScopeSection t={t} items={scope} close={close} keep={keepInPage} />
      {sub && (
        <BarPopover
          key={sub.name}
          anchor={sub.anchor}
          byKey={sub.byKey}
          side
          label={sub.name}
          onClose={() => setSub(null, true)}
        >
          <MenuRows
            items={items
              .filter(({ path }) => path[1] === sub.name)
              .map((item) => ({ ...item, path: item.path.slice(0, 1) }))}
            scope={[]}
            close={close}
            onSide={(by) => by < 0 && setSub(null, true)}
            back={{ from: sub.name, go: () => setSub(null, true) }}
          />
        </BarPopover>
      )}
    </BarMenu>
  );
}

/**
 * Tells a submenu's name from the number of a part, as both are kept in the same string.
 */
function rowsAreUnder(items: readonly MenuItem[], part: string): boolean {
  return items.some(({ path }) => path[1] === part);
}

/**
 * Hovering over a plain row lets the parent close a submenu that is open beside it.
 */
function Row({ item, close, onHover }: { item: MenuItem; close(): void; onHover(): void }): ReactNode {
  const deps = useStore(openMenus, (open) => open?.deps);
  return (
    // The press that leads here must not close the menu before the command is run.
    <span className="eb-row" onMouseEnter={onHover}>
      <BarMenuItem
        label={item.label}
        disabled={item.isIdle}
        checked={isSwitchedOn(item)}
        hint={item.chord && shownChord(item.chord)}
        testId={`menu-${item.id}`}
        onClick={() => {
          // Closing only asks for a new render, so item and deps of this one are still at hand for
          // the command. Without deps the menu just closes.
          close();
          if (deps) runMenuItem(item, deps);
        }}
      />
    </span>
  );
}

/** On a narrow window, the menus are rows of one. */
function FoldedMenus(props: {
  menus: readonly MenuName[];
  items: readonly MenuItem[];
  /**
   * Passed on as a function, so that it is called only when the file menu is shown.
   */
  scope(): PageScopeItem[];
  close(): void;
}): ReactNode {
  const { menus, items, scope, close } = props;
  const { t } = useTranslation();
  // Null shows the list of menus; a name shows that menu's rows in its place.
  const [shown, setShown] = useState<MenuName | null>(null);
  const frame = useRef<HTMLSpanElement>(null);
  // A ref, since it only carries a fact from the press to the effect after the render and needn't
  // cause a render itself.
  const hadKeyboard = useRef(false);
  const show = (menu: MenuName | null) => {
    // Has to be read before the change: afterwards the focused row is gone and the answer would be
    // no.
    hadKeyboard.current = frame.current!.contains(document.activeElement);
    setShown(menu);
  };
  // The row that was pressed has gone, and the keyboard with it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows are here.
  useLayoutEffect(() => {
    // Runs before the browser paints. On the first render the ref is still false, so a menu opened
    // by pointer doesn't take the focus from the page.
    if (hadKeyboard.current) firstRow(frame.current!)?.focus();
  }, [shown]);
  return (
    <span ref={frame} className="eb-row">
      {shown ? (
        <MenuRows
          items={items.filter(({ menu }) => menu === shown)}
          scope={shown === 'file' ? scope() : []}
          close={close}
          onSide={(by) => by < 0 && show(null)}
          back={{ from: t(`menus.menu.${shown}`), go: () => show(null) }}
        />
      ) : (
        <BarMenu>
          {menus.map((menu) => (
            <BarMenuItem key={menu} label={t(`menus.menu.${menu}`)} onClick={() => show(menu)} />
          ))}
        </BarMenu>
      )}
    </span>
  );
}

interface Submenu {
  name: string;
  anchor: Element;
  byKey: boolean;
}

/** A pointer on its way to the submenu may cross other rows: they wait a moment before they take its place. */
function useSubmenu(): [Submenu | null, (next: Submenu | null, now?: boolean) => void] {
  const [sub, setSub] = useState<Submenu | null>(null);
  const waiting = useRef(0);
  // A timer that is still running when the menu goes away must not set state afterwards.
  useEffect(() => () => clearTimeout(waiting.current), []);
  // Each call cancels the one that waits, so the last row entered wins. A pointer that crosses a
  // plain row and comes back within 160 milliseconds leaves the submenu open; a press or a key
  // passes "now" and takes effect at once.
  const change = (next: Submenu | null, now = false) => {
    clearTimeout(waiting.current);
    if (now) setSub(next);
    else waiting.current = window.setTimeout(() => setSub(next), 160);
  };
  return [sub, change];
}
