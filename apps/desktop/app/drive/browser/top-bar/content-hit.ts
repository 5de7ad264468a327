// What a search result says of a page that was found by its words: the words with what stands around them, and where the
// page lies.

import { segmentsOf } from '#shared/files/drive-path.ts';
import { decoded } from '#shared/text/decoded.ts';

export interface ContentHit {
  path: string;
  /** It lies in another workspace. */
  isExternal?: boolean;
  workspaceName?: string | null;
  snippet?: string | null;
}

export interface SnippetContext {
  before: string;
  match: string;
  after: string;
}

/** They enclose the found words in a snippet. */
export const MARK_START = '\u0002';
export const MARK_END = '\u0003';

const ELLIPSIS = '…';

/** One line around the found words; null when the snippet marks none. */
export function snippetContext(
  snippet: string | null | undefined,
  options: { lead?: number; total?: number } = {},
): SnippetContext | null {
  const lead = Math.max(0, options.lead ?? 22);
  const total = Math.max(12, options.total ?? 68);
  const start = snippet?.indexOf(MARK_START) ?? -1;
  const end = start === -1 ? -1 : snippet!.indexOf(MARK_END, start + 1);
  if (end === -1) return null;
  const match = cleaned(snippet!.slice(start + 1, end)).trim();
  if (!match) return null;
  const before = endOf(cleaned(snippet!.slice(0, start)), lead);
  const room = Math.max(0, total - before.length - match.length);
  return { before, match, after: beginningOf(cleaned(snippet!.slice(end + 1)), room) };
}

/** The folders of a hit. A folder's main page is called after the folder, which is left out then. */
export function contentLocation(hit: ContentHit, name: string): { where: string; mainPage: boolean } {
  const folders = segmentsOf(hit.path).slice(1, -1).map(decoded);
  const mainPage = folders.length > 0 && folders.at(-1) === name;
  if (mainPage) folders.pop();
  const around = hit.isExternal && hit.workspaceName ? [hit.workspaceName] : [];
  return { where: [...around, ...folders].join(' / '), mainPage };
}

/** The last characters, from a whole word on. */
function endOf(text: string, most: number): string {
  if (text.length <= most) return text;
  const kept = text.slice(text.length - most);
  const space = kept.indexOf(' ');
  const whole = space !== -1 && space < kept.length - 1 ? kept.slice(space + 1) : kept;
  return ELLIPSIS + whole.trimStart();
}

/** The first characters, up to a whole word. */
function beginningOf(text: string, most: number): string {
  if (text.length <= most) return text.trimEnd();
  const kept = text.slice(0, most);
  const space = kept.lastIndexOf(' ');
  return (space > 0 ? kept.slice(0, space) : kept).trimEnd() + ELLIPSIS;
}

/** On one line, without marks of other matches. */
function cleaned(text: string): string {
  return text.replaceAll(MARK_START, '').replaceAll(MARK_END, '').replace(/\s+/g, ' ');
}
