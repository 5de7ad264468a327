// What the drive keeps on a device for whoever is signed in. The next person finds none of it.
import { forgetAccessibleFolders } from './model/accessible-folders.ts';
import { forgetFoldersCache } from './model/folders-cache.ts';
import { forgetLastOpened } from './places/last-opened.ts';

/** For signing out. Stars stay: they are kept for each account. */
export function forgetDriveStorage(): void {
  forgetFoldersCache();
  forgetAccessibleFolders();
  forgetLastOpened();
}
