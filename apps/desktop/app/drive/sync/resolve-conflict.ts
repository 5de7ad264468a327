// Settles a file that differs on both sides, as the person has chosen.
import type { ConflictChoice } from '#shared/files/folder-sync.ts';
import { settleConflict } from '#shared/files/sync/settle-conflict.ts';
import { activeSyncs, askedAbout, noteSynced, oneAtATime } from './browser-sync.ts';
import { cloudFolder } from './cloud-folder.ts';
import { pickedFolder } from './picked-folder.ts';

/** True when both sides hold the chosen file. An empty one is never chosen over the other. */
export async function resolveBrowserConflict(
  cloudPath: string,
  relPath: string,
  choice: ConflictChoice,
): Promise<boolean> {
  const binding = activeSyncs.get(cloudPath);
  if (!binding) return false;
  const facts = {
    here: pickedFolder(binding.directoryHandle),
    cloud: cloudFolder(cloudPath),
    asked: askedAbout.get(cloudPath),
    mayKeep: ({ length }: { length: number }) => length > 0,
  };
  try {
    const kept = await oneAtATime(cloudPath, () => settleConflict(relPath, choice, facts));
    if (kept) await noteSynced(cloudPath, async (known) => void known.set(relPath.normalize('NFC'), kept));
    return kept !== null;
  } catch {
    return false;
  }
}
