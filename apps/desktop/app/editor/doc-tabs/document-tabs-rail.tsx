// The column beside a document: its tabs with their sub-tabs, and the outline of the one that is shown. Tabs are added,
// named, moved and removed here; the page's frame carries each change out.
import { ChevronRight, Ellipsis, Plus } from 'lucide-react';
import {
  type CSSProperties,
  type DragEvent,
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
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { afterNextEdit } from '../reports/next-edit.ts';
import { RailSearchButton } from '../shell-frame/rail-search-button.tsx';
import { addPress, letterOf, type Press, pressOf } from '../view/page-presses.ts';
import { useMarkPlace } from './moving-mark.ts';
import { menuGlyph, PanelGlyph } from './rail-glyphs.tsx';
import { useRailWidth } from './rail-width.ts';
import { useReadHeading } from './read-heading.ts';
import { TabNameField } from './tab-name-field.tsx';
import type { DocTabEntry, HeadingEntry } from './tab-outline.ts';
import { TabOutline } from './tab-outline-list.tsx';
import './tabs-rail.css';

/** `id` is the element id of the tab that stands at the index. */
export type OnTabOp = <K extends keyof TabOperations>(
  kind: K,
  index: number,
  value?: TabOperations[K],
  id?: string,
) => void;

export interface DocumentTabsRailProps {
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
  onGoToAnchor?(id: string): void;
  onHide(): void;
  onUndo(): void;
  /** It was opened by key: the shown tab takes the keyboard. */
  isOpenedByKey?: boolean;
  /** Stands below the tabs. */
  foot?: ReactNode;
}

/** By then the frame has taken the tab away, and the shell has heard of it. */
const DELETED_AFTER_MS = 260;

/** A page that gets no new tab by then gets none: keys are keys again. */
const MADE_WITHIN_MS = 5000;

const shownTabIn = (list: HTMLElement | null) => list?.querySelector<HTMLElement>('[data-active] .tr-name');

export function DocumentTabsRail(props: DocumentTabsRailProps): ReactNode {
  const { tabs, headings, active, isSheet, canEdit } = props;
  const { t } = useTranslation();
  const rail = useRef<HTMLElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const menu = useDriveMenu();
  const { width, edge } = useRailWidth(rail);
  /** Tabs are remembered by their keys: others may move and delete them at any time. */
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set());
  const [renaming, setRenaming] = useState<string | null>(null);
  const [awaited, setAwaited] = useState<{ place: number; before: typeof tabs; since: number } | null>(null);
  const [menuTab, setMenuTab] = useState<string | null>(null);
  const [dropAt, setDropAt] = useState<number | null>(null);
  /** The letters of a new tab's name that were typed before there was a field for it; behind an Enter, what is meant for its page. */
  const typedAhead = useRef('');
  const dragged = useRef<string | null>(null);
  const latest = useRef(tabs);
  latest.current = tabs;
  const keyAt = (index: number, among = tabs) => among[index]?.id || `#${index}`;
  const placeOf = (key: string) => latest.current.findIndex((_, index) => keyAt(index, latest.current) === key);
  const { reading, hold } = useReadHeading();
  const mark = useMarkPlace(list, '[data-active]');
  const [takesKeyboard] = useState(props.isOpenedByKey);
  useEffect(() => {
    if (takesKeyboard) shownTabIn(list.current)?.focus();
  }, [takesKeyboard]);

  const onOp: OnTabOp = (kind, index, value) =>
    props.onOp(kind, index, value, latest.current[index]?.id || undefined);
  const levels = tabs.map(({ level }) => level);
  const nameOf = (index: number) => tabs[index]?.title || t('doc.tabName', { count: index + 1 });
  const newTab = (): NewTab => ({
    title: t(isSheet ? 'doc.sheetName' : 'doc.tabName', { count: tabs.length + 1 }),
    hint: t('doc.bodyHint'),
  });
  const fold = (key: string, isFolded: boolean) =>
    setFolded((now) => new Set(isFolded ? [...now, key] : [...now].filter((other) => other !== key)));
  const foldedAbove = (index: number) =>
    tabs.findIndex(
      (_, above) => above < index && folded.has(keyAt(above)) && index < endOfFamily(levels, above),
    );
  /** Within a folded tab, the shown one is marked by that. */
  const marked = foldedAbove(active) >= 0 ? foldedAbove(active) : active;

  /** Until the frame has made the new tab, the keyboard waits here for the field with its name. */
  const renameNew = (place: number) => {
    typedAhead.current = '';
    setAwaited({ place, before: tabs, since: performance.now() });
    if (!rail.current?.contains(document.activeElement)) rail.current?.focus({ preventScroll: true });
  };
  useEffect(() => {
    if (!awaited || tabs.length <= awaited.before.length) return;
    const known = new Set(awaited.before.map(({ id }) => id));
    const added = tabs.findIndex(({ id }) => id && !known.has(id));
    setAwaited(null);
    // Who has pressed the new tab's page meanwhile writes there.
    if (!rail.current?.contains(document.activeElement)) {
      typedAhead.current = '';
      return;
    }
    const at = added < 0 ? awaited.place : added;
    setRenaming(tabs[at]?.id || `#${at}`);
  }, [awaited, tabs]);
  const typeAhead = (event: KeyboardEvent) => {
    if (!awaited || performance.now() - awaited.since > MADE_WITHIN_MS) return;
    const isBack = event.key === 'Backspace';
    const isNamed = typedAhead.current.includes('\n');
    const press = isNamed ? pressOf(event.nativeEvent) : isBack ? '\b' : letterOf(event.nativeEvent);
    if (!press) return;
    const presses: Press[] = [typedAhead.current];
    // The Enter that has made the tab may still be held.
    const isHeld = event.repeat && press === '\n';
    if (!isHeld && (!isBack || typedAhead.current)) addPress(presses, press);
    typedAhead.current = String(presses[0]);
    event.preventDefault();
    event.stopPropagation();
  };
  const addTab = () => {
    onOp('add', tabs.length, newTab());
    renameNew(tabs.length);
  };
  const addSubtab = (index: number) => {
    menu.close();
    fold(keyAt(index), false);
    onOp('subtab', index, newTab());
    renameNew(endOfFamily(levels, index));
  };
  /** By the Delete key, one stays among the tabs: pressed once more, it would empty a cell. */
  const remove = async (index: number, byKey = false) => {
    const [key, name] = [keyAt(index), nameOf(index)];
    const question = t('doc.deleteTabs', { name });
    const hasSubtabs = endOfFamily(levels, index) > index + 1;
    if (hasSubtabs && !(await showConfirmOverlay(question, { danger: true, confirmLabel: t('doc.deleteTab') })))
      return;
    const place = placeOf(key);
    if (place < 0) return;
    onOp('delete', place);
    if (isSheet && !byKey && !isTouchOnly()) props.onOp('focus-writing', 0);
    const toast = showToast(t('doc.tabDeleted', { name }), {
      action: { label: t('common.undo'), onClick: props.onUndo },
    });
    // It takes back what was done last, so it is for as long as that is the deletion.
    afterNextEdit(toast.dismiss);
    // The row that had the keyboard is gone. Whoever is somewhere else by then stays there.
    setTimeout(() => {
      const { activeElement: now } = document;
      if (!now || now === document.body || rail.current?.contains(now)) shownTabIn(list.current)?.focus();
    }, DELETED_AFTER_MS);
  };
  /** Where a tab goes when it changes places with its neighbour of the same level; null at the end. */
  const placeFor = (index: number, by: 1 | -1): number | null => {
    const level = levels[index]!;
    const end = endOfFamily(levels, index);
    if (by > 0) return levels[end] === level ? endOfFamily(levels, end) : null;
    for (let at = index - 1; at >= 0 && levels[at]! >= level; at--) if (levels[at] === level) return at;
    return null;
  };
  const move = (index: number, by: 1 | -1) => {
    const to = placeFor(index, by);
    if (to !== null) onOp('move', index, to);
  };
  const choose = (heading: HeadingEntry) => {
    if (heading.id) hold(heading.id);
    onOp('goto', active);
    if (heading.id) props.onGoToAnchor?.(heading.id);
  };

  /** The menu stays as it was drawn, and acts on its tab wherever that is by then. */
  const acts = useRef({ addSubtab, move, remove });
  acts.current = { addSubtab, move, remove };
  const actOn = (key: string, act: (index: number) => void) => () => {
    const index = placeOf(key);
    if (index >= 0) act(index);
  };
  const rowsFor = (index: number, key = keyAt(index)): DriveMenuItem[] => [
    {
      id: 'rename-tab',
      label: t('doc.renameTab'),
      icon: menuGlyph('rename'),
      onSelect: () => setRenaming(key),
    },
    ...(isSheet
      ? []
      : [
          {
            id: 'add-subtab',
            label: t('doc.addSubtab'),
            icon: menuGlyph('subtab'),
            onSelect: actOn(key, (at) => acts.current.addSubtab(at)),
          },
        ]),
    ...(levels[index]
      ? [
          {
            id: 'outdent-tab',
            label: t('doc.outdentTab'),
            icon: menuGlyph('outdent'),
            onSelect: actOn(key, (at) => onOp('outdent', at)),
          },
        ]
      : []),
    {
      id: 'move-tab-up',
      label: t('doc.moveTabUp'),
      icon: menuGlyph('up'),
      disabled: placeFor(index, -1) === null,
      onSelect: actOn(key, (at) => acts.current.move(at, -1)),
    },
    {
      id: 'move-tab-down',
      label: t('doc.moveTabDown'),
      icon: menuGlyph('down'),
      disabled: placeFor(index, 1) === null,
      onSelect: actOn(key, (at) => acts.current.move(at, 1)),
    },
    { separator: true },
    {
      id: 'delete-tab',
      label: t('doc.deleteTab'),
      icon: menuGlyph('delete'),
      danger: true,
      disabled: endOfFamily(levels, index) - index === tabs.length,
      onSelect: actOn(key, (at) => void acts.current.remove(at)),
    },
  ];
  const openMenu = (index: number, el: HTMLElement) => {
    setMenuTab(keyAt(index));
    menu.openAt(rowsFor(index), { el }, t('doc.tabMenu', { name: nameOf(index) }));
  };
  const isMenuLost = menu.isOpen && menuTab !== null && placeOf(menuTab) < 0;
  useEffect(() => {
    if (isMenuLost) menu.close();
  }, [isMenuLost, menu]);

  const show = (index: number, { detail, nativeEvent }: MouseEvent) => {
    onOp('goto', index);
    // A sheet has a cell in hand: whoever has pressed its tab types there, and Delete means the cell.
    const isTouch = (nativeEvent as PointerEvent).pointerType === 'touch';
    if (isSheet && canEdit && detail === 1 && !isTouch) onOp('focus-writing', index);
  };
  const onTabKey = (index: number) => (event: KeyboardEvent<HTMLElement>) => {
    if (!canEdit) return;
    const by = { ArrowUp: -1, ArrowDown: 1 }[event.key] as 1 | -1 | undefined;
    if (event.key === 'F2') setRenaming(keyAt(index));
    else if (event.key === 'Delete') void remove(index, true);
    else if (event.altKey && by) move(index, by);
    else return;
    event.preventDefault();
  };
  const dropSide = (index: number) => {
    if (dropAt === index) return 'before';
    return dropAt === tabs.length && index === tabs.length - 1 ? 'after' : undefined;
  };
  const dragProps = (index: number) => ({
    draggable: canEdit && renaming !== keyAt(index),
    onDragStart(event: DragEvent) {
      dragged.current = keyAt(index);
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData('text/plain', nameOf(index));
    },
    onDragOver(event: DragEvent<HTMLElement>) {
      if (dragged.current === null) return;
      event.preventDefault();
      const { top, height } = event.currentTarget.getBoundingClientRect();
      let place = event.clientY < top + height / 2 ? index : endOfFamily(levels, index);
      // No tab comes between another one and its sub-tabs, and takes them over.
      const level = levels[placeOf(dragged.current)] ?? 0;
      while (place < tabs.length && levels[place]! > level) place++;
      setDropAt(place);
    },
    onDragEnd() {
      dragged.current = null;
      setDropAt(null);
    },
    onDrop(event: DragEvent) {
      event.preventDefault();
      const from = dragged.current === null ? -1 : placeOf(dragged.current);
      if (from >= 0 && dropAt !== null) onOp('move', from, dropAt);
      dragged.current = null;
      setDropAt(null);
    },
  });

  return (
    <nav
      ref={rail}
      className="lx-rail tr-rail"
      tabIndex={-1}
      aria-label={t('doc.tabsAndOutline')}
      data-testid="doc-tabs-rail"
      style={{ '--tr-width': `${width}px` } as CSSProperties}
      onKeyDownCapture={typeAhead}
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
        {tabs.map((tab, index) => {
          if (foldedAbove(index) >= 0) return null;
          const key = keyAt(index);
          const hasSubtabs = endOfFamily(levels, index) > index + 1;
          const isFolded = folded.has(key);
          const name = nameOf(index);
          return (
            <li key={key} data-drop={dropSide(index)}>
              <div
                className="tr-tab"
                data-active={index === marked || undefined}
                style={{ '--tr-depth': tab.level } as CSSProperties}
                {...dragProps(index)}
              >
                {hasSubtabs && (
                  <button
                    type="button"
                    className="tr-small tr-fold"
                    aria-expanded={!isFolded}
                    aria-label={t(isFolded ? 'doc.unfoldTab' : 'doc.foldTab', { name })}
                    onClick={() => fold(key, !isFolded)}
                  >
                    <ChevronRight size={14} aria-hidden="true" />
                  </button>
                )}
                {renaming === key ? (
                  <TabNameField
                    id={tab.id}
                    name={name}
                    typed={typedAhead.current}
                    label={t('doc.tabNameField')}
                    onCommit={(title) => actOn(key, (at) => onOp('rename', at, title))()}
                    onDone={(toWriting) => {
                      typedAhead.current = '';
                      setRenaming(null);
                      if (toWriting) actOn(key, (at) => onOp('focus-writing', at))();
                    }}
                  />
                ) : (
                  <button
                    type="button"
                    className="tr-name"
                    aria-current={index === active ? 'page' : index === marked ? 'true' : undefined}
                    title={name}
                    onClick={(event) => show(index, event)}
                    onDoubleClick={() => canEdit && setRenaming(key)}
                    onKeyDown={onTabKey(index)}
                  >
                    {name}
                  </button>
                )}
                {canEdit && (
                  <button
                    type="button"
                    className="tr-small"
                    aria-haspopup="menu"
                    aria-label={t('doc.tabMenu', { name })}
                    onClick={(event) => openMenu(index, event.currentTarget)}
                  >
                    <Ellipsis size={16} aria-hidden="true" />
                  </button>
                )}
              </div>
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
