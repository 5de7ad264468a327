// Where an answer came from: the file, and the line that shows the value, with everybody else's numbers hidden.

import type { DocRecord, FactPick } from '../records/doc-record.ts';
import { maskContext } from '../sensitive/masks.ts';

type Span = [start: number, end: number];

export interface AnswerSource {
  /** The document's reference. */
  ref: string;
  name: string;
  folder: string;
  /** ISO 8601, in UTC. */
  modifiedAt: string;
  docDate?: string;
  line: string;
  /** Where the value stands in `line`. */
  span: Span;
}

const WINDOW = 240;
const LONGEST_NAME = 200;
const LONGEST_LABEL = 48;

/** The text around a value, and where the value stands in it. Most of the room goes to what comes before. */
export function lineAround(line: string, [from, to]: Span, window = WINDOW): { ctx: string; sp: Span } {
  if (to <= window || line.length <= window) return inside(line.slice(0, window), from, to);
  const room = Math.max(0, window - (to - from));
  let start = Math.max(0, from - Math.floor(0.7 * room));
  if (start > 0) {
    const space = line.indexOf(' ', start);
    if (space >= 0 && space < from) start = space + 1;
  }
  const lead = start > 0 ? '… ' : '';
  const moved = lead.length - start;
  return inside(lead + line.slice(start, start + window), from + moved, to + moved);
}

export function sourceOf(rec: DocRecord, folder: string, pick: FactPick): AnswerSource {
  const { ctx, sp } =
    pick.line.trim() === pick.value.trim() ? inside('', 0, 0) : lineAround(pick.line, pick.span);
  const value = ctx.slice(...sp);
  const isSecret = rec.sensitive.includes('secret');
  return {
    ref: rec.id,
    name: rec.name.slice(0, LONGEST_NAME),
    folder: folder.slice(0, LONGEST_NAME),
    modifiedAt: new Date(Number.isFinite(rec.mtimeMs) ? rec.mtimeMs : 0).toISOString(),
    ...(rec.docDate && { docDate: rec.docDate }),
    line: isSecret ? value : maskContext(ctx, sp),
    span: isSecret ? [0, value.length] : sp,
  };
}

const NUMBER_NEXT = /\s(?=[$€£]?\d[\d.,]{0,30}\s)/;

/** The printed label before a value. The number of a form's box stays with it: "1 Wages". */
export function labelOf({ line, span }: FactPick): string | undefined {
  const before = line.slice(0, span[0]);
  let end = before.length;
  while (end > 0 && /[\s:：#.\-–=/|·]/.test(before[end - 1]!)) end--;
  const text = before.slice(0, end).trim();
  if (text.length > LONGEST_LABEL || !/\p{L}{2}/u.test(text)) return undefined;
  const label = text.split(NUMBER_NEXT).at(-1)!.trim();
  return label.length >= 2 ? label : undefined;
}

function inside(ctx: string, start: number, end: number): { ctx: string; sp: Span } {
  const from = Math.min(Math.max(0, start), ctx.length);
  return { ctx, sp: [from, Math.min(Math.max(from, end), ctx.length)] };
}
