// The way to the sheet that shares a page privately, and whether there is one in this window.
import type { PrivateSharing } from '#shared/shell/private-share.ts';
import { localWorkspaceBridge } from '../../core/host/host.ts';
import { namedOverlay } from '../../core/overlays/named-overlay.ts';
import { createStore } from '../../core/store.ts';

/** Opened with the page's key in the workspace on this computer. */
export const privateShare = namedOverlay<string>('privateShare');
/** Opened with the page's key. That copy is not sealed. */
export const copyToWorkspace = namedOverlay<string>('copyToWorkspace');

export function openPrivateShare(localKey: string): void {
  privateShare.open(localKey);
}

/** What was last known. Without a service there is no door. */
export const privateSharing = createStore<PrivateSharing>('no-service');

export async function readPrivateSharing(): Promise<PrivateSharing> {
  const status = await localWorkspaceBridge()
    ?.status()
    .catch(() => null);
  if (status) privateSharing.set(status.sharing);
  return privateSharing.get();
}

/** Counts up when a share has changed: whoever shows one asks again. */
export const shareNews = createStore(0);

export function noteShareNews(): void {
  shareNews.update((count) => count + 1);
}
