// What begins an edit, made sure of.
import { climbs } from '#shared/files/drive-path.ts';
import { ELEMENT_ID_PATTERN } from '#shared/page/element-id.ts';
import type { EditSelection, InlineEditStart } from '#shared/page/making/page-edit-job.ts';
import { cleanScope } from '#shared/page/patch/slide-edit.ts';

const MOST_SELECTED = 50;
const MOST_WORDS = 4000;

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
    ...{ pagePath, prompt: text(body.prompt, 4000).trim() },
    ...(scope && { scope }),
    ...(selection && { selection }),
    ...(Array.isArray(body.materials) && { materials }),
  };
}

function selectionIn(raw: unknown): EditSelection | undefined {
  const { ids, words } = (raw ?? {}) as Record<string, unknown>;
  const known = (Array.isArray(ids) ? ids : [])
    .filter((id): id is string => typeof id === 'string' && ELEMENT_ID_PATTERN.test(id))
    .slice(0, MOST_SELECTED);
  if (known.length === 0) return undefined;
  const selected = typeof words === 'string' && words.trim() ? words.slice(0, MOST_WORDS) : undefined;
  return { ids: known, ...(selected && { words: selected }) };
}
