// Under which addresses this device has known each workspace. A window that was closed, asleep or cut off while its
// workspace got another one still finds its way there, with all that was typed and not saved yet.
import type { SlugRename } from '../../core/account/announcements.ts';
import { replaceAddress } from '../../core/address/address-bar.ts';
import { wsUrlToken } from '../../core/address/workspace-address.ts';
import { readIndex, safeStorage } from '../../drive/files/drafts/draft-index.ts';

type Known = { id: string; slug: string };

/** In local storage: the id of the workspace that each address led to last. */
export const ADDRESSES_KEY = 'lx_workspace_addresses';

export function noteAddresses(workspaces: readonly Known[]): void {
  const ids = new Set(workspaces.map(({ id }) => id));
  const before = read();
  const still = Object.entries(before).filter(([, id]) => ids.has(id));
  const now = {
    ...Object.fromEntries(still),
    ...Object.fromEntries(workspaces.map(({ id, slug }) => [slug, id])),
  };
  const text = JSON.stringify(now);
  if (text === JSON.stringify(before)) return;
  try {
    safeStorage()?.setItem(ADDRESSES_KEY, text);
  } catch {
    // Old addresses lead nowhere then.
  }
}

export function forgetAddresses(): void {
  safeStorage()?.removeItem(ADDRESSES_KEY);
}

/** The addresses that led to one of these workspaces and lead nowhere now. */
export function formerAddresses(workspaces: readonly Known[]): SlugRename[] {
  const taken = new Set(workspaces.map(({ slug }) => slug));
  return Object.entries(read()).flatMap(([oldSlug, id]) => {
    const newSlug = taken.has(oldSlug) ? undefined : workspaces.find((one) => one.id === id)?.slug;
    return newSlug ? [{ oldSlug, newSlug }] : [];
  });
}

/** The window's address names the place by the workspace's address of today. */
export function followFormerAddress(workspaces: readonly Known[]): void {
  const [, token, rest = ''] = /^\/app\/([^/]+)(.*)$/.exec(location.pathname) ?? [];
  const rename = token && formerAddresses(workspaces).find(({ oldSlug }) => wsUrlToken(oldSlug) === token);
  if (rename) replaceAddress(`/app/${wsUrlToken(rename.newSlug)}${rest}${location.search}${location.hash}`);
}

/** What was typed at a former address, and not saved, belongs to the page at its new one. */
export async function bringFormerDrafts(workspaces: readonly Known[]): Promise<void> {
  const drafts = readIndex();
  const renames = formerAddresses(workspaces).filter(({ oldSlug }) =>
    drafts.some((path) => path.startsWith(`${oldSlug}/`)),
  );
  if (renames.length === 0) return;
  const { moveDrafts } = await import('../files/follow-item.ts');
  for (const { oldSlug, newSlug } of renames) moveDrafts(oldSlug, newSlug);
}

function read(): Record<string, string> {
  try {
    const known: unknown = JSON.parse(safeStorage()?.getItem(ADDRESSES_KEY) ?? '{}');
    return typeof known === 'object' && known !== null ? (known as Record<string, string>) : {};
  } catch {
    return {};
  }
}
