// Which workspace an address means by its first segment, and the drive path that an address stands for.

import { decoded } from '#shared/text/decoded.ts';
import { wsUrlToken } from '../../core/address/workspace-address.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { readAccessibleFoldersOnce } from '../model/accessible-folders.ts';

export interface NamedWorkspace {
  slug?: string;
  publicId?: string | null;
  name?: string;
}

const log = createLogger('live-answers');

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

/** A path written with an address token, as a drive path. Never fails: what isn't known stays as it was. */
export async function storagePathFromAddress(path: string): Promise<string> {
  const token = path.split('/')[0]!;
  try {
    const own: NamedWorkspace[] = await ask('GET /workspaces', {}, { credentials: 'include', silent: true });
    let workspace = findWorkspaceForToken(token, own);
    if (!workspace || !tokenNamesExactly(token, workspace)) {
      const folders = await readAccessibleFoldersOnce();
      const others = folders.flatMap((folder) => folder.workspace ?? []);
      workspace = findWorkspaceForToken(token, own, others) ?? workspace;
    }
    if (!workspace) log.warn('[live-answers] no workspace for the address token');
    return storagePathFor(path, workspace);
  } catch {
    log.warn('[live-answers] workspace lookup failed');
    return path;
  }
}

function tokenNamesExactly(token: string, { slug, publicId }: NamedWorkspace): boolean {
  const named = decoded(token);
  return named === publicId || named === slug;
}

function storagePathFor(path: string, workspace: NamedWorkspace | undefined): string {
  return workspace?.slug ? [workspace.slug, ...path.split('/').slice(1)].join('/') : path;
}
