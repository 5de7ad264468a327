// Browsers keep a page's settings and drafts by its origin, and the origins of the program's windows hold its port. When the
// port has changed, they follow to the new origin, once; what keeps a person signed in never does.
import { mkdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { DRAFT_DATABASE, DRAFT_STORES } from '#shared/files/draft-database.ts';
import type { DesktopHost, HiddenPage } from '../../platform/host.ts';
import { atomicWrite } from '../files/atomic-write.ts';
import { shortly } from './bound-identity.ts';
import { readDrafts, writeDrafts } from './carried-drafts.ts';

const MARKER = 'local-storage-moved.json';
/** That of the window on a hosted service. */
export const MAIN_WINDOW_MARKER = 'main-window-storage-moved.json';
const MAX_VALUE = 1024 * 1024;
const MAX_KEYS = 1000;
const OURS = /^(?:lx|veskarune|lumivex|qz|tm|tiravel|w3|data)[_.:-]/i;
const SIGN_IN_STATE = /token|auth|session|credential|secret|password|jwt/i;

export interface StorageMove {
  host: DesktopHost;
  /** Where the marker lies that says it is done. */
  markerDir: string;
  /** Its name, where it isn't about the local view. */
  marker?: string;
  /** Leaves the settings where they are. */
  onlyDrafts?: boolean;
  /** Blank pages of the two origins, with the text to show for them. */
  oldUrl: string;
  newUrl: string;
  blankPage: string;
}

/** Before the first window of this origin opens. Never fails. */
export async function followPort(
  host: DesktopHost,
  origin: string,
  blank: { path: string; page: string },
  which: Pick<StorageMove, 'marker' | 'onlyDrafts'> = {},
): Promise<void> {
  const markerDir = host.app.userData;
  const before = await storageOrigin(markerDir, which.marker);
  if (before === null) await markMoved(markerDir, origin, 0, which.marker).catch(() => {});
  else if (before !== origin) {
    const [oldUrl, newUrl] = [before + blank.path, origin + blank.path];
    await moveLocalStorageOnce({ host, markerDir, oldUrl, newUrl, blankPage: blank.page, ...which });
  }
}

/** Never fails: what did not work this time is tried at the next start. */
export async function moveLocalStorageOnce(move: StorageMove): Promise<void> {
  const { host, markerDir, marker, onlyDrafts, oldUrl, newUrl, blankPage } = move;
  if ((await storageOrigin(markerDir, marker)) === new URL(newUrl).origin) return;
  let page: HiddenPage | undefined;
  try {
    page = await host.openHiddenPage({
      width: 200,
      height: 200,
      inWindowProfile: true,
      answer: async (url) => ([oldUrl, newUrl].includes(url) ? htmlPage(blankPage) : null),
    });
    await page.load({ url: oldUrl });
    const picked = onlyDrafts ? [] : keysToMove(await page.run(readStorage, null));
    const drafts = { database: DRAFT_DATABASE, stores: DRAFT_STORES };
    const records = await page.run(readDrafts, drafts);
    await page.load({ url: newUrl });
    if (Object.values(records).some(({ length }) => length))
      await page.run(writeDrafts, { ...drafts, records });
    const handled = await page.run(writeMissing, picked);
    const there = new Set((await page.run(readStorage, null)).map(([key]) => key));
    const present = picked.filter(([key]) => there.has(key)).length;
    if (handled !== picked.length || present !== picked.length)
      throw new Error(`moved ${present} of ${picked.length}`);
    await markMoved(markerDir, newUrl, picked.length, marker);
    console.info('[local-storage] moved', picked.length, "key(s) to the view's new origin");
  } catch (error) {
    console.warn('[local-storage] not moved this time:', shortly(error));
  } finally {
    await page?.close().catch(() => {});
  }
}

/** The origin that holds the local view's settings; null when that was never written down. */
export async function storageOrigin(markerDir: string, name = MARKER): Promise<string | null> {
  try {
    return JSON.parse(await readFile(join(markerDir, name), 'utf8')).origin ?? null;
  } catch {
    return null;
  }
}

export async function markMoved(markerDir: string, url: string, keys: number, name = MARKER): Promise<void> {
  await mkdir(markerDir, { recursive: true });
  const marker = { at: new Date().toISOString(), keys, origin: new URL(url).origin };
  await atomicWrite(join(markerDir, name), JSON.stringify(marker), { mode: 0o600 });
}

export function keysToMove(entries: readonly (readonly [unknown, unknown])[]): [key: string, value: string][] {
  return entries
    .filter(
      (entry): entry is [string, string] =>
        typeof entry[0] === 'string' &&
        typeof entry[1] === 'string' &&
        entry[1].length <= MAX_VALUE &&
        OURS.test(entry[0]) &&
        !SIGN_IN_STATE.test(entry[0]),
    )
    .slice(0, MAX_KEYS);
}

function htmlPage(html: string): Response {
  return new Response(html, { headers: { 'Content-Type': 'text/html; charset=utf-8' } });
}

// These two run in the hidden page.

interface PageWithStorage {
  localStorage: Record<string, string>;
}

function readStorage(): [string, string][] {
  return Object.entries<string>((globalThis as unknown as PageWithStorage).localStorage);
}

/** What the new origin already has keeps its value. Answers how many entries were seen to. */
function writeMissing(entries: [string, string][]): number {
  const { localStorage } = globalThis as unknown as PageWithStorage;
  let handled = 0;
  for (const [key, value] of entries) {
    try {
      if (!Object.hasOwn(localStorage, key)) localStorage[key] = value;
      handled++;
    } catch {
      // Counted as not moved.
    }
  }
  return handled;
}
