// The addresses on the web that a QR code in a page can lead to.
import { segmentsOf } from '#shared/files/drive-path.ts';
import { isLocalContext } from '../../core/host/host.ts';
import { buildPublicUrl } from '../../exports/public-address.ts';

export interface QrTargets {
  /** Empty without an open file. */
  page: string;
  workspace: string;
}

export function qrTargets(filePath: string | undefined): QrTargets {
  const [workspaceSlug, ...below] = segmentsOf(filePath ?? '');
  if (!workspaceSlug) return { page: '', workspace: '' };
  const workspace = buildPublicUrl({ workspaceSlug });
  // A page beside the workspace's home is reached from there.
  const hasFolder = below.length > 1;
  const folderSlug = below.slice(0, -1).join('/');
  const page = hasFolder ? buildPublicUrl({ workspaceSlug, folderSlug, pathTail: below.at(-1) }) : workspace;
  return { page, workspace };
}

/** Nobody else reaches the workspace on this computer. */
export function hasPublicAddress(): boolean {
  return !isLocalContext();
}
