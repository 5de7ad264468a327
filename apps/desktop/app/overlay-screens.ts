// The screens that open over the others, by the name under which `openOverlay` opens them. Each is loaded when it is
// first opened; one without a line here has no door.
import type { ComponentType } from 'react';
import { lazyNamed } from './core/host/lazy-named.ts';

export interface OverlayProps<About> {
  /** What it was opened with. */
  about: About;
  onClose(): void;
}

export const OVERLAY_SCREENS: Readonly<Record<string, ComponentType<OverlayProps<never>>>> = {
  accessRequest: lazyNamed(() => import('./accounts/access-request-screen.tsx'), 'AccessRequestScreen'),
  createSnapshot: lazyNamed(() => import('./shell/files/snapshot-screen.tsx'), 'SnapshotScreen'),
  folderDelivery: lazyNamed(() => import('./accounts/folder-delivery-screen.tsx'), 'FolderDeliveryScreen'),
  folderSync: lazyNamed(() => import('./shell/desktop/sync-screens.tsx'), 'FolderSyncScreen'),
  syncConflicts: lazyNamed(() => import('./shell/desktop/sync-screens.tsx'), 'SyncConflictsScreen'),
  transfer: lazyNamed(() => import('./shell/files/transfer-screen.tsx'), 'TransferScreen'),
};

/** Whoever draws a door to an overlay asks first. */
export function hasScreen(name: string): boolean {
  return Object.hasOwn(OVERLAY_SCREENS, name);
}
