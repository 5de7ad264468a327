// Opens and closes the panel with the page's comments, and says how many threads are open. Beside a document, the panel
// opens by itself when there is something in it.
import { MessageSquareText } from 'lucide-react';
import { type ReactNode, useEffect, useMemo, useState } from 'react';
import { pageKindOfHtml } from '#shared/page/format/page-kind.ts';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { commentView } from '../../../editor/comments/comment-view.ts';
import { threadsOnTab, useCommentsOpenByDefault } from '../../../editor/comments/comments-lane.ts';
import { toEditorFrame } from '../../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../../editor/reports/frame-reports.ts';
import { place } from '../../place/place.ts';
import { pageIdentity } from '../changes/page-identity.ts';
import { openFileText } from '../open-file.ts';
import { commentCount } from './comment-count.ts';
import { noteCommentsOpened } from './comments-opened.ts';
import { commentsShown, showComments } from './comments-shown.ts';
import './comments-button.css';

/**
 * Both values that hide the button, a missing page and a page that is only read, are checked after
 * the hooks, so the stores stay subscribed and the button comes back by itself when they change.
 */
export function CommentsButton(): ReactNode {
  const { t } = useTranslation();
  const pageId = useStore(pageIdentity, (page) => page.pageId);
  const isReading = useStore(place, ({ previewMode, sourceView }) => previewMode || sourceView);
  const count = useStore(commentCount, (now) => now.count);
  const isShown = useStore(commentsShown);
  // Stands above the early return because React needs the same hooks in the same order at each
  // render. The lane is therefore worked out while the button is hidden, too.
  useCommentsLane(pageId, isShown);
  if (!pageId || isReading) return null;
  const label = isShown ? t('commentsButton.hide') : t('commentsButton.show');
  return (
    <button
      type="button"
      className="cb-button"
      aria-label={count ? `${label}, ${t('commentsButton.open', { n: count })}` : label}
      title={label}
      aria-pressed={isShown}
      data-testid="comments"
      data-guide="comments"
      // Whoever presses it goes on writing in the page.
      onMouseDown={(event) => event.preventDefault()}
      onClick={({ detail }) => {
        showComments(!isShown);
        // isShown is the value of this render and doesn't change with the call above, so !isShown
        // still means that this press opens the panel.
        if (!isShown) noteCommentsOpened('commentsList');
        // A click that comes from the keyboard has a detail of 0; a mouse press counts from 1.
        // Only the keyboard's user is taken into the panel.
        const isByKey = detail === 0;
        if (!isShown && isByKey) toEditorFrame('comment:take-keyboard');
        void commentCount.get().refresh?.();
      }}
    >
      <MessageSquareText size={18} aria-hidden="true" />
      {count > 0 && <span className="cb-count">{count}</span>}
    </button>
  );
}

/**
 * Works out whether the page is a document and how many threads lie on its active tab. The page of
 * the count is handed on beside the open page, since the two come from different stores and may
 * differ for a while.
 */
function useCommentsLane(pageId: string | null, showing: boolean): void {
  const { pageId: countPageId, anchors } = useStore(commentCount);
  const tab = useActiveTab();
  const here = useMemo(() => {
    if (!countPageId) return { docShell: false, threadsHere: 0 };
    const text = openFileText();
    const docShell = pageKindOfHtml(text) === 'doc';
    // Without anchors the number is 0 whatever the tabs are, which spares parsing the whole page.
    if (!docShell || !anchors.length) return { docShell, threadsHere: 0 };
    const tabs = new DOMParser().parseFromString(text, 'text/html').querySelectorAll('[data-lx-doc-tab]');
    return { docShell, threadsHere: threadsOnTab({ tabs: [...tabs], tab, anchorIds: anchors }) };
  }, [countPageId, anchors, tab]);
  useCommentsOpenByDefault({
    ...here,
    pageId,
    countPageId,
    tab,
    showing,
    viewMode: commentView(),
    open: openLane,
    close: closeLane,
  });
}

/**
 * Kept outside the component, so that the hook gets the same two functions at each render.
 */
const openLane = () => showComments(true);
const closeLane = () => showComments(false);

function useActiveTab(): number {
  const [tab, setTab] = useState(0);
  useEffect(
    () =>
      onFrameReport('deck:state', (state) => {
        // Decks report on the same channel with another navigator, and their slide number must not
        // pass for a tab.
        if (state?.navigator === 'tabs') setTab(state.active);
      }),
    [],
  );
  return tab;
}
