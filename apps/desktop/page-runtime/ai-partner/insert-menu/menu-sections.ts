/** What the insert menu lists for a query, in its order. */
import { blockFor } from '#shared/telemetry/editor-ai.ts';
import { fold } from '#shared/text/fold.ts';
import { tr } from '../../core/tool-kit/tool-strings.ts';
import { askFromRow, askRowField } from './ask-row.ts';
import {
  aliasOf,
  type CreateRow,
  createRows,
  isBlankDrawing,
  rowKey,
  rowsCalled,
  rowsNamed,
  typedDescription,
} from './create-rows.ts';
import {
  BASIC_BLOCKS,
  DOC_BLOCKS,
  type DocBlock,
  docBlocksFor,
  hasUseFor,
  LABEL_BLOCKS,
  namesBlock,
} from './doc-blocks.ts';
import { rankCreates } from './ideas.ts';
import { namesKind } from './ranking.ts';
import { readQuery } from './read-query.ts';
import { createRowElement, offRow, rowElement, sectionTitle, setSub, status } from './rows.ts';
import { isPage, mayFind, sourceTerm } from './sources.ts';
import { type Menu, type MenuRow, type PageItem, queryOf } from './state.ts';
import { suggestionSection } from './suggestion-row.ts';
import { datasetsFor, leaveForText, takeCreate, takeMedia, takePage } from './take-row.ts';

export interface MenuContent {
  els: HTMLElement[];
  /** Stands below the list and doesn't scroll. */
  foot: HTMLElement[];
  rows: MenuRow[];
  /** Without anything to choose there is no menu. */
  isWorthIt: boolean;
  /** The row that Enter takes at first; -1 when the query names nothing, so that Enter ends the line that was written. */
  first: number;
}

interface Section {
  title?: string;
  rows: MenuRow[];
  isFinding?: boolean;
}

export function menuSections(menu: Menu): MenuContent {
  const query = queryOf(menu).replace(/\s/g, ' ').trim();
  if (menu.datasetPick) {
    const rows = datasetRows(menu, menu.datasetPick);
    return { ...drawn([{ title: 'datasets', rows }]), foot: [], isWorthIt: true, first: 0 };
  }
  const isLabel = menu.surface === 'label';
  const suggested = suggestionSection(menu);
  const creates = isLabel ? { rows: [] } : createSection(menu, query);
  const blocks = blockRows(menu, query, creates.rows);
  const { kind, partial } = readQuery(query);
  // Whoever types "table" or "form" looks for no picture.
  const hasMedia = kind === null || partial || SHOWN_BY_FILES.has(kind) || sourceTerm(query) !== '';
  const media = menu.found.flatMap((item) => (hasMedia && !isPage(item) ? [mediaRow(menu, item)] : []));
  const [named, others] = pagesFor(menu, query);
  const hasAi = creates.rows.some(({ el }) => el.hasAttribute('data-ai')) || creates.isFinding === true;
  const offers: Section[] = [
    // A drawing that the person makes is a block like others where there is no AI.
    { title: 'blocks', rows: hasAi ? blocks : [...blocks, ...creates.rows] },
    { title: 'create', rows: hasAi ? creates.rows : [], isFinding: creates.isFinding === true },
  ];
  // A form is no formula.
  if (namesKind(query) && !namesBlock(query)) offers.reverse();
  const sections: Section[] = [
    { title: 'pages', rows: named },
    ...offers,
    { title: 'media', rows: media },
    { title: 'pages', rows: others },
  ];
  const { els, rows } = drawn(sections);
  const foot = footRows(menu, query);
  const all = [...suggested.rows, ...rows, ...foot];
  const isNamed =
    !query ||
    named.length + blocks.length > 0 ||
    kind !== null ||
    aliasOf(query) !== null ||
    rowsCalled(query).length > 0 ||
    isLabel;
  const isWanted = menu.trigger?.char === '/' && menu.trigger.isLineStart;
  const hasRows = suggested.els.length > 0 || rows.length > 0 || creates.isFinding === true;
  return {
    els: [...suggested.els, ...els],
    foot: foot.map(({ el }) => el),
    rows: all,
    // One letter may still become anything. One word may be a page that is on its way, or something of the shell's palette.
    isWorthIt:
      hasRows ||
      (foot.length > 0 &&
        (menu.askRow !== null ||
          query.length < 2 ||
          ((isWanted || mayFind(menu)) && /^\S{0,24}$/.test(query)))),
    first: suggested.rows.length + rows.length > 0 && (isNamed || isWanted) ? 0 : -1,
  };
}

const SHOWN_BY_FILES: ReadonlySet<string> = new Set(['image', 'video', 'audio']);

/** Whoever has typed the whole title of a page means that page, unless it is just the word for something that can be made. */
function pagesFor(menu: Menu, query: string): [named: MenuRow[], others: MenuRow[]] {
  const folded = fold(query);
  const { kind, partial, rest } = readQuery(query);
  const isWord =
    (kind !== null && !partial && !rest) || docBlocksFor(query).some(({ name }) => fold(tr(name)) === folded);
  const isNamed = ({ title }: PageItem) => !isWord && fold(title) === folded;
  const pages = menu.found.filter(isPage);
  const rowsOf = (some: readonly PageItem[]) => some.map((page) => pageRow(menu, page));
  return [rowsOf(pages.filter(isNamed)), rowsOf(pages.filter((page) => !isNamed(page)))];
}

function blockRows(menu: Menu, query: string, creates: readonly MenuRow[]): MenuRow[] {
  const { host } = menu;
  const surface = menu.surface;
  const hasDrawing = creates.some(({ create }) => create && isBlankDrawing(create));
  const isOffered = (block: DocBlock) =>
    surface !== null &&
    hasUseFor(surface, block) &&
    !(block.id === 'insertDrawing' && hasDrawing) &&
    host.hasBlock(block.id);
  const basic = surface === 'label' ? LABEL_BLOCKS : BASIC_BLOCKS;
  const wanted = query ? docBlocksFor(query) : DOC_BLOCKS.filter(({ id }) => basic.includes(id));
  return wanted.filter(isOffered).map(({ id, name, icon, told }) => ({
    el: made(menu, `block ${id}`, () => rowElement({ label: tr(name), icon })),
    act() {
      leaveForText(menu);
      host.runDocBlock(id);
    },
    pick: { kind: 'block', block: told ?? 'other' },
  }));
}

/** Until Vyr has said what suits, a line stands in the place of the rows, so that none moves under a hand. */
function createSection(menu: Menu, query: string): { rows: MenuRow[]; isFinding?: boolean } {
  const states = menu.host.elements();
  const isKnown = (row: CreateRow) => isBlankDrawing(row) || stateOf(states, row) !== undefined;
  const namesNone = readQuery(query).kind === null && aliasOf(query) === null;
  const called = [...rowsNamed(query), ...(namesNone ? rowsCalled(query) : [])];
  const wanted = [...new Set([...called, ...createRows(query)])].filter(isKnown);
  const isOpen = namesNone && called.length === 0;
  const typed = typedDescription(query);
  if (menu.ranking === 'waiting' && isOpen) return { rows: [], isFinding: true };
  const ordered = isOpen && menu.ranked.length ? rankCreates(wanted, menu.ranked) : wanted;
  // An empty drawing has no use for a description.
  const useful = isOpen && query ? ordered.filter((row) => !isBlankDrawing(row)) : ordered;
  return { rows: useful.map((row) => createRow(menu, row, typed, stateOf(states, row) === 'off')) };
}

/** What a word says of the source can go beyond the table of rows. */
function stateOf(states: Readonly<Record<string, 'on' | 'off'>>, row: CreateRow): 'on' | 'off' | undefined {
  return states[rowKey(row)] ?? states[rowKey({ kind: row.kind })];
}

function createRow(menu: Menu, row: CreateRow, typed: string, isOff: boolean): MenuRow {
  const { host } = menu;
  const key = rowKey(row);
  if (isOff) {
    const act = () => {
      menu.close();
      host.askUnavailable?.(row.kind, row.source);
    };
    return { el: made(menu, `off ${key} ${row.label}`, () => offRow(row)), act };
  }
  const el = made(menu, `create ${key} ${row.label}`, () => createRowElement(row));
  const sub = typed ? undefined : menu.subs.get(key);
  if (sub) setSub(el, sub);
  else el.querySelector('.lxk-im-sub')?.remove();
  const block = blockFor(row.kind, row.source);
  return {
    el,
    key,
    create: row,
    act: () => takeCreate(menu, row),
    asksFirst() {
      if (datasetsFor(menu, row).length < 2) return false;
      menu.datasetPick = row;
      menu.moved = false;
      menu.render();
      return true;
    },
    pick: { kind: 'create', ...(block && { block }) },
  };
}

/** Vyr named several tables for one kind of element: the person says which. */
function datasetRows(menu: Menu, row: CreateRow): MenuRow[] {
  const key = rowKey(row);
  return datasetsFor(menu, row).map((dataset) => {
    const idea = menu.ideas.find((each) => each.kind === row.kind && each.dataset === dataset);
    return {
      el: made(menu, `dataset ${dataset}`, () =>
        rowElement({ label: dataset, sub: idea?.description, icon: 'table', ai: true }),
      ),
      act() {
        menu.datasets.set(key, dataset);
        if (idea) menu.subs.set(key, idea.description);
        takeCreate(menu, row);
      },
      pick: { kind: 'source' },
    };
  });
}

function mediaRow(menu: Menu, item: Exclude<Menu['found'][number], { path: string }>): MenuRow {
  const { mediaType, url, title } = item;
  const isMoving = mediaType === 'video' || mediaType === 'audio';
  const look = { label: title, icon: isMoving ? mediaType : 'image', ...(!isMoving && { thumbnail: url }) };
  return {
    el: made(menu, `media ${url}`, () => rowElement(look)),
    act: () => takeMedia(menu, item),
    pick: { kind: 'media' },
  };
}

function pageRow(menu: Menu, item: Extract<Menu['found'][number], { path: string }>): MenuRow {
  // A main page is called like its folder.
  const folder = item.path
    .split('/')
    .slice(1, -1)
    .filter((name) => name !== item.title)
    .join(' / ');
  return {
    el: made(menu, `page ${item.path}`, () => rowElement({ label: item.title, sub: folder, icon: 'page' })),
    act: () => takePage(menu, item),
    pick: { kind: 'link' },
  };
}

function footRows(menu: Menu, query: string): MenuRow[] {
  const { host } = menu;
  const rows: MenuRow[] = [];
  if (host.askHere)
    rows.push({ el: askRowField(menu, query), act: () => askFromRow(menu), pick: { kind: 'ask' } });
  if (host.openPalette && menu.surface === 'doc')
    rows.push({
      el: made(menu, 'more', () => {
        const el = rowElement({ label: tr('toolDialogs.insertMenu.more'), icon: 'more' });
        // It stands outside the list.
        el.removeAttribute('role');
        el.removeAttribute('aria-selected');
        return el;
      }),
      act() {
        leaveForText(menu);
        host.openPalette?.(query);
      },
      pick: { kind: 'more' },
    });
  return rows;
}

function drawn(sections: readonly Section[]): { els: HTMLElement[]; rows: MenuRow[] } {
  const shown = sections.filter(({ rows, isFinding }) => rows.length > 0 || isFinding);
  const els = shown.flatMap(({ title, rows, isFinding }) => [
    // A single list needs no title.
    ...(title && (shown.length > 1 || title === 'datasets') ? [sectionTitle(title)] : []),
    ...rows.map(({ el }) => el),
    ...(isFinding ? [status()] : []),
  ]);
  return { els, rows: shown.flatMap(({ rows }) => rows) };
}

function made({ made: kept }: Menu, name: string, make: () => HTMLElement): HTMLElement {
  const el = kept.get(name) ?? make();
  kept.set(name, el);
  return el;
}
