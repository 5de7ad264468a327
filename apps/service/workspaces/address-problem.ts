// Which addresses a workspace can have.
import { deriveHandleSlug, HANDLE_SLUG_MAX } from '#shared/text/display-name.ts';
import type { Workspace } from './sample-workspaces.ts';

const ADDRESS = /^[a-z\d](?:[a-z\d-]*[a-z\d])?$/;
const RESERVED = ['admin', 'api', 'app', 'help', 'login', 'signup', 'static', 'support', 'www'];

/** The address that a name makes, or the closest free one. */
export function addressFor(workspaces: readonly Workspace[], name: string, workspaceId?: string): string {
  const plain = deriveHandleSlug(name);
  let slug = plain;
  for (let number = 2; addressProblem(workspaces, slug, workspaceId); number++)
    slug = `${plain.slice(0, HANDLE_SLUG_MAX - 6).replace(/-$/, '')}-${number}`;
  return slug;
}

/** What speaks against an address, for a new workspace or the one with this id; null when nothing does. */
export function addressProblem(
  workspaces: readonly Workspace[],
  slug: string,
  workspaceId?: string,
): string | null {
  if (!ADDRESS.test(slug) || slug.length > HANDLE_SLUG_MAX) {
    return 'An address has letters from a to z, digits and hyphens; other characters are not possible.';
  }
  if (RESERVED.includes(slug)) return 'This address is reserved. Choose another one.';
  // Routes name a workspace by either.
  const isTaken = workspaces.some((one) => [one.slug, one.id].includes(slug) && one.id !== workspaceId);
  return isTaken || held.get(workspaces)?.has(slug)
    ? 'This address is not available. Choose another one.'
    : null;
}

const held = new WeakMap<readonly Workspace[], Set<string>>();

/** While a workspace is being made, nobody else gets its address. To be called before the first wait. */
export async function holdingAddress<T>(
  workspaces: readonly Workspace[],
  slug: string,
  make: () => Promise<T>,
): Promise<T> {
  const addresses = held.getOrInsertComputed(workspaces, () => new Set<string>());
  addresses.add(slug);
  try {
    return await make();
  } finally {
    addresses.delete(slug);
  }
}
