// Several documents in one ask, and which of them have come.

import { BETWEEN_LINES } from '#shared/asks/request/items.ts';
import { parseRequestV2 } from '#shared/asks/request/parse-request-v2.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { foldText } from '#shared/text/fold.ts';

export const LIST_MAX = 12;

export interface ListCheck {
  ok: boolean;
  /** The ask that is made of the lines. */
  text: string;
  items: string[];
}

/** What was begun, with each of its things on a line. */
export function asLines(ask: string): string {
  return ask.replaceAll(ask.includes(BETWEEN_LINES) ? BETWEEN_LINES : ', ', '\n');
}

/** Only where each line is understood as one document. */
export function checkList(lines: readonly string[], now: Date): ListCheck {
  const text = lines.join(BETWEEN_LINES);
  if (lines.length < 2 || lines.length > LIST_MAX) return { ok: false, text, items: [] };
  const { shape, items = [] } = parseRequestV2(text, { now });
  const isWhole = shape === 'set' && items.length === lines.length;
  return { ok: isWhole && text.length <= TEAMMATE_LIMITS.textMax, text, items };
}

export interface ListArrival {
  /** Each thing that was asked for, with its places among what came. */
  lines: { item: string; entries: number[] }[];
  missing: string[];
}

/** Null for what is no list, and where nothing that came says what it is. */
export function listArrival(
  askText: string,
  entries: readonly Pick<ReceivedFile, 'role'>[],
  now: Date,
): ListArrival | null {
  const { shape, items = [] } = parseRequestV2(askText, { now });
  if (shape !== 'set' || items.length < 2) return null;
  const lines = items.map((item): ListArrival['lines'][number] => ({ item, entries: [] }));
  entries.forEach(({ role = '' }, at) => {
    lines.find(({ item }) => plain(item) === plain(role))?.entries.push(at);
  });
  const missing = lines.filter((line) => !line.entries.length).map(({ item }) => item);
  return entries.length > 0 && missing.length === lines.length ? null : { lines, missing };
}

function plain(text: string): string {
  return foldText(text).replace(/\s+/g, ' ').trim();
}
