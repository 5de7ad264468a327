// Which workspace an address means by its first segment.

import { decoded } from '#shared/text/decoded.ts';
import { wsUrlToken } from '../../core/address/workspace-address.ts';

export interface NamedWorkspace {
  slug?: string;
  publicId?: string | null;
  name?: string;
}

/** The first workspace that the token names most exactly: by its id or slug, then by a token that begins with its id. */
export function findWorkspaceForToken<Workspace extends NamedWorkspace>(
  token: string | null | undefined,
  ...lists: (readonly Workspace[])[]
): Workspace | undefined {
  if (!token) return undefined;
  const named = decoded(token);
  const workspaces = lists.flat().filter(({ slug, publicId }) => slug || publicId);
  return (
    workspaces.find((workspace) => tokenNamesExactly(token, workspace)) ??
    // A slug in the place of an id ends nowhere: "team-b" is another workspace than "team".
    workspaces.find(
      ({ slug, publicId }) => publicId && publicId !== slug && named.startsWith(`${publicId}-`),
    ) ??
    workspaces.find(({ slug = '', name }) => [token, named].includes(wsUrlToken(slug, name)))
  );
}

function tokenNamesExactly(token: string, { slug, publicId }: NamedWorkspace): boolean {
  const named = decoded(token);
  return named === publicId || named === slug;
}
