// What reaches the window from the computer around it: menu commands and their keys, dropped files, news of synced
// folders.
import { installDroppedFiles } from './dropped-files.ts';
import { installFolderSyncEvents } from './folder-sync-events.ts';
import { installMenuCommands } from './menu-commands.ts';
import { loadPlatformSwitches } from './platform-switches.ts';

/** Works until the function that it answers is called. */
export function installWindow(): () => void {
  const stop = new AbortController();
  installMenuCommands(stop.signal);
  installDroppedFiles(stop.signal);
  installFolderSyncEvents(stop.signal);
  void loadPlatformSwitches(stop.signal);
  return () => stop.abort();
}
