// Where the person was when the create flow began, kept until it ends.

import { activeWorkspace } from '../../../core/workspace/active-workspace.ts';
import { type CreateEntry, captureCreateEntry } from '../../../create/doors/entry-and-exit.ts';
import { openFile } from '../../open-page/open-file.ts';
import { place } from '../../place/place.ts';
import { createFlow } from './flow-state.ts';

let entry: CreateEntry | null = null;

/** The composer is a part of the flow: who is in it has begun somewhere else. */
export function noteCreateEntry(): void {
  const { createOverlayOpen, mainPageOpen, folderHubPath, driveDest, driveFolderPath } = place.get();
  if (createOverlayOpen) return;
  entry = captureCreateEntry({
    fromFeed: createFlow.get().fromFeed,
    wsId: activeWorkspace.get()?.id,
    mainPageOpen,
    folderHubPath,
    filePath: openFile.get()?.filePath,
    dest: driveDest,
    at: driveFolderPath,
  });
}

export function beganInFeed(): boolean {
  return entry?.kind === 'feed';
}

export function takeCreateEntry(): CreateEntry | null {
  const taken = entry;
  entry = null;
  return taken;
}
