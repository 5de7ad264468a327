// What reaches the window from the computer around it: menu commands, dropped files, news of synced folders.
import { showToast } from '../../core/kit/notices/notices.ts';
import { WINDOW_ENDED_EVENT } from '../../core/window-events.ts';
import { translateStandalone } from '../../core/words/translate.ts';
import { letAllDraftsGo } from '../../drive/files/drafts/draft-hold.ts';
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
  window.addEventListener(WINDOW_ENDED_EVENT, tellOfEnd, { signal: stop.signal });
  return () => stop.abort();
}

/** It stays on screen: whatever is typed from now on is a draft only. */
function tellOfEnd(): void {
  letAllDraftsGo();
  showToast(translateStandalone('desktop.windowEnded'), {
    kind: 'warning',
    durationMs: Number.POSITIVE_INFINITY,
  });
}
