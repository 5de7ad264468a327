// Whether the lane of comments beside a document opens or closes by itself. It follows the comments once for each page
// and tab; after that the person decides, and only the first comment on an empty tab opens it again.
import { useEffect, useEffectEvent, useRef } from 'react';
import { ELEMENT_ID_ATTRS, IDENTIFIED_SELECTOR } from '#shared/page/element-id.ts';
import type { CommentView } from './comment-view.ts';

export interface LaneMoment {
  /** The page is shown with its document tabs. */
  docShell: boolean;
  pageId: string | null;
  /** The page that the number of threads belongs to. */
  countPageId: string | null;
  /** The tab on screen. */
  tab: number;
  threadsHere: number;
  viewMode: CommentView;
  /** The lane is showing now. */
  showing: boolean;
}

export interface LaneDecision {
  /** The page and the tab, such as "p42#0". */
  key: string;
  action: 'open' | 'close' | 'none';
  /** The tab had no threads. */
  empty: boolean;
  /** Whether the lane shows once the action is done. */
  showing: boolean;
}

export type DecidedLane = Omit<LaneDecision, 'action'>;

const PHONE_PX = 768;

/** Null while there is nothing to decide. */
export function decideCommentsLane(
  now: LaneMoment & { phone: boolean; decided: DecidedLane | null },
): LaneDecision | null {
  const { pageId, tab, threadsHere, showing, decided } = now;
  if (!now.docShell || !pageId || now.countPageId !== pageId) return null;
  const key = `${pageId}#${tab}`;
  const empty = threadsHere === 0;
  const opensByItself = !now.phone && now.viewMode === 'expand';
  if (decided?.key === key) {
    const isFirstThread = decided.empty && !empty && !showing && !decided.showing;
    return isFirstThread && opensByItself ? { key, action: 'open', empty: false, showing: true } : null;
  }
  if (!opensByItself) return { key, action: 'none', empty, showing };
  if (empty) return { key, action: showing ? 'close' : 'none', empty, showing: false };
  return { key, action: showing ? 'none' : 'open', empty, showing: true };
}

export function useCommentsOpenByDefault({
  open,
  close,
  ...now
}: LaneMoment & { open(): void; close(): void }): void {
  const decided = useRef<DecidedLane | null>(null);
  const decide = useEffectEvent(() => {
    const decision = decideCommentsLane({
      ...now,
      phone: window.innerWidth < PHONE_PX,
      decided: decided.current,
    });
    if (!decision) return;
    const { action, ...kept } = decision;
    decided.current = kept;
    if (action === 'open') open();
    if (action === 'close') close();
  });
  const { docShell, pageId, countPageId, tab, threadsHere, viewMode, showing } = now;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them can change the decision.
  useEffect(() => decide(), [docShell, pageId, countPageId, tab, threadsHere, viewMode, showing, open, close]);
}

/** How many threads belong to a tab. One whose element stands in no tab belongs to all. */
export function threadsOnTab({
  tabs,
  tab,
  anchorIds,
}: {
  /** The document's tab elements, in order. */
  tabs: readonly Element[];
  tab: number;
  anchorIds: readonly string[];
}): number {
  if (!tabs.length) return anchorIds.length;
  const homes = new Map<string, number>();
  for (const [index, root] of tabs.entries()) {
    for (const el of [root, ...root.querySelectorAll(IDENTIFIED_SELECTOR)]) {
      for (const name of ELEMENT_ID_ATTRS) {
        const id = el.getAttribute(name);
        if (id && !homes.has(id)) homes.set(id, index);
      }
    }
  }
  return anchorIds.filter((id) => (homes.get(id) ?? tab) === tab).length;
}
