// What begins an edit, made sure of.
import { climbs } from '#shared/files/drive-path.ts';
import { ELEMENT_ID_PATTERN } from '#shared/page/element-id.ts';
import {
  type EditSelection,
  type InlineEditStart,
  SELECTED_WORDS_MAX,
  type WordsPlace,
} from '#shared/page/making/page-edit-job.ts';
import { cleanScope } from '#shared/page/patch/slide-edit.ts';

const MOST_SELECTED = 50;
const LONGEST_PLACE = 200_000;

export function readInlineEditStart(body: Record<string, unknown>): InlineEditStart | { error: 'pagePath' } {
  const text = (value: unknown, most: number) => (typeof value === 'string' ? value.slice(0, most) : '');
  const pagePath = text(body.pagePath, 1024).replace(/^\/+/, '');
  if (!pagePath || climbs(pagePath) || /[\0\\]/.test(pagePath) || !/\.html?$/i.test(pagePath))
    return { error: 'pagePath' };
  const scope = cleanScope(body.scope);
  const selection = selectionIn(body.selection);
  const materials = (Array.isArray(body.materials) ? body.materials : [])
    .map((id) => text(id, 64))
    .filter((id) => /^[\w-]{6,64}$/.test(id))
    .slice(0, 10);
  return {
    pagePath,
    prompt: text(body.prompt, 4000).trim(),
    ...(scope && { scope }),
    ...(selection && { selection }),
    ...(Array.isArray(body.materials) && { materials }),
  };
}

function selectionIn(raw: unknown): EditSelection | undefined {
  const { ids, words, place } = (raw ?? {}) as Record<string, unknown>;
  const known = (Array.isArray(ids) ? ids : [])
    .filter((id): id is string => typeof id === 'string' && ELEMENT_ID_PATTERN.test(id))
    .slice(0, MOST_SELECTED);
  if (known.length === 0) return undefined;
  // Words that were cut would have the rest of them stand behind the answer.
  const isWhole = typeof words === 'string' && words.trim() && words.length < SELECTED_WORDS_MAX;
  const at = placeIn(place);
  return { ids: known, ...(isWhole && { words }), ...(at && { place: at }) };
}

function placeIn(raw: unknown): WordsPlace | undefined {
  const { start, end, text } = (raw ?? {}) as Record<string, unknown>;
  if (typeof text !== 'string' || !text.trim() || text.length > LONGEST_PLACE) return undefined;
  const isPlace =
    Number.isSafeInteger(start) && (start as number) >= 0 && end === (start as number) + text.length;
  return isPlace ? { start: start as number, end: end as number, text } : undefined;
}
