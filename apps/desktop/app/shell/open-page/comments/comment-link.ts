// An address may name a comment of its page: the page opens at the place that the comment is about.

import { addressQuery, editQuery } from '../../../core/address/address-bar.ts';
import { pause } from '../../../core/pause.ts';
import { editorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { openFile } from '../open-file.ts';
import { pageViewer } from '../page-viewer.ts';
import { anchorOf, readComments } from './comment-threads.ts';
import { showComments } from './comments-shown.ts';

const PAGE_SETTLES_MS = 400;

/** Follows the links of all pages that open, until the function that it answers is called. */
export function installCommentLink(): () => void {
  let followed = '';
  const follow = () => {
    const at = placeNow();
    if (at === followed) return;
    followed = at;
    void followCommentLink();
  };
  const ends = [pageIdentity.subscribe(follow), openFile.subscribe(follow)];
  follow();
  return () => {
    for (const end of ends) end();
  };
}

/** Goes to the comment that the address names, if it names one. */
export async function followCommentLink(): Promise<void> {
  const { pageId } = pageIdentity.get();
  const wanted = addressQuery().get('comment');
  if (!pageId || !openFile.get() || !wanted) return;
  const at = placeNow();
  const read = await readComments(pageId).catch(() => null);
  const anchor = read && anchorOf(read.comments, wanted);
  if (!anchor) return;
  await frameIsReady();
  await pause(PAGE_SETTLES_MS);
  if (placeNow() !== at || addressQuery().get('comment') !== wanted) return;
  showComments(true);
  // A panel that was open already may not know the comment yet.
  pageViewer.current?.refreshCommentPanel(true);
  pageViewer.current?.scrollToCommentElement(anchor);
  pageViewer.current?.pulseCommentElement(anchor);
  editQuery((params) => {
    params.delete('comment');
    return true;
  });
}

function placeNow(): string {
  return [pageIdentity.get().pageId, openFile.get()?.filePath].join('\n');
}

/** Before that, messages to the frame are lost. */
function frameIsReady(): Promise<void> {
  if (editorFrame()?.isReady) return Promise.resolve();
  return new Promise((resolve) => {
    const end = onFrameReport('frame:ready', () => {
      end();
      resolve();
    });
  });
}
