// The column beside a document: its tabs with their sub-tabs, and the outline of the one that is shown. Tabs are added,
// named, moved and removed here; the page's frame carries each change out.
import { Plus } from 'lucide-react';
import {
  type CSSProperties,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react';
import { endOfFamily, type NewTab, type TabOperations } from '#shared/documents/document-tabs.ts';
import { isTouchOnly } from '../../core/kit/media-query.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { RailSearchButton } from '../shell-frame/rail-search-button.tsx';
import { deleteTab, focusShownTab } from './delete-tab.ts';
import { useMarkPlace } from './moving-mark.ts';
import { useNewTabName } from './new-tab-name.ts';
import { PanelGlyph } from './rail-glyphs.tsx';
import { useRailWidth } from './rail-width.ts';
import { useReadHeading } from './read-heading.ts';
import { useTabDrag } from './tab-drag.ts';
import { tabMenuRows } from './tab-menu.ts';
import { TabNameField } from './tab-name-field.tsx';
import { foldedAbove, placeBeside, tabKey, tabWithKey } from './tab-order.ts';
import type { DocTabEntry, HeadingEntry } from './tab-outline.ts';
import { TabOutline } from './tab-outline-list.tsx';
import { TabRow } from './tab-row.tsx';
import './tabs-rail.css';

/** `id` is the element id of the tab that stands at the index. */
export type OnTabOp = <K extends keyof TabOperations>(
  kind: K,
  index: number,
  value?: TabOperations[K],
  id?: string,
) => void;

/**
 * The rail keeps no list of its own: a change is asked for through `onOp`, and shows once `tabs`
 * comes back with it.
 */
export interface DocumentTabsRailProps {
  /**
   * In the order of the page; sub-tabs follow their tab, with a higher level.
   */
  tabs: readonly DocTabEntry[];
  /** The headings of the tab that is shown. */
  headings: readonly HeadingEntry[];
  /** The tab that is shown. */
  active: number;
  /** A sheet has no sub-tabs and no outline. */
  isSheet: boolean;
  canEdit: boolean;
  isFinding: boolean;
  onFind(): void;
  onOp: OnTabOp;
  /**
   * Without it, choosing a heading only shows the tab.
   */
  onGoToAnchor?(id: string): void;
  onHide(): void;
  onUndo(): void;
  /** It was opened by key: the shown tab takes the keyboard. */
  isOpenedByKey?: boolean;
  /** Stands below the tabs. */
  foot?: ReactNode;
}

/**
 * Whatever outlasts one drawing (folds, the open name field, the menu, a drag) holds a tab by its
 * key and looks up its index when it acts. An index kept instead would mean another tab as soon as
 * one is added, moved or deleted in front of it.
 */
export function DocumentTabsRail(props: DocumentTabsRailProps): ReactNode {
  const { tabs, headings, active, isSheet, canEdit } = props;
  const { t } = useTranslation();
  const rail = useRef<HTMLElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const menu = useDriveMenu();
  const { width, edge } = useRailWidth(rail);
  /** Tabs are remembered by their keys. */
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set());
  // The key of the one tab whose name field is open.
  const [renaming, setRenaming] = useState<string | null>(null);
  const [menuTab, setMenuTab] = useState<string | null>(null);
  // Menu rows, the question before a deletion and the name field call back after later drawings.
  // Through this ref they find the tabs of the newest one, not those of the drawing in which they
  // were made.
  const latest = useRef(tabs);
  latest.current = tabs;
  const placeOf = (key: string) => tabWithKey(latest.current, key);
  const { reading, hold } = useReadHeading();
  const mark = useMarkPlace(list, '[data-active]');
  // Keeps the value of the first drawing, so a later change of the prop does not pull the keyboard
  // into the rail.
  const [takesKeyboard] = useState(props.isOpenedByKey);
  useEffect(() => {
    if (takesKeyboard) focusShownTab(rail.current);
  }, [takesKeyboard]);
  // `setRenaming` is handed over as it is, because `onMade` has to stay the same and React never
  // changes a state setter.
  const newName = useNewTabName(tabs, rail, setRenaming);

  // Adds the element id of the tab that is at the index now. For 'add' the index is one past the
  // last, so there is none; an empty id is passed as undefined too.
  const onOp: OnTabOp = (kind, index, value) =>
    props.onOp(kind, index, value, latest.current[index]?.id || undefined);
  const drag = useTabDrag(tabs, placeOf, (from, to) => onOp('move', from, to));
  const levels = tabs.map(({ level }) => level);
  const nameOf = (index: number) => tabs[index]?.title || t('doc.tabName', { count: index + 1 });
  const newTab = (): NewTab => ({
    title: t(isSheet ? 'doc.sheetName' : 'doc.tabName', { count: tabs.length + 1 }),
    hint: t('doc.bodyHint'),
  });
  // Makes a new set each time: React would not draw again for the same one changed in place.
  const fold = (key: string, isFolded: boolean) =>
    setFolded((now) => new Set(isFolded ? [...now, key] : [...now].filter((other) => other !== key)));
  /** Within a folded tab, the shown one is marked by that. */
  const holder = foldedAbove(tabs, folded, active);
  // With levels 0 and 1, the first folded and the second shown, `holder` is 0: the first row gets
  // the mark and has the outline below it, which is still that of the second.
  const marked = holder >= 0 ? holder : active;

  // The new tab goes last: beside three tabs it is named with 4 and awaited at index 3. That place
  // only counts if no new element id is found among the tabs.
  const addTab = () => {
    onOp('add', tabs.length, newTab());
    newName.begin(tabs.length);
  };
  // The tab is unfolded first, since a row within a folded one is not drawn and its name field
  // could not open. With levels 0, 1, 0 a sub-tab of the first is awaited at 2, behind the family.
  const addSubtab = (index: number) => {
    menu.close();
    fold(tabKey(tabs, index), false);
    onOp('subtab', index, newTab());
    newName.begin(endOfFamily(levels, index));
  };
  /** By the Delete key, one stays among the tabs: pressed once more, it would empty a cell. */
  const remove = (index: number, byKey = false) => {
    // Taken before the question is asked: the tab may have another index by the time of the
    // answer.
    const key = tabKey(tabs, index);
    const take = () => {
      const place = placeOf(key);
      // Gone meanwhile: false keeps `deleteTab` from offering to undo a deletion that was not made
      // here.
      if (place < 0) return false;
      onOp('delete', place);
      // Goes past `onOp`, so without an id: `latest` may still hold the deleted tab, and the id
      // found at 0 could be its own.
      if (isSheet && !byKey && !isTouchOnly()) props.onOp('focus-writing', 0);
      return true;
    };
    // A family ends behind its last sub-tab. For levels 0, 1, 1 the first ends at 3, which is more
    // than 1, so there is a question; a tab alone ends at its index plus one.
    const hasSubtabs = endOfFamily(levels, index) > index + 1;
    const tab = { name: nameOf(index), hasSubtabs, take, onUndo: props.onUndo };
    void deleteTab(tab, rail.current, t);
  };
  const move = (index: number, by: 1 | -1) => {
    const to = placeBeside(levels, index, by);
    if (to !== null) onOp('move', index, to);
  };
  const choose = (heading: HeadingEntry) => {
    // Held before anything scrolls, or the headings passed on the way would be reported and take
    // the mark. A heading without an id cannot be held or gone to.
    if (heading.id) hold(heading.id);
    onOp('goto', active);
    if (heading.id) props.onGoToAnchor?.(heading.id);
  };

  /** The menu stays as it was drawn, and acts on its tab wherever that is by then. */
  const acts = useRef({ addSubtab, move, remove });
  acts.current = { addSubtab, move, remove };
  // Does nothing once the tab is gone.
  const actOn = (key: string, act: (index: number) => void) => {
    const index = placeOf(key);
    if (index >= 0) act(index);
  };
  const openMenu = (index: number, el: HTMLElement) => {
    const key = tabKey(tabs, index);
    setMenuTab(key);
    const rows = tabMenuRows(
      { levels, index, isSheet },
      {
        rename: () => setRenaming(key),
        addSubtab: () => actOn(key, (at) => acts.current.addSubtab(at)),
        outdent: () => actOn(key, (at) => onOp('outdent', at)),
        move: (by) => actOn(key, (at) => acts.current.move(at, by)),
        remove: () => actOn(key, (at) => acts.current.remove(at)),
      },
      t,
    );
    menu.openAt(rows, { el }, t('doc.tabMenu', { name: nameOf(index) }));
  };
  // `menuTab` stays set after the menu closes, so `isOpen` is asked as well. A menu whose tab has
  // gone is closed, since its rows would do nothing.
  const isMenuLost = menu.isOpen && menuTab !== null && placeOf(menuTab) < 0;
  useEffect(() => {
    if (isMenuLost) menu.close();
  }, [isMenuLost, menu]);

  const show = (index: number, { detail, nativeEvent }: MouseEvent) => {
    onOp('goto', index);
    // A sheet has a cell in hand: whoever has pressed its tab types there, and Delete means the cell.
    const isTouch = (nativeEvent as PointerEvent).pointerType === 'touch';
    // `detail` is 0 for a click made by key and 2 for the second of a double click; neither asks
    // for the cell.
    if (isSheet && canEdit && detail === 1 && !isTouch) onOp('focus-writing', index);
  };
  const onTabKey = (index: number, event: KeyboardEvent<HTMLElement>) => {
    if (!canEdit) return;
    // Undefined for other keys. Arrows count only with Alt; alone they are left to the browser.
    const by = { ArrowUp: -1, ArrowDown: 1 }[event.key] as 1 | -1 | undefined;
    if (event.key === 'F2') setRenaming(tabKey(tabs, index));
    else if (event.key === 'Delete') remove(index, true);
    else if (event.altKey && by) move(index, by);
    else return;
    // Reached only for a key that was used here, also when Alt and an arrow find no place to move
    // to.
    event.preventDefault();
  };
  // The field may commit more than once, as when the page is saved while it is open, so each
  // commit looks the tab up anew.
  const nameField = (key: string, id: string, name: string) => (
    <TabNameField
      id={id}
      name={name}
      typed={newName.typed}
      label={t('doc.tabNameField')}
      onCommit={(title) => actOn(key, (at) => onOp('rename', at, title))}
      onDone={(toWriting) => {
        // Letters typed ahead would otherwise stand in the next field instead of its tab's name.
        // They are in a ref, which draws nothing; the `setRenaming` behind it does.
        newName.end();
        setRenaming(null);
        // True after Enter or Escape, false when the field just loses the keyboard.
        if (toWriting) actOn(key, (at) => onOp('focus-writing', at));
      }}
    />
  );

  return (
    <nav
      ref={rail}
      className="lx-rail tr-rail"
      tabIndex={-1}
      aria-label={t('doc.tabsAndOutline')}
      data-testid="doc-tabs-rail"
      style={{ '--tr-width': `${width}px` } as CSSProperties}
      onKeyDownCapture={newName.typeAhead}
    >
      <div className="tr-head">
        <button
          type="button"
          className="lx-rail-round lx-rail-pill-focus"
          aria-label={t('doc.hideTabs')}
          title={t('doc.hideTabs')}
          onClick={props.onHide}
        >
          <PanelGlyph closing size={18} />
        </button>
        <h2>{t('doc.tabs')}</h2>
        <RailSearchButton open={props.isFinding} label={t('find.label')} onToggle={props.onFind} />
        {canEdit && (
          <button
            type="button"
            className="lx-rail-round lx-rail-pill-focus"
            aria-label={t('doc.addTab')}
            title={t('doc.addTab')}
            data-testid="add-tab"
            onClick={addTab}
          >
            <Plus size={18} aria-hidden="true" />
          </button>
        )}
      </div>
      <ul ref={list} className="tr-tabs">
        {mark && <li className="tr-mark" aria-hidden="true" style={mark} />}
        {tabs.map(({ id, level }, index) => {
          // Left out here rather than filtered before, so that `index` still counts all tabs, as
          // `onOp`, `levels` and the drag expect.
          if (foldedAbove(tabs, folded, index) >= 0) return null;
          const key = tabKey(tabs, index);
          const name = nameOf(index);
          // A row that is being named cannot be dragged.
          const isNamed = renaming === key;
          return (
            <li key={key} data-drop={drag.sideAt(index)}>
              <TabRow
                name={name}
                level={level}
                isMarked={index === marked}
                isShown={index === active}
                canEdit={canEdit}
                isFolded={endOfFamily(levels, index) > index + 1 ? folded.has(key) : undefined}
                drag={drag.propsOf(index, name, canEdit && !isNamed)}
                nameField={isNamed ? nameField(key, id, name) : null}
                onFold={(isFolded) => fold(key, isFolded)}
                onShow={(event) => show(index, event)}
                onRename={() => setRenaming(key)}
                onKeyDown={(event) => onTabKey(index, event)}
                onMenu={(button) => openMenu(index, button)}
              />
              {index === marked && !isSheet && (
                <TabOutline
                  key={active}
                  headings={headings}
                  reading={reading}
                  label={t('doc.outlineOf', { name: nameOf(active) })}
                  onChoose={choose}
                />
              )}
            </li>
          );
        })}
      </ul>
      {props.foot}
      <div className="tr-edge" aria-label={t('doc.resizeTabs')} {...edge} />
      {menu.node}
    </nav>
  );
}
