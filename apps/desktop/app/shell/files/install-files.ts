// What goes on around the person's files as long as the window is open: the pages they open are remembered, and what
// other windows do to files is heard of.
import { stampLastOpened } from '../../drive/places/last-opened.ts';
import { openFile } from '../open-page/open-file.ts';
import { installFileNews } from './file-news.ts';
import { loadFolderTree } from './tree/folder-tree.ts';

let end: (() => void) | null = null;

/** Works until the function that it answers is called. Installed twice, it works once. */
export function installFiles(): () => void {
  if (end) return end;
  const stop = new AbortController();
  let opening = 0;
  const endStamps = openFile.subscribe(() => {
    const file = openFile.get();
    if (!file || file.opening === opening) return;
    opening = file.opening;
    stampLastOpened(file.filePath);
  });
  const endNews = installFileNews();
  // Another program may have changed the folder meanwhile.
  window.addEventListener('focus', () => void loadFolderTree(), { signal: stop.signal });
  end = () => {
    stop.abort();
    endStamps();
    endNews();
    end = null;
  };
  return end;
}
