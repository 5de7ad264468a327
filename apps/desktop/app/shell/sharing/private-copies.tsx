// Pages that travel between people's computers: the bar over an open one, and what the shell does when something arrives.
import type { ReactNode } from 'react';
import { isInside } from '#shared/files/drive-path.ts';
import { keyFromRel } from '#shared/files/local-key.ts';
import type { LandedPackage } from '#shared/shell/private-share.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { REOPEN_FILE_EVENT } from '../../core/window-events.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { noteShareNews, privateSharing, readPrivateSharing } from '../../private-share/sheet/open-sheet.ts';
import { refreshWorkspaceTree } from '../files/tree/folder-tree.ts';
import { showEditedFile } from '../open-page/changes/reload-page.ts';
import { commentCount } from '../open-page/comments/comment-count.ts';
import { commentsShown } from '../open-page/comments/comments-shown.ts';
import { type OpenFile, openFile } from '../open-page/open-file.ts';
import { handleOpenFilePath } from '../open-page/open-file-path.ts';
import { pageViewer } from '../open-page/page-viewer.ts';
import { privateShareBridge } from './private-sharing.ts';

/**
 * The bar's code is loaded only once it is first drawn, so those without private sharing don't
 * fetch it.
 */
const PrivateCopyBar = lazyNamed(() => import('../../private-share/sheet/copy-bar.tsx'), 'PrivateCopyBar');

const NEWS_STAYS_MS = 15_000;

/**
 * Draws the bar only where there is a bridge and the service is offered. The bar is keyed by the
 * page's path, so another page gets a new bar and nothing typed or loaded in the old one carries
 * over.
 */
export function PrivateCopies({ file }: { file: OpenFile }): ReactNode {
  const isOffered = useStore(privateSharing) !== 'no-service';
  const discussions = useStore(commentCount, ({ count }) => count);
  const sharing = privateShareBridge();
  if (!sharing || !isOffered) return null;
  const { filePath, content } = file;
  return (
    <PrivateCopyBar
      key={filePath}
      fileKey={filePath}
      saved={content}
      discussions={discussions}
      sharing={sharing}
    />
  );
}

/** Works until the function that it answers is called. */
export function followPrivateCopies(): () => void {
  // Outside the workspace on this computer there is nothing to follow, and the caller still gets a
  // function that it can call.
  const sharing = privateShareBridge();
  if (!sharing) return () => {};
  void readPrivateSharing();
  const onReopen = (event: Event) => void reopen((event as CustomEvent<{ key: string }>).detail.key);
  window.addEventListener(REOPEN_FILE_EVENT, onReopen);
  // Takes both what arrives from now on and what had landed before. An empty list leaves the tree
  // and the news untouched.
  const hear = (received: readonly LandedPackage[]): void => {
    if (!received.length) return;
    refreshWorkspaceTree();
    noteShareNews();
    for (const landed of received) tellOf(landed);
  };
  // Listening starts before the question about earlier arrivals, so nothing can slip in between
  // the two. If that question fails, later arrivals are still heard.
  const end = sharing.onChanged(({ received }) => hear(received));
  sharing.landed().then(hear, () => {});
  return () => {
    end();
    window.removeEventListener(REOPEN_FILE_EVENT, onReopen);
  };
}

/** Words that the person has typed since then stay. */
async function reopen(path: string): Promise<void> {
  await showEditedFile(path);
  // Another page may have been opened during the wait. Its comments aren't the ones to refresh, so
  // the rest is skipped.
  if (openFile.get()?.filePath !== path) return;
  pageViewer.current?.refreshCommentPanel(commentsShown.get());
  await commentCount.get().refresh?.();
}

/**
 * Typed by the kinds of package, so a new kind doesn't compile until it has words here.
 */
const NEWS: Record<LandedPackage['kind'], string> = {
  send: 'privateShare.received',
  reply: 'privateShare.receivedReply',
  update: 'privateShare.receivedUpdate',
};

function tellOf({ kind, from, title, page, copyRel }: LandedPackage): void {
  const open = openFile.get()?.filePath;
  // An update can touch any page of its copy, so the open page is read again if it lies inside the
  // copy, even when the package names another page. The notice below still appears.
  if (open && kind === 'update' && isInside(open, keyFromRel(copyRel))) void reopen(open);
  const path = keyFromRel(page);
  // The bar over the open page says so.
  if (path === open && kind === 'reply') return;
  // The button to open the page is left out when that page is already open. With a reply for
  // another page, or with anything sent, the notice offers it.
  showToast(t(NEWS[kind], { name: from, title }), {
    durationMs: NEWS_STAYS_MS,
    ...(path !== open && {
      action: { label: t('privateShare.open'), onClick: () => void handleOpenFilePath(path) },
    }),
  });
}
