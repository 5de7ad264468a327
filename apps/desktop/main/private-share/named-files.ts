// Which files are pages, and what they name in their text.
import { posix } from 'node:path';
import { pageReferences } from '#shared/crypto/share/page-references.ts';
import { isHtmlName, leafOf } from '#shared/files/drive-path.ts';
import { type FileKind, specForName } from '#shared/files/file-kind.ts';
import { parentRel, relFromKey } from '#shared/files/local-key.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';
import type { LocalStore } from '../workspace/local-store.ts';

/** A text becomes a page by another name, or as a part of one. So may what has no known ending, and a drawing is a text, too. */
export function isPageOrText(rel: string): boolean {
  return TEXTS.includes(specForName(leafOf(rel)).kind) || /\.svg$/i.test(rel);
}

const TEXTS: readonly FileKind[] = ['page', 'text', 'sheet-data', 'file'];

/** Browsers run nothing else that a page loads: every file is sent with its type, and they are told to keep to that. */
export function isScript(rel: string): boolean {
  return mediaTypeOf(rel).startsWith('text/javascript');
}

/** The pictures and other files that a page shows, and no pages. One that isn't there, or is too large to be read, shows nothing. */
export async function shownIn(store: LocalStore, page: string): Promise<string[]> {
  const html = await store.read(page).catch(() => '');
  const named = pageReferences(html, page, store.rules.slug).filter(({ kind }) => kind === 'media');
  return named.flatMap(({ rel }) => nameOfFile(store, rel) ?? []);
}

/**
 * What a page or a script of it has between quotes, such as a table that is loaded, and no pages. Scripts name others from their own folder,
 * and all else from the page's.
 */
export async function quotedIn(store: LocalStore, page: string, text: string): Promise<string[]> {
  const quoted = [...(await store.read(text).catch(() => '')).matchAll(QUOTED)];
  const files = [page, text].flatMap((from) =>
    quoted.flatMap(([, , name]) => nameOfFile(store, posix.join(parentRel(from), name!)) ?? []),
  );
  return [...new Set(files)].filter((file) => !isHtmlName(file));
}

/** What ends in figures alone, such as "3.50", is no file. */
const QUOTED = /(["'`])([^"'`<>?#\n]{1,200}\.(?!\d+\b)\w{1,5})(?:[?#][^"'`\n]{0,200})?\1/g;

/** Pages also name what no file is called, such as "..\logo.png", or a long text. */
function nameOfFile(store: LocalStore, written: string): string | null {
  try {
    return relFromKey(store.keyOf(written), store.rules);
  } catch {
    return null;
  }
}
