// What is counted of each aid of the editor, in rows.
import type { PageEditingStats } from '#shared/service/admin/analytics/page-editing.ts';
import type { EditorAiCensusRow } from '#shared/telemetry/editor-ai.ts';
import {
  type CellDef,
  type CellRate,
  type Cells,
  cellsFor,
  type PeColumn,
  type RateDef,
  rateFor,
} from './cells.ts';
import { subLabel } from './labels.ts';

/**
 * Picks census rows by `part` and adds up, for each column in `cells`, the actions named there.
 * `rate` divides columns, not actions, so it needs columns that `cells` fills.
 */
interface RowDef {
  part: string;
  label: string;
  cells: CellDef;
  rate?: RateDef;
  /** It has a row for each thing that was offered. */
  subs?: true;
  /** Columns that not everything offered is counted in: a 0 there is no measure. */
  partly?: readonly PeColumn[];
}

/**
 * `feature` has to be the very word in the census rows, since peSections picks them by it. The
 * rows come out in the order they have here.
 */
interface SectionDef {
  feature: string;
  title: string;
  rows: readonly RowDef[];
  /** Of parts that have no row of their own. */
  fallback: CellDef;
  /**
   * Goes with `fallback`: it has to name columns that are filled there.
   */
  fallbackRate?: RateDef;
  note?: string;
}

/**
 * Two columns gather two actions each: 3 accepted and 2 accepted_word make 5 accepted, and
 * typed_past and left both count as ignored.
 */
const OFFER: CellDef = {
  shown: ['shown'],
  accepted: ['accepted', 'accepted_word'],
  dismissed: ['dismissed'],
  ignored: ['typed_past', 'left'],
  undone: ['undone'],
};
/**
 * "accepted" is the column here, so offers taken by the word are in the rate too.
 */
const TAKE: RateDef = { num: ['accepted'], den: 'shown' };
/**
 * What the menu lists and what is chosen from it go into the same columns as offers in the text,
 * so TAKE works for both.
 */
const ITEM: CellDef = { shown: ['listed'], accepted: ['chosen'] };
/**
 * Hovering over a row is what counts as clicked for a finding.
 */
const FINDING: CellDef = { shown: ['listed'], clicked: ['row_hovered'], run: ['run'] };
/**
 * Findings have no accepted column: running one is how it is taken, which is why takenOf adds up
 * both columns.
 */
const APPLIED: RateDef = { num: ['run'], den: 'shown' };

/**
 * The order here is the order of the answer. A part that is missing here isn't lost: it gets a row
 * by the section's fallback. A row without a rate, such as the chip or the menu itself, stays out
 * of takenOf.
 */
export const PE_SECTIONS: readonly SectionDef[] = [
  {
    feature: 'autocomplete',
    title: 'Suggestions while writing',
    rows: [
      { part: 'text', label: 'The next words', cells: OFFER, rate: TAKE },
      {
        part: 'word',
        label: 'The rest of a word',
        cells: { shown: ['shown'], accepted: ['accepted'] },
        rate: TAKE,
      },
      { part: 'rewrite', label: 'Another wording', cells: OFFER, rate: TAKE },
      { part: 'element', label: 'Something to put in', cells: OFFER, rate: TAKE, subs: true },
      { part: 'box', label: 'Text for a box', cells: OFFER, rate: TAKE },
      { part: 'gap', label: 'Words for a gap', cells: OFFER, rate: TAKE },
      { part: 'asked', label: 'Asked for by key', cells: OFFER, rate: TAKE },
      {
        part: 'switch',
        label: 'Turning suggestions off',
        cells: { shown: ['off_offered'], clicked: ['turned_off'] },
      },
    ],
    fallback: OFFER,
    fallbackRate: TAKE,
  },
  {
    feature: 'page_intel',
    title: 'Checks of the page',
    rows: [
      {
        part: 'box',
        label: 'The chip and its panel',
        cells: { shown: ['chip_shown'], clicked: ['sheet_opened'], dismissed: ['sheet_closed'] },
      },
      { part: 'issue', label: 'Mistakes found', cells: FINDING, rate: APPLIED, subs: true, partly: ['shown'] },
      { part: 'change', label: 'Ideas', cells: FINDING, rate: APPLIED, subs: true, partly: ['shown'] },
      {
        part: 'prompt',
        label: 'Asking about the page',
        cells: { clicked: ['clicked'], run: ['tab_ask'], dismissed: ['dismissed'] },
      },
    ],
    fallback: FINDING,
    fallbackRate: APPLIED,
    note: 'What was found is listed as a whole. What it is about is counted once somebody looks at it.',
  },
  {
    feature: 'at_menu',
    title: 'The insert menu',
    rows: [
      {
        part: 'menu',
        label: 'The menu itself',
        cells: { shown: ['opened'], dismissed: ['dismissed'] },
        subs: true,
        partly: ['shown', 'dismissed'],
      },
      { part: 'block', label: 'Blocks', cells: ITEM, rate: TAKE, subs: true },
      { part: 'media', label: 'Pictures and films', cells: ITEM, rate: TAKE },
      { part: 'create', label: 'Things for Vyr to make', cells: ITEM, rate: TAKE, subs: true },
      { part: 'source', label: 'The table to make it of', cells: ITEM, rate: TAKE },
      { part: 'suggested', label: 'Suggested for the page', cells: ITEM, rate: TAKE },
      { part: 'link', label: 'Links to own pages', cells: ITEM, rate: TAKE },
      { part: 'more', label: '“More”', cells: ITEM, rate: TAKE },
      {
        part: 'ask',
        label: 'Asking in own words',
        cells: { shown: ['listed'], run: ['asked'] },
        rate: APPLIED,
      },
    ],
    fallback: ITEM,
    fallbackRate: TAKE,
  },
];

export interface RowView {
  /**
   * The feature, the part and, for a sub, the sub, joined by colons: "at_menu:block:table". This
   * keeps apart equal part names such as "box", which two features have.
   */
  key: string;
  label: string;
  /** It is a part of the row before it. */
  sub: boolean;
  /**
   * A column that is absent isn't 0: it isn't counted for this row.
   */
  cells: Cells;
  /**
   * Null keeps the row out of takenOf.
   */
  rate: CellRate | null;
}

export interface SectionView {
  feature: string;
  title: string;
  note: string | undefined;
  /**
   * Undefined if the stats have no calls under this feature.
   */
  calls: PageEditingStats['calls'][string] | undefined;
  rows: RowView[];
  /** Whether anything was counted. */
  any: boolean;
}

/**
 * Answers each section of the table, even with an empty census. Rows of a feature that has no
 * section are passed over.
 */
export function peSections({ totals, calls }: Pick<PageEditingStats, 'totals' | 'calls'>): SectionView[] {
  return PE_SECTIONS.map(({ feature, title, rows, fallback, fallbackRate, note }) => {
    const own = totals.filter((row) => row.feature === feature);
    const known = new Set(rows.map(({ part }) => part));
    // Parts in the census that the table lacks, each once. Sorting makes their order independent
    // of that of the census.
    const others = [...new Set(own.map(({ part }) => part))].filter((part) => !known.has(part)).sort();
    // The table's rows come first and stay even when nothing was counted. Fallback rows have no
    // `subs`, so their subs are only counted within the part.
    const all: RowDef[] = [
      ...rows,
      ...others.map((part) => ({ part, label: subLabel(part), cells: fallback, rate: fallbackRate })),
    ];
    // `any` looks at the census rows and not at the cells, so it is also true for an action that
    // no column takes.
    return {
      feature,
      title,
      note,
      calls: calls[feature],
      rows: all.flatMap((row) => [
        viewOf(feature, own, row, null),
        ...(row.subs ? subRows(feature, own, row) : []),
      ]),
      any: own.some(({ n }) => n > 0),
    };
  });
}

/** Those that were shown most come first. */
function subRows(feature: string, totals: readonly EditorAiCensusRow[], row: RowDef): RowView[] {
  // Several actions of one sub still make one row, hence the set. Rows with an empty sub belong to
  // the part alone and give none.
  const subs = new Set(totals.flatMap(({ part, sub }) => (part === row.part && sub ? sub : [])));
  // The views are made before sorting, since the order needs their cells and labels. A sub whose
  // shown was taken away counts as 0 here: "slash" opened 3 times comes before "escape", which was
  // only dismissed.
  return [...subs]
    .map((sub) => viewOf(feature, totals, row, sub))
    .sort((a, b) => (b.cells.shown ?? 0) - (a.cells.shown ?? 0) || a.label.localeCompare(b.label));
}

function viewOf(
  feature: string,
  totals: readonly EditorAiCensusRow[],
  row: RowDef,
  sub: string | null,
): RowView {
  // With null for the sub, the whole part is counted, its subs included; otherwise that sub alone.
  const cells = cellsFor(totals, row.part, sub, row.cells);
  // Has to come before the rate is worked out, so that it sees the column as absent. Only a 0 in
  // the row of a sub is taken away: a real count stays, and the part keeps its 0.
  if (sub !== null) for (const column of row.partly ?? []) if (cells[column] === 0) delete cells[column];
  return {
    key: sub === null ? `${feature}:${row.part}` : `${feature}:${row.part}:${sub}`,
    label: sub === null ? row.label : subLabel(sub),
    sub: sub !== null,
    cells,
    rate: rateFor(cells, row.rate),
  };
}

/** How many offers there were, and how many of them were taken, of all rows that say so. */
export function takenOf(sections: readonly SectionView[]): { shown: number; taken: number } {
  // Rows of subs are left out because their part includes them: adding both would count an offer
  // twice.
  const rows = sections.flatMap((section) => section.rows).filter(({ sub, rate }) => !sub && rate !== null);
  const sumOf = (column: 'shown' | 'accepted' | 'run') =>
    rows.reduce((sum, { cells }) => sum + (cells[column] ?? 0), 0);
  // A row with a rate fills either accepted or run, never both, so the sums don't overlap. With 4
  // chosen of 10 listed and 1 run of 5 found, this gives 15 shown and 5 taken.
  return { shown: sumOf('shown'), taken: sumOf('accepted') + sumOf('run') };
}
