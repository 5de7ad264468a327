// The pictures and other files that a page shows from its own folder. They go along when the page gets another folder:
// copies do, since other pages may show them too.

import { isHtmlName, leafOf, parentOf } from '#shared/files/drive-path.ts';
import { encodeMediaPath, fileSrcUrl } from '#shared/files/media-address.ts';
import { decoded } from '#shared/text/decoded.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { ask } from '../../core/service/ask.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { findLocalSiblingRefs } from '../../drive/files/sibling-refs.ts';
import { displayNameOf, namesFile, placeLabel } from './item-name.ts';

/** For a page that has just been moved or copied. Tells when something couldn't go along. */
export async function takeCompanions(from: string, to: string): Promise<void> {
  const [home, folder] = [parentOf(from), parentOf(to)];
  if (!isHtmlName(to) || home === folder) return;
  const { content = '', revision } = (await window.veskarune.readFile(to).catch(() => null)) ?? {};
  const newNames = new Map<string, string>();
  let isWhole = true;
  for (const file of companionsIn(content, leafOf(from))) {
    const landed = await copied(`${home}/${file}`, `${folder}/${file}`);
    if (!landed) isWhole = false;
    else if (landed !== `${folder}/${file}`) newNames.set(file, landed.slice(folder.length + 1));
  }
  if (newNames.size > 0) {
    const answer = await window.veskarune.writeFile(to, await withNames(content, newNames), revision);
    if (!answer.success) isWhole = false;
  }
  const names = { name: displayNameOf(to, false), folder: placeLabel(home) };
  if (!isWhole) showToast(t('fileOps.companionsLeft', names), { kind: 'info' });
  else if (await hasLostLinks(content, leafOf(from), home, folder))
    showToast(t('fileOps.linksLost', names), { kind: 'info' });
}

/** Whether a link to another page, or to what lies outside the page's folder, led somewhere before and doesn't now. */
async function hasLostLinks(html: string, selfName: string, home: string, folder: string): Promise<boolean> {
  const links = findLocalSiblingRefs(html, selfName).map(decoded);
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
function companionsIn(html: string, selfName: string): string[] {
  const files = findLocalSiblingRefs(html, selfName).map(fileOf);
  return files.filter((file) => namesFile(file) && !isHtmlName(file) && !file.split('/').includes('..'));
}

function fileOf(ref: string): string {
  return decoded(ref).replace(/^(?:\.\/)+/, '');
}

/** The page leads to each of these files by its new name. */
async function withNames(html: string, newNames: ReadonlyMap<string, string>): Promise<string> {
  const { rewriteAddresses } = await import('#shared/crypto/share/package-addresses.ts');
  return rewriteAddresses(html, (written) => {
    const [ref = ''] = written.trim().split(/[?#]/, 1);
    const name = newNames.get(fileOf(ref));
    return name === undefined ? null : encodeMediaPath(name) + written.trim().slice(ref.length);
  });
}

/**
 * Where the file is now: under a free name, where a different one has its own. Null when it couldn't be copied. What the page has
 * never had, and what is there already, stays as it is.
 */
async function copied(sourcePath: string, destPath: string): Promise<string | null> {
  const copy = async (ensureUnique: boolean) => {
    const body = { sourcePath, destPath, ensureUnique };
    const answer = await ask('POST /files/copy-item', {}, { body, credentials: 'include', noRetry: true });
    return answer?.destPath || destPath;
  };
  try {
    return await copy(false);
  } catch {
    const [source, there] = await Promise.all([sourcePath, destPath].map(bytesAt));
    if (!source || (there && isSame(source, there))) return destPath;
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
