// What goes on around the person's files as long as the window is open: the pages they open are remembered, and what
// other windows do to files is heard of.
import { isLocalContext } from '../../core/host/host.ts';
import { FOLDER_ENTERED_EVENT } from '../../core/window-events.ts';
import { stampLastOpened } from '../../drive/places/last-opened.ts';
import { openFile } from '../open-page/open-file.ts';
import { writesEnded } from '../open-page/saving/write-page.ts';
import { place } from '../place/place.ts';
import { installFileNews } from './file-news.ts';
import { followStars } from './stars.ts';
import { folderTree, readWhenUnread, refreshOnReturn, refreshTreeForPath } from './tree/folder-tree.ts';

/** Works until the function that it answers is called. */
export function installFiles(): () => void {
  const stop = new AbortController();
  let last: ReturnType<typeof openFile.get> = null;
  const followPage = () => {
    const [before, file] = [last, openFile.get()];
    last = file;
    if (file && file.opening !== before?.opening) stampLastOpened(file.filePath);
    // Its folder shows when the page was edited, and what it looks like now.
    if (before && !file && folderTree.get().workspaceId) {
      void writesEnded(before.filePath).then(() => refreshTreeForPath(before.filePath));
    }
  };
  const endPages = openFile.subscribe(followPage);
  // The window may have opened on a page.
  followPage();
  const ends = [installFileNews(), followStars()];
  const look = (event: Event) => void readWhenUnread((event as CustomEvent<string>).detail);
  window.addEventListener(FOLDER_ENTERED_EVENT, look, { signal: stop.signal });
  window.addEventListener('focus', () => refreshOnReturn(place.get().driveFolderPath), { signal: stop.signal });
  if (!isLocalContext()) {
    // The drive does without them when their code can't be had.
    import('./fill-thumbnails.ts').then(({ fillThumbnails }) => fillThumbnails(stop.signal)).catch(() => {});
  }
  return () => {
    stop.abort();
    endPages();
    for (const end of ends) end();
  };
}
