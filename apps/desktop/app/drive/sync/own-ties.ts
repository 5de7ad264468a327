// Several people may sign in on one computer, and know the same drive folder. Each has their own business with the folders on its
// disk: whoever signs in next finds the ties of the last one as little as their files.
import type { SyncEntry } from '#shared/shell/channels.ts';
import { session } from '../../core/session/session.ts';

/** Also where nobody has kept whose it is. */
export function isOwnTie({ accountId }: Pick<SyncEntry, 'accountId'>): boolean {
  const { user } = session.get();
  return !accountId || !user || accountId === user.id;
}

/** Ties a drive folder to one of this computer. That of another person ends: it would stay theirs. */
export async function tieOnDesktop(
  cloudPath: string,
  localPath: string,
): Promise<{ success: boolean; error?: string }> {
  const { invoke } = window.veskarune;
  const before = await invoke('sync:get', cloudPath);
  if (before.success && before.sync?.localPath === localPath && !isOwnTie(before.sync))
    await invoke('sync:remove', cloudPath);
  return invoke('sync:add', cloudPath, localPath);
}
