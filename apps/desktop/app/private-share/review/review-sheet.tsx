// What somebody has made of a shared page, change by change. Only words are shown, never their markup, and nothing changes
// here before the person has decided.
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { leafOf } from '#shared/files/drive-path.ts';
import type { PrivateShareBridge, ReviewData, ReviewDecision } from '#shared/shell/private-share.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { createLogger } from '../../core/log/logger.ts';
import { useProblem } from '../../core/service/use-problem.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import {
  changeKey,
  fileKey,
  firstChoices,
  mergedPages,
  newPageKey,
  type ReviewEntry,
  reviewOf,
  stillChosen,
  takenFiles,
  wordsOfPage,
} from './choices.ts';
import type { PageChange } from './page-merge.ts';
import { Words } from './words.tsx';
import './review.css';

/**
 * Lets a person go through what came back for a shared page and decide what becomes of it.
 * `useReviewData` reads the package, `reviewOf` compares it with what is here, and each difference
 * becomes a checkbox known by a string key. Those keys lie in one set, `taken`, which starts from
 * `firstChoices` and from which `decide` builds the page texts and file list for `sharing.apply`.
 * If the page has changed by then, the data is read and compared again before the person can
 * retry.
 */
export type ReviewOutcome = ReviewDecision | 'comments';

export interface ReviewSheetProps {
  shareId: string;
  packageId: string;
  /** Who has sent it. */
  from: string;
  /** The page is the person's own, and not a copy that they have got. */
  isOwn: boolean;
  sharing: PrivateShareBridge;
  /**
   * Called only after `apply` has succeeded, whereas `onClose` leaves without sending a decision.
   */
  onEnd(outcome: ReviewOutcome): void;
  onClose(): void;
}

const log = createLogger('private-share');

export function ReviewSheet(props: ReviewSheetProps): ReactNode {
  const { shareId, packageId, from, isOwn, sharing, onEnd, onClose } = props;
  const { t } = useTranslation();
  const { data, read } = useReviewData(sharing, shareId, packageId);
  // Parsing and comparing pages is costly, so it is repeated only when new data has been read, not
  // at each tick of a box.
  const review = useMemo(() => (data ? reviewOf(data) : null), [data]);
  /** Null until the person has chosen something. */
  const [chosen, setChosen] = useState<ReadonlySet<string> | null>(null);
  // While `chosen` is null the defaults follow the current review. An empty set is something else:
  // the person has unticked everything, and it stays so.
  const taken = useMemo(() => chosen ?? (review ? firstChoices(review) : new Set<string>()), [chosen, review]);
  // Holds which decision is under way, so that its button shows progress while the others are
  // disabled.
  const [busy, setBusy] = useState<ReviewDecision | null>(null);
  const title = t(isOwn ? 'privateShare.reviewTitle' : 'privateShare.reviewVersion', { name: from });
  const [problem, setProblem] = useProblem(title);
  useReturnToWriting();

  // Starts from `taken`, so the first click also fixes the defaults: with a and b ticked,
  // unticking b stores just a. A new set is needed because React ignores a state that is the same
  // object.
  const toggle = (key: string, isTaken: boolean): void => {
    const next = new Set(taken);
    if (isTaken) next.add(key);
    else next.delete(key);
    setChosen(next);
  };
  const decide = async (decision: ReviewDecision): Promise<void> => {
    if (!data || !review || busy) return;
    setBusy(decision);
    setProblem('');
    try {
      // Only accepting writes into pages; the other decisions send no page text. Pages from which
      // nothing was taken are left out by `mergedPages`.
      const pages = decision === 'accept' ? mergedPages(review.entries, taken) : {};
      const request = { shareId, packageId, decision, pages, takeFiles: takenFiles(taken) };
      const answer = await sharing.apply(request);
      // Without the edit role accepting brings in comments only, and the outcome says so.
      // Returning here leaves `busy` set, so no second decision can follow a successful one.
      if (answer.ok) return onEnd(decision === 'accept' && data.role !== 'edit' ? 'comments' : decision);
      // The page was written in meanwhile: it is compared again as it is now.
      if (answer.error === 'changed') {
        // `read` both updates `data` and returns the answer, which is needed at once because the
        // new state isn't visible in this call.
        const now = await read();
        // Keeps only ticks that are still free of conflict: if 'a.html#edited:p1' has now been
        // changed here too, it is unticked. Changes that are new don't get ticked. Null stays null
        // and so takes the defaults of the new review.
        setChosen((before) => before && now && stillChosen(before, reviewOf(now)));
      }
      // An error without an entry in `PROBLEMS`, or none at all, gets the general message.
      setProblem(t(PROBLEMS[String(answer.error)] ?? 'privateShare.applyFailed'));
    } catch (error) {
      log.warn('apply failed', error);
      setProblem(t('privateShare.applyFailed'));
    }
    // Reached only after a failure, to let the person try again.
    setBusy(null);
  };

  // False also while data is loading or gone, so no changes are listed then.
  const mayTakePages = data?.role === 'edit';
  // Null until there is a review, so an unfinished read isn't taken for an empty one. Without the
  // edit role it is true whatever the pages contain, as none of them can be taken.
  const isEmpty = review && (!mayTakePages || (!review.entries.length && !review.files.length));
  // It would only throw away what came, and say that it is in the page.
  const takesNothing =
    isOwn && mayTakePages && !isEmpty && !taken.size && !data.newComments && !data.newAnswers;
  // The three footer buttons share these rules: none works before data is there, and while one
  // decision runs the other two are disabled.
  const button = (decision: ReviewDecision, text: string, look?: 'primary') => (
    <Button
      look={look}
      busy={busy === decision}
      disabled={!data || (busy !== null && busy !== decision) || (decision === 'accept' && takesNothing)}
      testId={`review-${decision}`}
      onClick={() => void decide(decision)}
    >
      {t(text)}
    </Button>
  );
  return (
    <QuietDialog
      title={title}
      subtitle={data && mayTakePages && !isEmpty ? t('privateShare.reviewLede') : undefined}
      width={720}
      testId="private-review"
      onClose={onClose}
      footer={
        data !== null && (
          <>
            {button('discard', 'privateShare.discard')}
            {button('copy', 'privateShare.keepCopy')}
            {button('accept', mayTakePages ? 'privateShare.accept' : 'privateShare.addComments', 'primary')}
          </>
        )
      }
    >
      {data === undefined && <Waiting />}
      {data === null && <p>{t('privateShare.reviewGone')}</p>}
      {data?.note && (
        <blockquote className="pr-note" dir="auto">
          {data.note}
        </blockquote>
      )}
      {data && data.newComments > 0 && (
        <p className="pr-comments">
          {data.newComments === 1
            ? t('privateShare.oneComment')
            : t('privateShare.newComments', { count: data.newComments })}
        </p>
      )}
      {data && data.newAnswers > 0 && (
        <p className="pr-comments">{t('privateShare.answers', { count: data.newAnswers })}</p>
      )}
      {data && isEmpty && !data.newComments && !data.newAnswers && <p>{t('privateShare.nothingChanged')}</p>}
      {mayTakePages &&
        review?.entries.map((entry) => (
          <PageChanges key={entry.path} entry={entry} taken={taken} onToggle={toggle} />
        ))}
      {mayTakePages && review && review.files.length > 0 && (
        <section className="pr-page">
          <h3>{t('privateShare.files')}</h3>
          {review.files.map(({ path, kind }) => (
            <Choice
              key={path}
              choice={fileKey(path)}
              taken={taken}
              onToggle={toggle}
              kind={t(`privateShare.file.${kind}`)}
              isConflict={kind === 'conflict'}
            >
              {leafOf(path)}
            </Choice>
          ))}
        </section>
      )}
      <p className="pr-problem" role="alert">
        {problem}
      </p>
    </QuietDialog>
  );
}

const PROBLEMS: Record<string, string> = {
  changed: 'privateShare.changedMeanwhile',
  'too-large': 'privateShare.tooLarge',
};

/** Undefined while it is read, and null when there is nothing to look at any more. */
function useReviewData(sharing: PrivateShareBridge, shareId: string, packageId: string) {
  const [data, setData] = useState<ReviewData | null | undefined>();
  const isHere = useRef(true);
  // Kept in state so that it stays the same function and the effect below doesn't run again with
  // each render. It holds the ids from the first render, so another package needs a freshly
  // mounted sheet.
  const [read] = useState(() => async (): Promise<ReviewData | null> => {
    // A failed request ends as null, the same as a package that is gone.
    const answer = await sharing.review({ shareId, packageId }).catch(() => null);
    if (isHere.current) setData(answer);
    return answer;
  });
  useEffect(() => {
    // Set again here because React's strict mode runs the cleanup and then the effect once more on
    // the same ref.
    isHere.current = true;
    void read();
    return () => {
      isHere.current = false;
    };
  }, [read]);
  return { data, read };
}

interface Choosing {
  /**
   * Keys made by `changeKey`, `newPageKey` and `fileKey`, which keep changes, whole pages and
   * files apart in one set.
   */
  taken: ReadonlySet<string>;
  onToggle(key: string, isTaken: boolean): void;
}

/**
 * A page with a merge gets one choice for each change. One without is new here, or was deleted
 * here, and can only be taken whole.
 */
function PageChanges({ entry, ...choosing }: { entry: ReviewEntry } & Choosing): ReactNode {
  const { t } = useTranslation();
  // A conflict of the whole page marks each of its changes, even those without one of their own.
  // This is so for a page that both sides have but that wasn't in what was sent.
  const { path, merge, isConflict } = entry;
  return (
    <section className="pr-page">
      <h3 dir="auto">{path.replace(/\.html?$/i, '')}</h3>
      {merge ? (
        merge.changes.map((change) => (
          <Choice
            key={change.id}
            choice={changeKey(path, change.id)}
            {...choosing}
            kind={t(`privateShare.change.${change.kind}`)}
            isConflict={change.isConflict || isConflict}
          >
            <ChangedWords change={change} />
          </Choice>
        ))
      ) : (
        <Choice
          choice={newPageKey(path)}
          {...choosing}
          kind={t('privateShare.newPage')}
          isConflict={isConflict}
        >
          <Words before="" after={wordsOfPage(entry.page.theirs ?? '')} />
        </Choice>
      )}
    </section>
  );
}

/** The look and the settings of a page have no words of their own, and neither has a picture. */
function ChangedWords({ change: { kind, before, after } }: { change: PageChange }): ReactNode {
  const { t } = useTranslation();
  // A move carries the same words twice, and so does an edit that touched only markup, such as a
  // link's target. They are shown once, since a comparison would have nothing to mark.
  if (kind === 'moved' || (before === after && before)) return before;
  if (before || after) return <Words before={before} after={after} />;
  return t('privateShare.noWords');
}

interface ChoiceProps extends Choosing {
  choice: string;
  kind: string;
  isConflict: boolean;
  children?: ReactNode;
}

/**
 * Keeps no state of its own: the tick is read from `taken`, and a click only reports the key
 * upwards. The conflict attribute is left out altogether when there is none.
 */
function Choice({ choice, taken, onToggle, kind, isConflict, children }: ChoiceProps): ReactNode {
  const { t } = useTranslation();
  return (
    <label className="pr-choice" data-conflict={isConflict || undefined}>
      <input
        type="checkbox"
        checked={taken.has(choice)}
        onChange={({ target }) => onToggle(choice, target.checked)}
      />
      <span>
        <small>
          {kind}
          {isConflict && <em>{t('privateShare.changedSince')}</em>}
        </small>
        {children && <span dir="auto">{children}</span>}
      </span>
    </label>
  );
}

/**
 * Seen only during the first read. When `decide` reads again, the old data stays on show until the
 * answer is there.
 */
function Waiting(): ReactNode {
  return (
    <div className="pr-waiting" aria-busy="true">
      <Skeleton w="40%" h={18} />
      <Skeleton w="100%" h={56} />
      <Skeleton w="100%" h={56} />
    </div>
  );
}
