// Which addresses a workspace can have.
import { HANDLE_SLUG_MAX } from '#shared/text/display-name.ts';
import type { Workspace } from './sample-workspaces.ts';

const ADDRESS = /^[a-z\d](?:[a-z\d-]*[a-z\d])?$/;
const RESERVED = ['admin', 'api', 'app', 'help', 'login', 'signup', 'static', 'support', 'www'];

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
  const isTaken = workspaces.some((one) => one.slug === slug && one.id !== workspaceId);
  return isTaken ? 'This address is not available. Choose another one.' : null;
}
