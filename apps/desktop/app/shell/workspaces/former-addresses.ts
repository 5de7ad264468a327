// Under which addresses this device has known each workspace, and where a guest's pages went when they logged in. A window
// that was closed, asleep or cut off meanwhile still finds its way there, with all that was typed and not saved yet.

import { isInside } from '#shared/files/drive-path.ts';
import { decoded } from '#shared/text/decoded.ts';
import type { SlugRename } from '../../core/account/announcements.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { itemAddress, itemOfAddress, wsUrlToken } from '../../core/address/workspace-address.ts';
import { deviceStorage } from '../../core/host/device-storage.ts';
import { hasTicketWords } from '../../core/session/kept-of-person.ts';
import { session } from '../../core/session/session.ts';
import { readIndex } from '../../drive/files/drafts/draft-index.ts';

/** Drive paths: what is below one has moved along. */
export interface MovedWork {
  guest: string;
  renames: readonly SlugRename[];
}

type Known = { id: string; slug: string };

/** In local storage: the id of the workspace that each address led to last. */
export const ADDRESSES_KEY = 'lx_workspace_addresses';

/** In local storage: a `MovedWork`. */
const MOVED_KEY = 'lx_moved_work';

/** Heard by every window that starts from now on. */
export function noteMovedWork(work: MovedWork): void {
  try {
    deviceStorage()?.setItem(MOVED_KEY, JSON.stringify(work));
  } catch {
    // The guest's other windows begin in the account's files.
  }
}

export function noteAddresses(workspaces: readonly Known[]): void {
  const ids = new Set(workspaces.map(({ id }) => id));
  const before = readAddresses();
  const still = Object.entries(before).filter(([, id]) => ids.has(id));
  const now = {
    ...Object.fromEntries(still),
    ...Object.fromEntries(workspaces.map(({ id, slug }) => [slug, id])),
  };
  const text = JSON.stringify(now);
  if (text === JSON.stringify(before)) return;
  try {
    deviceStorage()?.setItem(ADDRESSES_KEY, text);
  } catch {
    // Old addresses lead nowhere then.
  }
}

export function forgetAddresses(): void {
  for (const key of [ADDRESSES_KEY, MOVED_KEY]) deviceStorage()?.removeItem(key);
}

/** The addresses that led to one of these workspaces and lead nowhere now. */
export function formerAddresses(workspaces: readonly Known[]): SlugRename[] {
  const taken = new Set(workspaces.map(({ slug }) => slug));
  return Object.entries(readAddresses()).flatMap(([oldSlug, id]) => {
    const newSlug = taken.has(oldSlug) ? undefined : workspaces.find((one) => one.id === id)?.slug;
    return newSlug ? [{ oldSlug, newSlug }] : [];
  });
}

/** The window's address names the place by the workspace's address of today. */
export function followFormerAddress(workspaces: readonly Known[]): void {
  const [, token, rest = ''] = /^\/app\/([^/]+)(.*)$/.exec(location.pathname) ?? [];
  const rename = token && formerAddresses(workspaces).find(({ oldSlug }) => wsUrlToken(oldSlug) === token);
  if (rename) replaceAddress(`/app/${wsUrlToken(rename.newSlug)}${rest}${location.search}${location.hash}`);
  const item = itemOfAddress(location.pathname);
  if (!item) return;
  const path = `${decoded(item.wsToken)}/${item.below}`;
  const now = placeAfterMove(path);
  const workspace = now !== path && workspaces.find(({ slug }) => now.startsWith(`${slug}/`));
  if (workspace) replaceAddress(itemAddress({ ...workspace, name: '' }, now, location.search) + location.hash);
}

/** What was typed at a former address, and not saved, belongs to the page at its new one. */
export async function bringFormerDrafts(workspaces: readonly Known[]): Promise<void> {
  const drafts = readIndex();
  const [moved, me] = [read<MovedWork>(MOVED_KEY), session.get().user?.id];
  if (moved.guest && me && moved.guest !== me) {
    if (drafts.length > 0) {
      const { passDrafts } = await import('../session/guests/pass-drafts.ts');
      passDrafts(moved.guest, me, placeAfterMove);
    }
    if (hasTicketWords(moved.guest)) {
      const { passTicketDrafts } = await import('../session/guests/pass-ticket-drafts.ts');
      await passTicketDrafts(moved.guest, me);
    }
  }
  const renames = formerAddresses(workspaces).filter(({ oldSlug }) =>
    drafts.some((path) => path.startsWith(`${oldSlug}/`)),
  );
  if (renames.length === 0) return;
  const { moveDrafts } = await import('../files/move-drafts.ts');
  for (const { oldSlug, newSlug } of renames) moveDrafts(oldSlug, newSlug);
}

const readAddresses = () => read<Record<string, string>>(ADDRESSES_KEY) as Record<string, string>;

function placeAfterMove(path: string): string {
  const { renames = [] } = read<MovedWork>(MOVED_KEY);
  const rename = renames.find(({ oldSlug }) => isInside(path, oldSlug));
  return rename ? rename.newSlug + path.slice(rename.oldSlug.length) : path;
}

function read<T>(key: string): Partial<T> {
  try {
    const known: unknown = JSON.parse(deviceStorage()?.getItem(key) ?? '{}');
    return typeof known === 'object' && known !== null ? (known as Partial<T>) : {};
  } catch {
    return {};
  }
}
