// The column beside a document: its tabs with their sub-tabs, and the outline of the one that is shown. Tabs are added,
// named, moved and removed here; the page's frame carries each change out.
import { ChevronRight, Ellipsis, Plus } from 'lucide-react';
import {
  type CSSProperties,
  type DragEvent,
  type KeyboardEvent,
  type ReactNode,
  useRef,
  useState,
} from 'react';
import { endOfFamily, type NewTab, type TabOperations } from '#shared/documents/document-tabs.ts';
import { useDriveMenu } from '../../core/kit/menus/drive-menu.tsx';
import type { DriveMenuItem } from '../../core/kit/menus/menu-rows.ts';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { RailSearchButton } from '../shell-frame/rail-search-button.tsx';
import { useMarkPlace } from './moving-mark.ts';
import { menuGlyph, PanelGlyph } from './rail-glyphs.tsx';
import { useRailWidth } from './rail-width.ts';
import { useReadHeading } from './read-heading.ts';
import type { DocTabEntry, HeadingEntry } from './tab-outline.ts';
import { TabOutline } from './tab-outline-list.tsx';
import './tabs-rail.css';

export type OnTabOp = <K extends keyof TabOperations>(kind: K, index: number, value?: TabOperations[K]) => void;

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
  /** Stands below the tabs. */
  foot?: ReactNode;
}

/** By then the frame has made the tab, and the shell has heard of it. */
const RENAME_AFTER_MS = 260;

export function DocumentTabsRail(props: DocumentTabsRailProps): ReactNode {
  const { tabs, headings, active, isSheet, canEdit, onOp } = props;
  const { t } = useTranslation();
  const rail = useRef<HTMLElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const menu = useDriveMenu();
  const { width, edge } = useRailWidth(rail);
  const [folded, setFolded] = useState<ReadonlySet<number>>(new Set());
  const [renaming, setRenaming] = useState<number | null>(null);
  const [dropAt, setDropAt] = useState<number | null>(null);
  const dragged = useRef<number | null>(null);
  const { reading, hold } = useReadHeading();
  const mark = useMarkPlace(list, '[data-active]');

  const levels = tabs.map(({ level }) => level);
  const nameOf = (index: number) => tabs[index]?.title || t('doc.tabName', { count: index + 1 });
  const newTab = (): NewTab => ({
    title: t(isSheet ? 'doc.sheetName' : 'doc.tabName', { count: tabs.length + 1 }),
    hint: t('doc.bodyHint'),
  });
  const fold = (index: number, isFolded: boolean) =>
    setFolded((now) => new Set(isFolded ? [...now, index] : [...now].filter((other) => other !== index)));
  const isInFolded = (index: number) =>
    [...folded].some((above) => above < index && index < endOfFamily(levels, above));
  const change: OnTabOp = (kind, index, value) => {
    // The places that are remembered are those of the tabs as they were.
    if (kind !== 'rename') setFolded(new Set());
    onOp(kind, index, value);
  };

  const addTab = () => {
    change('add', tabs.length, newTab());
    setTimeout(() => setRenaming(tabs.length), RENAME_AFTER_MS);
  };
  const addSubtab = (index: number) => {
    menu.close();
    change('subtab', index, newTab());
    setTimeout(() => setRenaming(endOfFamily(levels, index)), RENAME_AFTER_MS);
  };
  const remove = async (index: number) => {
    const question = t('doc.deleteTabs', { name: nameOf(index) });
    const hasSubtabs = endOfFamily(levels, index) > index + 1;
    if (hasSubtabs && !(await showConfirmOverlay(question, { danger: true, confirmLabel: t('doc.deleteTab') })))
      return;
    change('delete', index);
    showToast(t('doc.tabDeleted', { name: nameOf(index) }), {
      action: { label: t('common.undo'), onClick: props.onUndo },
    });
    // The row that had the keyboard is gone.
    setTimeout(
      () => list.current?.querySelector<HTMLElement>('[data-active] .tr-name')?.focus(),
      RENAME_AFTER_MS,
    );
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
    if (to !== null) change('move', index, to);
  };
  const choose = (heading: HeadingEntry) => {
    if (heading.id) hold(heading.id);
    onOp('goto', active);
    if (heading.id) props.onGoToAnchor?.(heading.id);
  };

  const rowsFor = (index: number): DriveMenuItem[] => [
    {
      id: 'rename-tab',
      label: t('doc.renameTab'),
      icon: menuGlyph('rename'),
      onSelect: () => setRenaming(index),
    },
    ...(isSheet
      ? []
      : [
          {
            id: 'add-subtab',
            label: t('doc.addSubtab'),
            icon: menuGlyph('subtab'),
            onSelect: () => addSubtab(index),
          },
        ]),
    {
      id: 'move-tab-up',
      label: t('doc.moveTabUp'),
      icon: menuGlyph('up'),
      disabled: placeFor(index, -1) === null,
      onSelect: () => move(index, -1),
    },
    {
      id: 'move-tab-down',
      label: t('doc.moveTabDown'),
      icon: menuGlyph('down'),
      disabled: placeFor(index, 1) === null,
      onSelect: () => move(index, 1),
    },
    { separator: true },
    {
      id: 'delete-tab',
      label: t('doc.deleteTab'),
      icon: menuGlyph('delete'),
      danger: true,
      disabled: endOfFamily(levels, index) - index === tabs.length,
      onSelect: () => void remove(index),
    },
  ];
  const openMenu = (index: number, el: HTMLElement) =>
    menu.openAt(rowsFor(index), { el }, t('doc.tabMenu', { name: nameOf(index) }));

  const onTabKey = (index: number) => (event: KeyboardEvent<HTMLElement>) => {
    if (!canEdit) return;
    const by = { ArrowUp: -1, ArrowDown: 1 }[event.key] as 1 | -1 | undefined;
    if (event.key === 'F2') setRenaming(index);
    else if (event.key === 'Delete') void remove(index);
    else if (event.altKey && by) move(index, by);
    else return;
    event.preventDefault();
  };
  const dropSide = (index: number) => {
    if (dropAt === index) return 'before';
    return dropAt === tabs.length && index === tabs.length - 1 ? 'after' : undefined;
  };
  const dragProps = (index: number) => ({
    draggable: canEdit && renaming !== index,
    onDragStart(event: DragEvent) {
      dragged.current = index;
      event.dataTransfer.effectAllowed = 'move';
      event.dataTransfer.setData('text/plain', nameOf(index));
    },
    onDragOver(event: DragEvent<HTMLElement>) {
      if (dragged.current === null) return;
      event.preventDefault();
      const { top, height } = event.currentTarget.getBoundingClientRect();
      setDropAt(event.clientY < top + height / 2 ? index : endOfFamily(levels, index));
    },
    onDragEnd() {
      dragged.current = null;
      setDropAt(null);
    },
    onDrop(event: DragEvent) {
      event.preventDefault();
      if (dragged.current !== null && dropAt !== null) change('move', dragged.current, dropAt);
      dragged.current = null;
      setDropAt(null);
    },
  });

  return (
    <nav
      ref={rail}
      className="lx-rail tr-rail"
      aria-label={t('doc.tabsAndOutline')}
      data-testid="doc-tabs-rail"
      style={{ '--tr-width': `${width}px` } as CSSProperties}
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
          if (isInFolded(index)) return null;
          const hasSubtabs = endOfFamily(levels, index) > index + 1;
          const isFolded = folded.has(index);
          const name = nameOf(index);
          return (
            <li key={index} data-drop={dropSide(index)}>
              <div
                className="tr-tab"
                data-active={index === active || undefined}
                style={{ '--tr-depth': tab.level } as CSSProperties}
                {...dragProps(index)}
              >
                {hasSubtabs && (
                  <button
                    type="button"
                    className="tr-small tr-fold"
                    aria-expanded={!isFolded}
                    aria-label={t(isFolded ? 'doc.unfoldTab' : 'doc.foldTab', { name })}
                    onClick={() => fold(index, !isFolded)}
                  >
                    <ChevronRight size={14} aria-hidden="true" />
                  </button>
                )}
                {renaming === index ? (
                  <NameField
                    name={name}
                    label={t('doc.tabNameField')}
                    onCommit={(title) => onOp('rename', index, title)}
                    onDone={(toWriting) => {
                      setRenaming(null);
                      if (toWriting) onOp('focus-writing', index);
                    }}
                  />
                ) : (
                  <button
                    type="button"
                    className="tr-name"
                    aria-current={index === active ? 'page' : undefined}
                    title={name}
                    onClick={() => onOp('goto', index)}
                    onDoubleClick={() => canEdit && setRenaming(index)}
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
              {index === active && !isSheet && (
                <TabOutline
                  key={index}
                  headings={headings}
                  reading={reading}
                  label={t('doc.outlineOf', { name })}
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

interface NameFieldProps {
  name: string;
  label: string;
  onCommit(name: string): void;
  /** `toWriting`: the person wants to go on writing. */
  onDone(toWriting: boolean): void;
}

function NameField({ name, label, onCommit, onDone }: NameFieldProps): ReactNode {
  const isOver = useRef(false);
  const end = (value: string | null, toWriting = false) => {
    if (isOver.current) return;
    isOver.current = true;
    if (value !== null) onCommit(value);
    onDone(toWriting);
  };
  return (
    <input
      className="tr-name-field"
      aria-label={label}
      defaultValue={name}
      ref={(field) => {
        if (!field || field === document.activeElement) return;
        field.focus();
        field.select();
      }}
      onBlur={(event) => end(event.target.value)}
      onKeyDown={(event) => {
        if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
        event.preventDefault();
        event.stopPropagation();
        if (event.key === 'Enter') end(event.currentTarget.value, true);
        else end(null);
      }}
    />
  );
}
