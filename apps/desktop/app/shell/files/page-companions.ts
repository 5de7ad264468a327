// The pictures and other files that a page shows from its own folder. They go along when the page gets another folder:
// copies do, since other pages may show them too.

import { isHtmlName, isInside, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { encodeMediaPath, fileSrcUrl } from '#shared/files/media-address.ts';
import { MEDIA_API_PATH } from '#shared/page/media-references.ts';
import { decoded } from '#shared/text/decoded.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { FOLDERS_TAKE_MS } from '../../core/service/api-client.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { findLocalSiblingRefs, isLocalRef } from '../../drive/files/sibling-refs.ts';
import { askedByPage } from '../../exports/reading/picture-fetcher.ts';
import { displayNameOf, namesFile, placeLabel } from './item-name.ts';

/** Each round follows words that somebody was typing into the page between reading and writing it. */
const MOST_ROUNDS = 10;

/** For a page that has just been moved or copied. Tells when something couldn't go along. */
export async function takeCompanions(from: string, to: string): Promise<void> {
  const [home, folder] = [parentOf(from), parentOf(to)];
  if (!isHtmlName(to) || home === folder) return;
  const names = new Map<string, string>();
  const left = new Set<string>();
  let content = '';
  let isWhole = false;
  for (let round = 0; round < MOST_ROUNDS && !isWhole; round++) {
    const page = await window.veskarune.readFile(to).catch(() => null);
    // Nobody knows what it shows: it may be left behind.
    if (typeof page?.content !== 'string') break;
    content = page.content;
    // Deeper in the same folder, the page goes only where these files go, too.
    const whole = isInside(folder, home) ? [] : await wholeIn(content, home);
    const shown = new Set([...(await companionsIn(content, leafOf(from))), ...whole]);
    for (const file of shown.union(await shownByStyles(shown, home))) {
      if (names.has(file) || left.has(file)) continue;
      const before = `${home}/${file}`;
      let landed: string | null | undefined;
      if (isAround(home, file) || (await isShownIn(to, before)))
        landed = await copied(before, `${folder}/${file}`);
      else if (await isThere(before)) landed = null;
      if (landed) names.set(file, landed.slice(folder.length + 1));
      // A stylesheet goes along as it is, and knows no other name.
      if (landed === null || (landed && !shown.has(file) && names.get(file) !== file)) left.add(file);
    }
    const changed = await withNames(content, names, home);
    if (changed === content) isWhole = true;
    else {
      const answer = await window.veskarune.writeFile(to, changed, page.revision).catch(() => null);
      isWhole = answer?.success === true;
      if (!isWhole && answer?.status !== 409) break;
    }
  }
  const told = { name: displayNameOf(to, false), folder: placeLabel(home) };
  if (!isWhole || left.size > 0) showToast(t('fileOps.companionsLeft', told), { kind: 'info' });
  else if (await hasLostLinks(content, leafOf(from), home, folder))
    showToast(t('fileOps.linksLost', told), { kind: 'info' });
}

/** At a workspace's top, everything lies below a page, also what is private: whoever has written it may have named that. */
function isAround(home: string, file: string): boolean {
  return home.includes('/') || !file.includes('/') || file.startsWith('media/');
}

async function isShownIn(page: string, file: string): Promise<boolean> {
  const { href } = askedByPage(new URL(fileSrcUrl(file), location.href), page);
  const answer = await fetch(href, { credentials: 'include' }).catch(() => null);
  // A film needn't come.
  void answer?.body?.cancel();
  return answer?.ok === true;
}

/** Whether a link to another page, or to what lies outside the page's folder, led somewhere before and doesn't now. */
async function hasLostLinks(html: string, selfName: string, home: string, folder: string): Promise<boolean> {
  const links = findLocalSiblingRefs(html, selfName).map(fileOf);
  for (const link of links.filter((link) => namesFile(link) && (isHtmlName(link) || link.startsWith('..')))) {
    const [before, now] = [placeFrom(home, link), placeFrom(folder, link)];
    if (before !== now && (await isThere(before)) && !(await isThere(now))) return true;
  }
  return false;
}

function placeFrom(folder: string, link: string): string {
  const place = folder.split('/');
  for (const step of link.split('/')) {
    if (step === '..') place.pop();
    else if (step && step !== '.') place.push(step);
  }
  return place.join('/');
}

async function isThere(path: string): Promise<boolean> {
  if (!isHtmlName(path)) return (await bytesAt(path)) !== null;
  return (await window.veskarune.readFile(path).catch(() => null))?.success === true;
}

/** Other pages stay, as does what lies outside the page's folder. */
async function companionsIn(html: string, selfName: string): Promise<string[]> {
  const refs = findLocalSiblingRefs(html, selfName);
  // What an explainer says and plays stands in its record.
  if (html.includes('data-lxm-data')) {
    const named = (await addressTools()).addressesIn(html).map(({ address }) => address);
    refs.push(...named.filter(isLocalRef).map((address) => address.replace(/[?#].*$/s, '')));
  }
  const files = refs.map(fileOf);
  return files.filter((file) => namesFile(file) && !isHtmlName(file) && !file.split('/').includes('..'));
}

/** The fonts and pictures that its stylesheets name, and what other stylesheets do that they load. */
async function shownByStyles(files: ReadonlySet<string>, home: string): Promise<Set<string>> {
  const isStylesheet = (file: string) => /\.css$/i.test(file);
  const found = new Set<string>();
  const sheets = new Set([...files].filter(isStylesheet));
  for (const sheet of sheets) {
    const bytes = await bytesAt(`${home}/${sheet}`);
    const refs = bytes ? findLocalSiblingRefs(new TextDecoder().decode(bytes), '') : [];
    for (const ref of refs) {
      const place = placeFrom(parentOf(`${home}/${sheet}`), fileOf(ref));
      const file = isInside(place, home) ? place.slice(home.length + 1) : '';
      if (!namesFile(file) || isHtmlName(file)) continue;
      found.add(file);
      if (isStylesheet(file)) sheets.add(file);
    }
  }
  return found;
}

function fileOf(ref: string): string {
  return decoded(ref.replaceAll('&amp;', '&')).replace(/^(?:\.\/)+/, '');
}

/** Those that it names by whole addresses. They would go with the folder, should that be deleted one day. Other pages stay here, too. */
async function wholeIn(html: string, home: string): Promise<string[]> {
  if (!html.includes(MEDIA_API_PATH)) return [];
  const { addressesIn } = await addressTools();
  const files = addressesIn(html).flatMap(({ address }) => wholeFileOf(address, home) ?? []);
  return files.filter((file) => namesFile(file) && !isHtmlName(file));
}

function wholeFileOf(address: string, home: string): string | null {
  const [ref = ''] = address.trim().split(/[?#]/, 1);
  const key = ref.startsWith(MEDIA_API_PATH) ? decoded(ref.slice(MEDIA_API_PATH.length)) : '';
  return key.startsWith(`${home}/`) ? key.slice(home.length + 1) : null;
}

const addressTools = () => import('#shared/crypto/share/package-addresses.ts');

/** The page leads to each of these files by the name that it has beside it now. */
async function withNames(html: string, names: ReadonlyMap<string, string>, home: string): Promise<string> {
  const isAsBefore = [...names].every(([file, name]) => file === name);
  if (isAsBefore && !html.includes(MEDIA_API_PATH)) return html;
  const { rewriteAddresses } = await addressTools();
  return rewriteAddresses(html, (written) => {
    const [ref = ''] = written.trim().split(/[?#]/, 1);
    const whole = wholeFileOf(ref, home);
    const file = whole ?? fileOf(ref);
    const name = names.get(file);
    if (name === undefined || (whole === null && name === file)) return null;
    return encodeMediaPath(name) + written.trim().slice(ref.length);
  });
}

/**
 * Where the file is now: under a free name, where a different one has its own. Null when it couldn't be copied, undefined when the
 * page has never had it.
 */
async function copied(sourcePath: string, destPath: string): Promise<string | null | undefined> {
  const copy = async (ensureUnique: boolean) => {
    const body = { sourcePath, destPath, ensureUnique };
    const options = { credentials: 'include', noRetry: true, timeoutMs: FOLDERS_TAKE_MS } as const;
    const answer = await ask('POST /files/copy-item', {}, { body, ...options });
    return answer?.destPath || destPath;
  };
  try {
    return await copy(false);
  } catch {
    const [source, there] = await Promise.all([sourcePath, destPath].map(bytesAt));
    if (!source) return undefined;
    if (there && isSame(source, there)) return destPath;
    return there ? copy(true).catch(() => null) : null;
  }
}

async function bytesAt(path: string): Promise<Uint8Array | null> {
  const answer = await fetch(fileSrcUrl(path), { credentials: 'include' }).catch(() => null);
  return answer?.ok ? new Uint8Array(await answer.arrayBuffer()) : null;
}

function isSame(a: Uint8Array, b: Uint8Array): boolean {
  return a.length === b.length && a.every((byte, at) => byte === b[at]);
}
