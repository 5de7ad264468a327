// A page that is placed in another folder shows there what it has always shown. Its pictures, films and other files go along as
// copies, since other pages may show them, too.
import { isUtf8 } from 'node:buffer';
import { lstat, readFile } from 'node:fs/promises';
import { dirname, join, relative, sep } from 'node:path';
import { carriedPath, normalizeRel, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { isHtmlName } from '#shared/files/drive-path.ts';
import { encodeMediaPath } from '#shared/files/media-address.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';
import { contains, normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';
import { decoded } from '#shared/text/decoded.ts';

export interface TakenAlong {
  /** The page as it was read. */
  before: Buffer;
  /** Null where it finds everything under the old addresses. */
  page: Buffer | null;
  /** By the new address, the old one. */
  oldAddresses: Map<string, string>;
}

export interface TakeAlongOptions {
  page: string;
  folder: string;
  /** The person's workspace, whose pages may name its files by whole addresses. */
  workspace: string | undefined;
  /** Whether it may take a file out of there. One that somebody else has written may name any. */
  mayTake(page: string, file: string): Promise<boolean>;
  /** Copies a file to about this place in the folder, and answers the one that it got. */
  copy(source: string, place: string): Promise<string>;
}

export async function takeAlong(options: TakeAlongOptions): Promise<TakenAlong> {
  const { page, folder, workspace, copy, mayTake } = options;
  const isFromWorkspace = workspace !== undefined && isWithin(page, workspace);
  // Within the workspace, all that isn't beside the page is found from anywhere.
  const staysThere = isFromWorkspace && isWithin(folder, workspace);
  const root = isFromWorkspace ? workspace : dirname(page);
  const rel = relative(root, page).split(sep).join('/');
  const home = rel.slice(0, rel.lastIndexOf('/') + 1);

  const before = await readFile(page);
  const encoding = isUtf8(before) ? 'utf8' : 'latin1';
  const html = before.toString(encoding);
  const places = new Map<string, string>();
  const taken = new Set<string>();
  for (const { url, rel: file, kind } of pageReferences(html, rel)) {
    const isBeside = file.startsWith(home) && !url.includes(MEDIA_API_PATH);
    if (kind === 'link' || isHtmlName(file) || places.has(file)) continue;
    if (!isBeside && (staysThere || !isFromWorkspace)) continue;
    const source = join(root, file);
    if (!(await lstat(source).catch(() => null))?.isFile()) continue;
    if (isFromWorkspace && !staysThere && !(await mayTake(page, source))) continue;
    const place = file.startsWith(home) ? file.slice(home.length) : carriedPath(file, taken);
    places.set(file, await copy(source, place));
  }

  const oldAddresses = new Map<string, string>();
  const changed = rewriteOutside(html, rel, '\0', ({ url, rel: file }) => {
    const place = places.get(file);
    const [path = ''] = url.split(/[?#]/, 1);
    if (place === undefined || normalizeRel(decoded(path)) === place) return null;
    const address = encodeMediaPath(place).replace(/['()]/g, percent) + url.slice(path.length);
    oldAddresses.set(address, url);
    return address;
  });
  return { before, page: changed === html ? null : Buffer.from(changed, encoding), oldAddresses };
}

/** The page as it was before it was taken along. */
export function withOldAddresses(page: Buffer, oldAddresses: TakenAlong['oldAddresses']): Buffer {
  const encoding = isUtf8(page) ? 'utf8' : 'latin1';
  const html = rewriteAddresses(page.toString(encoding), (written) => oldAddresses.get(written) ?? null);
  return Buffer.from(html, encoding);
}

export function isWithin(path: string, folder: string): boolean {
  return contains(normalizeRulePath(folder), normalizeRulePath(path));
}

function percent(character: string): string {
  return `%${character.charCodeAt(0).toString(16)}`;
}
