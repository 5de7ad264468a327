// The kinds of things that people have made by the AI.
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { SERIES_COLORS } from '../sheet/colors.ts';
import { labelFor } from '../sheet/labels.ts';
import { type Rate, rate } from '../sheet/rates.ts';

export type KindRow = GenerationStats['kinds'][number];

const KIND_LABEL: Readonly<Record<string, string>> = {
  page: 'Pages',
  deck: 'Decks',
  doc: 'Documents',
  image: 'Pictures',
  sheet: 'Spreadsheets',
  form: 'Forms',
  explainer: 'Video explainers',
  audio: 'Audio',
  project: 'Projects',
  infographic: 'Infographics',
  edit: 'AI edits',
  chat_doc: 'Documents from chat',
  chat_image: 'Pictures from chat',
  chat_sheet: 'Spreadsheets from chat',
  chat_pdf: 'PDFs from chat',
};

/** In the plural: it can begin a sentence. */
export const kindLabel = (kind: string): string => labelFor(KIND_LABEL, kind);

/** What a sheet can be of. */
export const GEN_KIND_CODEC_VALUES = ['all', ...Object.keys(KIND_LABEL).filter((kind) => kind !== 'edit')];

/** Those with a series of their own in the trend. */
export const TREND_ORDER = ['page', 'deck', 'doc', 'image', 'sheet', 'form', 'explainer'] as const;

export const KIND_COLOR: Readonly<Record<string, string>> = Object.fromEntries(
  TREND_ORDER.map((kind, index) => [kind, SERIES_COLORS[index]!]),
);
export const CHAT_FILES_COLOR = SERIES_COLORS[TREND_ORDER.length]!;

/** Changes of existing work aren't among them. */
export const madeKinds = ({ kinds }: Pick<GenerationStats, 'kinds'>): KindRow[] =>
  kinds.filter(({ kind }) => kind !== 'edit');

/** Of the runs that have ended. */
export const failShare = ({ succeeded, failed, cancelled }: KindRow): Rate =>
  rate(failed, succeeded + failed + cancelled);

export const GEN_SORTS = ['made', 'cost', 'failed', 'time'] as const;
export type GenSort = (typeof GEN_SORTS)[number];

const VALUES: Record<GenSort, (row: KindRow) => number> = {
  made: ({ made }) => made,
  cost: ({ costUsd }) => costUsd,
  failed: (row) => failShare(row).value ?? -1,
  time: ({ p50Ms }) => p50Ms ?? -1,
};

/** From high to low. */
export function sortKinds(rows: readonly KindRow[], sort: GenSort): KindRow[] {
  const figureOf = VALUES[sort];
  return rows.toSorted((a, b) => figureOf(b) - figureOf(a) || b.made - a.made || a.kind.localeCompare(b.kind));
}
