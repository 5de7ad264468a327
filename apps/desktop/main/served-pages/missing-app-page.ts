// An app that was loaded from a file has no server that would answer its in-app addresses: reloading one asks for a
// file that isn't there. The app's own page is opened again instead.
import { pathToFileURL } from 'node:url';
import type { Contents } from '../../platform/host.ts';

/** The browser's number for a file that isn't there. */
const FILE_NOT_FOUND = -6;

/** Watches the contents for good. */
export function reopenAppPageOnMissingFile(contents: Contents, indexPath: string, tag: string): void {
  contents.on('load-failed', ({ url, code, frame }) => {
    if (!shouldReopenAppPage({ code, url, isMainFrame: !frame })) return;
    console.warn(tag, '[app-page]', code, "loading an in-app path from a file: reopening the app's page");
    contents
      .run(`location.replace(${JSON.stringify(pathToFileURL(indexPath).href)})`)
      .catch((error: Error) => console.warn(tag, '[app-page] reopen failed:', error.message.slice(0, 80)));
  });
}

/** In-app addresses have no file ending; a missing picture or script is left missing. */
export function shouldReopenAppPage(failure: { code?: number; url: string; isMainFrame: boolean }): boolean {
  if (!failure.isMainFrame || failure.code !== FILE_NOT_FOUND || !URL.canParse(failure.url)) return false;
  const { protocol, pathname } = new URL(failure.url);
  return protocol === 'file:' && (pathname.includes('/app/') || !/\.[a-z\d]+$/i.test(pathname));
}
