// What becomes of the AI's offers while people edit a page.
import type { EditorAiCensusRow } from '../../../telemetry/editor-ai.ts';
import type { CountryCount, SheetWindow } from './window.ts';

/**
 * "everyone": the census, which has no more than counts. "sample": those who have allowed more, of whom it is also known what kind
 * of page they had before them.
 */
export const PE_SOURCES = ['everyone', 'sample'] as const;
export type PeSource = (typeof PE_SOURCES)[number];

export const PAGE_KINDS = ['doc', 'slides', 'page', 'sheet'] as const;
export type PageKind = (typeof PAGE_KINDS)[number];

/** It is asked with `source`, and of the sample also with `kind`. */
export interface PageEditingStats {
  window: SheetWindow;
  /** To choose one from. */
  countries: CountryCount[];
  source: PeSource;
  totals: EditorAiCensusRow[];
  /** How many offers were counted on each kind of page, whichever one is chosen; "unknown" where nobody knows. */
  pages: { kind: string; n: number }[];
  /** What the AI was asked for each feature. Of the sample nobody knows. */
  calls: Record<string, { calls: number; failed: number; p50Ms: number | null; costUsd: number }>;
}
