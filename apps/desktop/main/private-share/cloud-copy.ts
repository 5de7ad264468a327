// Copies a page of this computer into a workspace of the service, with the pictures that it shows. Such a copy isn't sealed.
import { stat } from 'node:fs/promises';
import { addressesIn, carriedPath, rewriteAddresses } from '#shared/crypto/share/package-addresses.ts';
import { pageReferences, rewriteOutside } from '#shared/crypto/share/page-references.ts';
import { ASKING_PAGE_PARAM } from '#shared/documents/form-routes.ts';
import { climbs, isHtmlName } from '#shared/files/drive-path.ts';
import { baseName, childRel, parentRel } from '#shared/files/local-key.ts';
import { encodeMediaPath, mediaRawUrl } from '#shared/files/media-address.ts';
import type { TreeNode } from '#shared/files/tree-node.ts';
import { BESPOKE_CAPTURE_WIRED_MARKER } from '#shared/page/capture/capture-bridge.ts';
import { captureKeysOf } from '#shared/page/capture/capture-wiring.ts';
import { mediaTypeOf } from '../local-api/media-types.ts';
import type { CloudReadsOptions } from '../local-view/cloud-reads.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { takingAlong } from './taking-along.ts';
import { isWrittenByOthers } from './written-by-others.ts';

export interface CloudAccess extends Pick<CloudReadsOptions, 'usageHeaders'> {
  fetch: typeof fetch;
  apiOrigin: string;
  credential: string;
}

export interface PageSnapshot {
  rel: string;
  html: string;
  media: Medium[];
  /** The names of the files beside it that are too large to go along. */
  leftOut: string[];
  /** Its scripts are somebody else's, there, too. */
  isOthers: boolean;
}

interface Medium {
  ref: string;
  bytes: Uint8Array;
  type: string;
}

/** By this a service knows such a copy. */
export const COPY_CLIENT = 'desktop/local-copy';
/** Stands for a page that the service can't look at, and names none: what is written after that stays its author's. */
const ELSEWHERE = '~';
const MAX_MEDIA_BYTES = 100 * 1024 * 1024;
/** A service refuses what is much larger in one request. */
const IN_ONE_REQUEST = 32 * 1024 * 1024;
const PIECE_BYTES = 1024 * 1024;

export async function call(
  access: CloudAccess,
  method: string,
  path: string,
  body: unknown,
): Promise<Record<string, unknown> | null> {
  const answer = await access.fetch(`${access.apiOrigin}/api/v1${path}`, {
    method,
    body: JSON.stringify(body),
    headers: {
      ...access.usageHeaders(),
      'Content-Type': 'application/json',
      'X-LX-Client': COPY_CLIENT,
      Authorization: `Bearer ${access.credential}`,
    },
  });
  const text = await answer.text();
  let json: Record<string, unknown> | null = null;
  try {
    json = JSON.parse(text);
  } catch {}
  if (!answer.ok || json?.success === false) throw new Error(`copy ${path.split('/')[1]} ${answer.status}`);
  return json;
}

export async function snapshotPage(store: LocalStore, rel: string): Promise<PageSnapshot> {
  if (!isHtmlName(rel)) throw new Error('only pages are copied');
  const folder = parentRel(rel);
  const written = await store.read(rel);
  const mayTake = takingAlong(store);
  const elsewhere = await shownFromElsewhere(store, rel, written, mayTake);
  const html = besideThePage(written, rel, folder, elsewhere);
  const places = new Map([...elsewhere].map(([place, ref]) => [ref, place]));
  const media: Medium[] = [];
  const leftOut: string[] = [];
  const seen = new Set<string>();
  for (const { address } of addressesIn(html)) {
    const ref = refOf(address);
    if (!ref || seen.has(ref) || climbs(ref) || isHtmlName(ref)) continue;
    seen.add(ref);
    try {
      const place =
        places.get(ref) ?? ref.split('/').reduce((parent, segment) => childRel(parent, segment), folder);
      const facts = await stat(await store.resolve(place));
      if (!facts.isFile() || !(await mayTake(rel, place))) continue;
      if (facts.size > MAX_MEDIA_BYTES) leftOut.push(baseName(ref));
      else media.push({ ref, bytes: await store.readBytes(place), type: mediaTypeOf(ref) });
    } catch {
      // The page is copied without it.
    }
  }
  return { rel, html, media, leftOut, isOthers: await isWrittenByOthers(store, rel) };
}

/** The copy is whole, or nothing of it stays. What others have put beside it by then does, with the pictures that they may show. */
export async function uploadSnapshot(
  access: CloudAccess,
  page: PageSnapshot,
  to: { slug: string },
): Promise<{ path: string; media: number }> {
  const folderName = baseName(parentRel(page.rel)) || 'From this computer';
  const isNewFolder = !(await hasFolder(access, to.slug, folderName));
  const before = isNewFolder ? [] : await filesIn(access, `${to.slug}/${folderName}`);
  const made: string[] = [];
  try {
    return await putInto(access, page, to, folderName, made);
  } catch (error) {
    const [folder, ...items] = made;
    const now = folder && (await filesIn(access, folder));
    const known = new Set([...(before ?? []), ...items]);
    const isAlone = Boolean(before && now) && [...now!].every((path) => known.has(path));
    const own = isAlone ? items : items.filter(isHtmlName);
    for (const path of isAlone && isNewFolder ? [folder!] : own) {
      await call(access, 'DELETE', `/items/${encodeMediaPath(path)}`, undefined).catch(() => {});
    }
    throw error;
  }
}

/** `made` hears of the folder first, and then of each new item in it. */
async function putInto(
  access: CloudAccess,
  { rel, html, media, isOthers }: PageSnapshot,
  to: { slug: string },
  folderName: string,
  made: string[],
): Promise<{ path: string; media: number }> {
  // Services read the name from either field.
  const named = { name: folderName, folderName };
  const folder = await call(access, 'POST', '/folders', { parentPath: to.slug, ...named });
  const folderPath = typeof folder?.folderPath === 'string' ? folder.folderPath : `${to.slug}/${folderName}`;
  made.push(folderPath);
  // They come first: a page never stands there without them.
  const names = new Map<string, string>();
  for (const medium of media) {
    const { name, isThere } = await freeRef(access, folderPath, medium);
    names.set(medium.ref, name);
    if (isThere) continue;
    const key = `${folderPath}/${name}`;
    // It may arrive without an answer.
    made.push(key);
    await upload(access, key, medium);
  }
  const fileName = baseName(rel);
  const file = await call(access, 'POST', '/files', {
    folderPath,
    fileName,
    ensureUnique: true,
    uniqueStyle: 'paren',
  });
  const path = typeof file?.filePath === 'string' ? file.filePath : `${folderPath}/${fileName}`;
  made.push(path);
  const content = rewriteAddresses(html, (written) => {
    const [ref, name] = [refOf(written), names.get(refOf(written))];
    return name && name !== ref ? encodeMediaPath(name) : null;
  });
  const after = isOthers ? `?${new URLSearchParams({ [ASKING_PAGE_PARAM]: ELSEWHERE })}` : '';
  await call(access, 'POST', `/files/${encodeMediaPath(path)}${after}`, {
    content: await withKeysThere(access, path, content),
  });
  return { path, media: media.length };
}

/** Where nobody can tell, nothing is taken for new. */
async function hasFolder(access: CloudAccess, slug: string, name: string): Promise<boolean> {
  const { tree } =
    (await call(access, 'GET', `/dirs/${encodeMediaPath(slug)}`, undefined).catch(() => null)) ?? {};
  return !Array.isArray(tree) || tree.some((node) => Object(node).name === name);
}

/** The files below a folder; null where nobody can tell. */
async function filesIn(access: CloudAccess, folder: string): Promise<string[] | null> {
  const answer = await call(access, 'GET', `/dirs/${encodeMediaPath(folder)}`, undefined).catch(() => null);
  const below = (nodes: unknown, above: string): string[] | null => {
    if (!Array.isArray(nodes)) return null;
    const found = nodes.map((node: TreeNode) => {
      const path = `${above}/${node.name}`;
      return node.type === 'folder' ? below(node.children, path) : [path];
    });
    return found.includes(null) ? null : found.flatMap((paths) => paths!);
  };
  return below(answer?.tree, folder);
}

async function upload(access: CloudAccess, key: string, { bytes, type }: Medium): Promise<void> {
  const inBase64 = (from = 0, to = bytes.length) => Buffer.from(bytes.subarray(from, to)).toString('base64');
  if (bytes.length <= IN_ONE_REQUEST) {
    await call(access, 'POST', '/media/upload', { key, content: inBase64(), contentType: type });
    return;
  }
  const begun = await call(access, 'POST', '/uploads/init', {
    destPath: parentRel(key),
    fileName: baseName(key),
    totalSize: bytes.length,
    contentType: type,
    replace: true,
  });
  const place = `/uploads/${encodeURIComponent(String(begun?.uploadId))}`;
  for (let chunkIndex = 0; chunkIndex * PIECE_BYTES < bytes.length; chunkIndex++) {
    const from = chunkIndex * PIECE_BYTES;
    await call(access, 'POST', `${place}/chunk`, { chunkIndex, data: inBase64(from, from + PIECE_BYTES) });
  }
  await call(access, 'POST', `${place}/complete`, {});
}

/** Quizzes and forms that an AI has made write with keys of this computer. In the workspace they get others. */
async function withKeysThere(access: CloudAccess, pagePath: string, html: string): Promise<string> {
  const here = captureKeysOf(html);
  if (!here.size) return html;
  const title = baseName(pagePath).replace(/\.html?$/i, '');
  const asNew = html.replaceAll(BESPOKE_CAPTURE_WIRED_MARKER, '');
  const wired = await call(access, 'POST', '/capture-pages/wire', { html: asNew, pagePath, title }).catch(
    () => null,
  );
  const there = captureKeysOf(String(wired?.html ?? ''));
  return [...here].reduce((page, [alias, key]) => page.replaceAll(key, there.get(alias) ?? key), html);
}

/** What a page only leads to, such as a contract, isn't shown in it: not everybody there may read it. */
function withoutLinks(html: string): string {
  return html
    .replace(LINK_TAG, (tag) => tag.replace(LINKED, ''))
    .replace(/\sdata-(?:href|veska-rune-redirect)\s*=\s*(?:"[^"]*"|'[^']*')/gi, '');
}

const LINK_TAG = /<a(?:rea)?\s(?:[^<>"']|"[^"]*"|'[^']*')*>/gi;
/** A link may itself have a picture behind its words. */
const LINKED = /(?<![\w:-])(?:xlink:)?href\s*=\s*(?:"[^"]*"|'[^']*')/gi;

/** The files that a page shows from other folders, with the places that they get beside its copy. */
async function shownFromElsewhere(
  store: LocalStore,
  page: string,
  html: string,
  mayTake: ReturnType<typeof takingAlong>,
): Promise<ReadonlyMap<string, string>> {
  const folder = parentRel(page);
  const prefix = folder && `${folder}/`;
  const filesIn = (text: string) =>
    new Set(pageReferences(text, page).flatMap(({ kind, rel }) => (kind === 'media' ? rel : [])));
  const isBelow = (rel: string): boolean => rel.startsWith(prefix);
  const taken = new Set(
    [...filesIn(html)].filter(isBelow).flatMap((rel) => {
      const ref = rel.slice(prefix.length);
      return [ref, ref.toLowerCase()];
    }),
  );
  const found = new Map<string, string>();
  for (const rel of filesIn(withoutLinks(html))) {
    if (isBelow(rel) || isHtmlName(rel)) continue;
    try {
      const place = rel.split('/').reduce((parent, segment) => childRel(parent, segment), '');
      const isFile = (await store.stat(place))?.type === 'file';
      if (isFile && (await mayTake(page, rel))) found.set(rel, carriedPath(rel, taken));
    } catch {
      // No file of this workspace.
    }
  }
  return found;
}

/** Pictures that go along are named from the page, however the page names them: only that travels. */
function besideThePage(
  html: string,
  rel: string,
  folder: string,
  elsewhere: ReadonlyMap<string, string>,
): string {
  const prefix = folder && `${folder}/`;
  return rewriteOutside(html, rel, '\0', (reference) => {
    const isBelow = reference.rel.startsWith(prefix);
    const ref = isBelow ? reference.rel.slice(prefix.length) : elsewhere.get(reference.rel);
    return reference.kind === 'media' && ref ? encodeMediaPath(ref) : null;
  });
}

/** Another picture of the same name belongs to a page that is there already. */
async function freeRef(
  { fetch, apiOrigin, credential }: CloudAccess,
  folderPath: string,
  { ref, bytes }: Medium,
): Promise<{ name: string; isThere: boolean }> {
  const [, stem = ref, ending = ''] = /^(.+?)(\.[^./]*)?$/.exec(ref) ?? [];
  for (let count = 1; ; count++) {
    const name = count === 1 ? ref : `${stem} (${count})${ending}`;
    const answer = await fetch(apiOrigin + mediaRawUrl(`${folderPath}/${name}`), {
      headers: { Authorization: `Bearer ${credential}` },
    });
    if (!answer.ok) return { name, isThere: false };
    if (Buffer.from(await answer.arrayBuffer()).equals(bytes)) return { name, isThere: true };
  }
}

function refOf(address: string): string {
  return decodedOr(address.trim().replaceAll('&amp;', '&').split(/[?#]/, 1)[0] ?? '');
}

function decodedOr(path: string): string {
  try {
    return decodeURIComponent(path);
  } catch {
    return '';
  }
}
