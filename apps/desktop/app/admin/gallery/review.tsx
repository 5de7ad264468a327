// The pages that the gallery holds back, each with what speaks against it. Staff list them or keep them out.
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import {
  type HeldPage,
  REVIEW_STATUSES,
  type ReviewAnswer,
  type ReviewDecision,
  type ReviewStatus,
} from '#shared/service/admin/gallery.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { isFirstPress } from '../../core/kit/controls/meant-press.ts';
import { EmptyNote } from '../../core/kit/figures/empty-note.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { errText } from '../../core/service/network-error.ts';
import { useSteadyRows } from '../../core/staff/steady-rows.ts';
import { keepKeyboard } from '../kit/keyboard-back.ts';
import { Segmented } from '../kit/segmented.tsx';
import { enumCodec, useUrlState } from '../requests/url-state.ts';
import { afterDecision, type Review } from './decided.ts';
import { api, sending } from './gallery-api.ts';
import { PageNames, PageThumb } from './page-card.tsx';
import { describeSignal, sortSignals } from './signals.ts';

/**
 * Keyed by every `ReviewStatus`, so a status added to the type doesn't compile until it has a
 * label here and a note in `EMPTY`.
 */
const STATUS_LABEL: Readonly<Record<ReviewStatus, string>> = {
  HELD: 'Waiting',
  APPROVED: 'Listed',
  KEPT_HIDDEN: 'Kept out',
};

const EMPTY: Readonly<Record<ReviewStatus, string>> = {
  HELD: 'No page is waiting.',
  APPROVED: 'No held page has been listed.',
  KEPT_HIDDEN: 'No page is kept out.',
};

/**
 * How long a row stays in its place, inert, after the service has accepted the decision and before
 * it is taken out of the list.
 */
const LEAVES_MS = 280;
const statusCodec = enumCodec(REVIEW_STATUSES, 'HELD');
const log = createLogger('SysAdminGallery');

/** `onChanged`: a page has been decided about. */
export function ReviewPanel({ onChanged }: { onChanged(): void }): ReactNode {
  const [status, setStatus] = useUrlState('status', statusCodec);
  // `review` can still be the answer for the status chosen before. That is why the parts below
  // compare `review.status` with `status`: while the two differ and nothing has failed, the
  // skeleton stands in for the old rows. The counts in the segments are shown from whichever
  // answer is there.
  const { review, failure, load, leaving, decide } = useReview(status, onChanged);
  return (
    <>
      <Segmented
        label="Status"
        value={status}
        options={REVIEW_STATUSES.map((id) => ({ id, label: STATUS_LABEL[id], count: review?.counts[id] }))}
        onChange={setStatus}
      />
      <Unread failure={failure} again={load} />
      {review?.status !== status && !failure && <Skeleton h={320} r={10} />}
      {review?.status === status && review.items.length === 0 && <EmptyNote title={EMPTY[status]} />}
      {review?.status === status && (
        <HeldPages key={status} pages={review.items}>
          {(page, isThere) => (
            <li key={page.pageId} inert={!isThere || leaving.has(page.pageId)}>
              <PageThumb page={page} />
              <div className="sgl-why">
                <PageNames page={page} />
                <ul>
                  {sortSignals(page.signals).map(({ code, evidence }) => (
                    <li key={`${code} ${evidence}`}>{describeSignal(code, evidence)}</li>
                  ))}
                </ul>
                <div className="pst-buttons">
                  {status !== 'APPROVED' && (
                    <Button
                      look="outline"
                      aria-label={`List ${page.title}`}
                      onClick={(press) => isFirstPress(press) && void decide(page, 'approve')}
                    >
                      List it
                    </Button>
                  )}
                  {status !== 'KEPT_HIDDEN' && (
                    <Button
                      look="outline"
                      aria-label={`Keep ${page.title} out`}
                      onClick={(press) => isFirstPress(press) && void decide(page, 'hide')}
                    >
                      Keep it out
                    </Button>
                  )}
                </div>
              </div>
            </li>
          )}
        </HeldPages>
      )}
    </>
  );
}

interface HeldPagesProps {
  pages: readonly HeldPage[];
  children(page: HeldPage, isThere: boolean): ReactNode;
}

/** A page that has been decided about leaves its place only once nobody could press the next one for it. */
function HeldPages({ pages, children }: HeldPagesProps): ReactNode {
  // `rows` can still hold a page that `pages` has lost. `isThere` is false for it, and the caller
  // then makes its row inert.
  const { rows, isThere, whileWithin } = useSteadyRows(pages, ({ pageId }) => pageId);
  // Tested on `pages` and not on `rows`: once the last page is gone, the panel shows its empty
  // note, and rows that were kept steady must not stand beside it. The test comes after the hook,
  // which has to run on every render.
  if (pages.length === 0) return null;
  const { onPointerEnter, onPointerLeave } = whileWithin;
  // A `tabIndex` of -1 lets the list take focus from a script without becoming a stop for the Tab
  // key.
  return (
    <ul className="sgl-held" tabIndex={-1} onPointerEnter={onPointerEnter} onPointerLeave={onPointerLeave}>
      {rows.map((page) => children(page, isThere(page)))}
    </ul>
  );
}

/**
 * Reads the pages of one status and sends the decisions about them. A decision marks the page in
 * `leaving`, waits for the service, and only then takes the page out of `review` without reading
 * the list again. A failed decision reads it again instead.
 */
function useReview(status: ReviewStatus, onChanged: () => void) {
  const [review, setReview] = useState<Review | null>(null);
  // A failed read sets this and leaves `review` alone, so rows of the same status stay on the
  // screen under the message.
  const [failure, setFailure] = useState<string | null>(null);
  // Ids of pages whose decision is on its way or whose row is about to go. It makes the row inert
  // and also stops a second decision in `decide`. Each change builds a new Set, because React
  // ignores a state that is still the same object.
  const [leaving, setLeaving] = useState<ReadonlySet<string>>(new Set());
  // Belongs to the newest read. Starting another one aborts it, so at most one read may write to
  // the state.
  const asking = useRef<AbortController>(null);

  const load = useCallback(async (): Promise<void> => {
    asking.current?.abort();
    const { signal } = (asking.current = new AbortController());
    try {
      const found = await api<ReviewAnswer>(`/review?status=${status}`, { signal });
      // The abort can come when the answer has already arrived. Without this line, a late answer
      // for HELD could replace the one for APPROVED.
      if (signal.aborted) return;
      // Stamped with the status that this `load` asked for, which the panel compares with the
      // chosen one.
      setReview({ ...found, status });
      setFailure(null);
    } catch (error) {
      // An aborted request rejects as well, but that only means a newer read has taken over or the
      // panel is gone.
      if (!signal.aborted) setFailure(`The pages can’t be read: ${errText(error, 'No answer')}`);
    }
  }, [status]);
  // `load` is a new function for each status, so choosing another status runs this again. The
  // cleanup ends the read under way, also when the panel goes away.
  useEffect(() => {
    void load();
    return () => asking.current?.abort();
  }, [load]);

  async function decide({ pageId, title }: HeldPage, decision: ReviewDecision): Promise<void> {
    if (!pageId || leaving.has(pageId)) return;
    // Only taking down a page that is already listed asks first. Keeping a waiting page out goes
    // ahead at once. Whoever says no leaves before anything is marked or sent.
    if (status === 'APPROVED' && decision === 'hide' && !(await wantsHidden(title))) return;
    // Has to come before the row is marked: marking makes it inert, and an inert element can't
    // keep the focus. The function it returns is called at the end of both outcomes.
    const returnKeyboard = keepKeyboard();
    // Built from the current set and not from the one of this render, since decisions about
    // several pages can overlap.
    setLeaving((now) => new Set(now).add(pageId));
    const stays = (): void => setLeaving((now) => new Set([...now].filter((id) => id !== pageId)));
    try {
      await api(`/review/${encodeURIComponent(pageId)}`, sending('POST', { decision }));
    } catch (error) {
      log.warn('decision failed', error);
      showToast(errText(error, 'No answer'), { kind: 'error' });
      stays();
      // Its people may have published something else, or taken it down.
      await load();
      returnKeyboard();
      return;
    }
    const isListed = decision === 'approve';
    showToast(`“${title}” ${isListed ? 'is listed in the gallery.' : 'stays out of the gallery.'}`, {
      kind: 'success',
    });
    // The row is released, taken out and reported in one go after the pause. `onChanged` therefore
    // never runs for a decision that failed.
    setTimeout(() => {
      stays();
      // Staff may have chosen another status during the pause. `status` is still the one in which
      // the button was pressed, so a list read for another status is left as it is.
      setReview((now) => (now?.status === status ? afterDecision(now, pageId, decision) : now));
      onChanged();
      returnKeyboard();
    }, LEAVES_MS);
  }
  return { review, failure, load, leaving, decide };
}

/**
 * `decide` goes on only if this resolves to true.
 */
function wantsHidden(title: string): Promise<boolean> {
  return showConfirmOverlay(`Visitors no longer see “${title}” in the gallery.`, {
    title: 'Keep it out?',
    confirmLabel: 'Keep it out',
    danger: true,
  });
}
