// The paper that a document is written on, as it stands in the page's markup.
import {
  DOC_DEFAULTS,
  DOC_MODES,
  DOC_PAGE_ORIENTATIONS,
  DOC_PAGE_SIZES,
  type DocMode,
  type DocPageOrientation,
  type DocPageSize,
} from '../page/format/document-values.ts';
import { DOC_V1, VISUAL_CONTRACT_ATTR } from '../page/format/visual-contracts.ts';
import { attributeSpans, attributeText, TagReader } from '../page/markup-tags.ts';
import { DOC_MODE_ATTR, PAGE_MARGIN_ATTR, PAGE_ORIENTATION_ATTR, PAGE_SIZE_ATTR } from './document-markup.ts';

export interface DocPageSetup {
  size: DocPageSize;
  orientation: DocPageOrientation;
  /** As it is written, and in inches. */
  margin: string;
  marginIn: number;
  mode: DocMode;
}

/** Width and height of each paper when it stands upright, in inches. */
export const DOC_PAGE_INCHES: Readonly<Record<DocPageSize, { w: number; h: number }>> = {
  letter: { w: 8.5, h: 11 },
  a4: { w: 210 / 25.4, h: 297 / 25.4 },
  legal: { w: 8.5, h: 14 },
  a3: { w: 297 / 25.4, h: 420 / 25.4 },
  a5: { w: 148 / 25.4, h: 210 / 25.4 },
  b5: { w: 176 / 25.4, h: 250 / 25.4 },
  tabloid: { w: 11, h: 17 },
  statement: { w: 5.5, h: 8.5 },
  executive: { w: 7.25, h: 10.5 },
  folio: { w: 8.5, h: 13 },
};

/** Null when the page is no document. A value that there isn't counts as the default. */
export function readDocPageSetup(html: string): DocPageSetup | null {
  const root = rootAttributes(html);
  if (!root) return null;
  const written = (name: string) => root.get(name) ?? '';
  const oneOf = <Value extends string>(name: string, values: readonly Value[], otherwise: Value) =>
    values.find((value) => value === written(name)) ?? otherwise;
  const margin = written(PAGE_MARGIN_ATTR) || DOC_DEFAULTS.margin;
  return {
    size: oneOf(PAGE_SIZE_ATTR, DOC_PAGE_SIZES, DOC_DEFAULTS.pageSize),
    orientation: oneOf(PAGE_ORIENTATION_ATTR, DOC_PAGE_ORIENTATIONS, DOC_DEFAULTS.orientation),
    mode: oneOf(DOC_MODE_ATTR, DOC_MODES, DOC_DEFAULTS.mode),
    margin,
    marginIn: lengthToInches(margin) ?? 1,
  };
}

/** Null for a text that is no length. A number alone counts in pixels. */
export function lengthToInches(text: string): number | null {
  const [, number, unit] = /^\s*(-?[\d.]+)\s*(in|cm|mm|pt|pc|px)?\s*$/i.exec(text) ?? [];
  const length = Number(number);
  if (!number || !Number.isFinite(length)) return null;
  return length / PER_INCH[(unit ?? 'px').toLowerCase()]!;
}

/** Only quoted values count. */
function rootAttributes(html: string): Map<string, string> | null {
  if (!html.includes(VISUAL_CONTRACT_ATTR)) return null;
  const tags = new TagReader(html);
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.end - tags.nameEnd < VISUAL_CONTRACT_ATTR.length) continue;
    const quoted = attributeSpans(html, tags.nameEnd).filter(({ end }) => /["']/.test(html[end - 1]!));
    const attributes = new Map(quoted.map((span) => [span.name, attributeText(html, span)]));
    if (attributes.get(VISUAL_CONTRACT_ATTR) === DOC_V1.id) return attributes;
  }
  return null;
}

const PER_INCH: Record<string, number> = { in: 1, cm: 2.54, mm: 25.4, pt: 72, pc: 6, px: 96 };
