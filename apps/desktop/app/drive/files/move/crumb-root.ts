// Where the way to an open file begins: in the person's own workspace, or in something that others share.
import { isInside, segmentsOf } from '#shared/files/drive-path.ts';
import type { AccessibleFolder } from '../../model/accessible-folders.ts';

export interface CrumbRoot {
  /** The first crumb. */
  label: string;
  shared: boolean;
  ownerName: string | null;
  /** The person's role on what is shared. */
  role: string | null;
}

type SharedPlace = Pick<AccessibleFolder, 'path' | 'owner' | 'workspace' | 'effectiveRole'>;

export function crumbRootFor(
  filePath: string,
  active: { slug?: string; name?: string } | null | undefined,
  folders: readonly SharedPlace[],
  sharedFallback: string,
): CrumbRoot {
  const workspace = segmentsOf(filePath)[0];
  if (!workspace || !active?.slug || workspace === active.slug) {
    return { label: active?.name ?? '', shared: false, ownerName: null, role: null };
  }
  const folder = folders
    .filter(({ path }) => segmentsOf(path)[0] === workspace && isInside(filePath, path))
    .reduce<SharedPlace | null>((deepest, next) => (depth(next) > depth(deepest) ? next : deepest), null);
  return {
    label: folder?.workspace?.name?.trim() || sharedFallback,
    shared: true,
    ownerName: folder?.owner?.name?.trim() || null,
    role: folder?.effectiveRole ?? null,
  };
}

function depth(folder: SharedPlace | null): number {
  return folder ? segmentsOf(folder.path).length : -1;
}
