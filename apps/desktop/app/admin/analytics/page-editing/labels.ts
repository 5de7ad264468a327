// The words for what the editor's AI can offer, and for where it was offered.
import { PAGE_KINDS, type PageKind, type PeSource } from '#shared/service/admin/analytics/page-editing.ts';
import { labelFor } from '../sheet/labels.ts';

const SUB_LABEL: Readonly<Record<string, string>> = {
  photo: 'Photo search',
  explainer: 'Explainer video',
  narration: 'Narration',
  interactive: 'Interactive block',
  drawing: 'Drawing',
  diagram: 'Diagram',
  list: 'Checklist',
  other: 'Other',
  unknown: 'Unknown',
};

/** Of an offered thing, or of a kind of offer that has no words of its own: "answer-key" is "Answer key". */
export function subLabel(key: string): string {
  if (Object.hasOwn(SUB_LABEL, key)) return SUB_LABEL[key]!;
  return key.slice(0, 1).toUpperCase() + key.slice(1).replaceAll('-', ' ');
}

export const SOURCE_LABEL: Record<PeSource, string> = { everyone: 'Everyone', sample: 'Cookie sample' };

/** In the order in which they are listed. */
export const KIND_ORDER = PAGE_KINDS;
const KIND_LABEL: Record<PageKind | 'unknown', string> = {
  doc: 'Docs',
  slides: 'Slides',
  page: 'Pages',
  sheet: 'Sheets',
  unknown: 'Not recorded',
};

export const pageKindLabel = (kind: string): string => labelFor(KIND_LABEL, kind);
