// Over a page that is shared privately, or a copy that somebody has sent: how it stands, and what can be done next.
import { Lock } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useId, useRef, useState } from 'react';
import type {
  PrivateShareBridge,
  PrivateShareStatus,
  ShareAnswer,
  SharePreparation,
} from '#shared/shell/private-share.ts';
import { lazyNamed } from '../../core/host/lazy-named.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { QuietDialog, quietInputClass } from '../../core/kit/dialogs/quiet-dialog.tsx';
import { showConfirmOverlay, showToast } from '../../core/kit/notices/notices.ts';
import { useStore } from '../../core/store.ts';
import { REOPEN_FILE_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useReturnToWriting } from '../../editor/view/keyboard-return.ts';
import { useKeptText } from '../phone/kept-text.ts';
import type { ReviewOutcome } from '../review/review-sheet.tsx';
import { AnswersChoice } from './answers-choice.tsx';
import { noteShareNews, shareNews } from './open-sheet.ts';
import { isPreparation, notices } from './people.ts';
import './private-share.css';

/**
 * Loaded by a dynamic import, so that the review's code isn't part of what the bar itself needs.
 * The import of ReviewOutcome above is of a type and pulls nothing in.
 */
const ReviewSheet = lazyNamed(() => import('../review/review-sheet.tsx'), 'ReviewSheet');

export interface PrivateCopyBarProps {
  /** The open page's key in the workspace on this computer. */
  fileKey: string;
  /** What its file holds, and how many discussions it has: a page that has changed since it was sent can be sent anew. */
  saved: string;
  discussions: number;
  sharing: PrivateShareBridge;
}

/**
 * How long the review sheet stays up after the page was asked to reopen.
 */
const COVERED_MS = 300;
const NOTE_MAX = 500;

/**
 * A page can be a copy from somebody and be shared onward at once, so there may be two bars. One
 * status answers for both, and a refresh from either bar renews the two together.
 */
export function PrivateCopyBar({ fileKey, sharing, ...page }: PrivateCopyBarProps): ReactNode {
  const { status, refresh } = useShareStatus(fileKey, page, sharing);
  // Each keeps its place and its dialogs, whichever of the two is the newer one.
  return ['received', 'sent'].map((side) => {
    const one = onSide(status, side);
    return one && <ShareBar key={side} fileKey={fileKey} sharing={sharing} refresh={refresh} status={one} />;
  });
}

/**
 * The status carries the other side's in "other", so either may be the outer one. If the outer is
 * "received" and "sent" is asked for, the inner is returned; without a match, or before the first
 * answer, the result is undefined and no bar is drawn.
 */
function onSide(status: PrivateShareStatus | null, side: string): PrivateShareStatus | undefined {
  return [status, status?.other].find((one) => one?.side === side) ?? undefined;
}

/**
 * What can make a sent copy outdated. It goes to the status hook and not on to the bars.
 */
type PageState = Pick<PrivateCopyBarProps, 'saved' | 'discussions'>;

interface ShareBarProps extends Omit<PrivateCopyBarProps, keyof PageState> {
  status: PrivateShareStatus;
  refresh(): void;
}

/**
 * One side's standing and actions. Sending, updating and stopping go through run, which shows the
 * outcome and asks for the status again; the review sheet does its own work and reports to
 * endReview.
 */
function ShareBar({ fileKey, sharing, status, refresh }: ShareBarProps): ReactNode {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const [isDown, setDown] = useState(false);
  const [isSendingBack, setSendingBack] = useState(false);
  // The reply itself is held, not its place in the list: a refresh may change the pending replies
  // while the sheet is open, and the sheet must stay with the one it was opened for.
  const [reviewed, setReviewed] = useState<PrivateShareStatus['pendingReplies'][number] | null>(null);
  const { side, stopped, itemKey, owner, recipients, pendingReplies } = status;
  const isOwn = side === 'sent';
  const names = recipients.map(({ name }) => name).join(', ');
  const [reply] = pendingReplies;

  // Never rejects because of the work: a rejection counts as a failure without a reason and gets
  // the general message. The status is asked for after failures as well, since an error such as
  // "stopped" means that the bar shows an old state. Callers get whether it worked.
  const run = async (work: () => Promise<ShareAnswer>, done: string): Promise<boolean> => {
    setBusy(true);
    const { ok, error } = await work().catch((): ShareAnswer => ({ ok: false }));
    setBusy(false);
    const problem = t(PROBLEMS[error ?? ''] ?? 'privateShare.failed');
    showToast(ok ? done : problem, { kind: ok ? 'success' : 'error' });
    refresh();
    return ok;
  };
  const update = () => run(() => sharing.update(itemKey), t('privateShare.sentTo', { names }));
  const stop = async (): Promise<void> => {
    // Something may have come back since the bar was drawn.
    const now = await sharing.status(fileKey).catch(() => null);
    // If asking fails, or this side is no longer in the answer, the replies that the bar was drawn
    // with are used.
    const waiting = onSide(now, side)?.pendingReplies ?? pendingReplies;
    // Each sender is named once: two replies from Ben and one from Ada give "Ben, Ada". With none
    // waiting the string is empty, and the warning drops out of the question below.
    const unread = [...new Set(waiting.map(({ from }) => from))].join(', ');
    const loses = unread && t('privateShare.stopLoses', { names: unread });
    const isMeant = await showConfirmOverlay([t('privateShare.stopBody'), loses].filter(Boolean).join(' '), {
      title: t('privateShare.stopTitle', { names }),
      confirmLabel: t('privateShare.stop'),
    });
    if (isMeant) await run(() => sharing.stop(itemKey), t('privateShare.isStopped'));
  };
  // A note of nothing but white space is left out of the request altogether. The dialog closes
  // only on success, so that after a failure the text is still there to send again.
  const sendBack = async (note: string, includeAnswers: boolean): Promise<boolean> => {
    const request = { key: itemKey, includeAnswers, ...(note.trim() ? { note: note.trim() } : {}) };
    const isSent = await run(() => sharing.reply(request), t('privateShare.sentTo', { names: owner.name }));
    if (isSent) setSendingBack(false);
    return isSent;
  };
  const endReview = (outcome: ReviewOutcome): void => {
    showToast(t(OUTCOMES[outcome]), { kind: 'success' });
    // Keeping a copy or discarding leaves the open page as it is, so the sheet can close at once.
    // After the other two outcomes the page has to be reopened first.
    if (outcome !== 'accept' && outcome !== 'comments') {
      setReviewed(null);
      refresh();
      return;
    }
    setDown(true);
    sendWindowEvent(REOPEN_FILE_EVENT, { key: fileKey });
    // Whoever wrote on in the old page would write over what was just taken: the sheet covers it until the new one shows.
    setTimeout(() => {
      setReviewed(null);
      setDown(false);
      noteShareNews();
    }, COVERED_MS);
  };

  // A waiting reply can be reviewed on either side, even after sharing has stopped. Updating and
  // stopping are for the side that sent the page; sending back is for a recipient whose role is
  // more than "view".
  return (
    <div className="ps-bar" data-testid="private-copy-bar" data-down={isDown || undefined}>
      <Lock size={16} aria-hidden="true" />
      <p role="status">
        <Standing status={status} names={names} />
      </p>
      {reply && (
        <Button look="primary" testId="private-copy-review" onClick={() => setReviewed(reply)}>
          {t('privateShare.review')}
        </Button>
      )}
      {isOwn && !stopped && status.outdated && (
        <Button look="outline" busy={isBusy} testId="private-copy-update" onClick={() => void update()}>
          {t('privateShare.update')}
        </Button>
      )}
      {isOwn && !stopped && (
        <Button disabled={isBusy} testId="private-copy-stop" onClick={() => void stop()}>
          {t('privateShare.stop')}
        </Button>
      )}
      {!isOwn && !stopped && status.myRole !== 'view' && (
        <Button look="outline" testId="private-copy-reply" onClick={() => setSendingBack(true)}>
          {t('privateShare.sendBack')}
        </Button>
      )}
      {isSendingBack && (
        <SendBack
          place={`${status.shareId}/note`}
          name={owner.name}
          mayEdit={status.myRole === 'edit'}
          isBusy={isBusy}
          prepare={() => sharing.prepare({ key: itemKey })}
          onSend={sendBack}
          onClose={() => setSendingBack(false)}
        />
      )}
      {reviewed && (
        <ReviewSheet
          shareId={reviewed.shareId}
          packageId={reviewed.packageId}
          from={reviewed.from}
          isOwn={isOwn}
          sharing={sharing}
          onEnd={endReview}
          onClose={() => setReviewed(null)}
        />
      )}
    </div>
  );
}

/**
 * Keyed by the error in the answer. Others, and failures without one, fall back to the general
 * message in run.
 */
const PROBLEMS: Record<string, string> = {
  stopped: 'privateShare.stoppedShort',
  'too-large': 'privateShare.tooMuch',
};

/**
 * Typed by the outcome itself, so a new outcome won't compile until it has a message here.
 */
const OUTCOMES: Record<ReviewOutcome, string> = {
  accept: 'privateShare.accepted',
  comments: 'privateShare.commentsAdded',
  copy: 'privateShare.keptCopy',
  discard: 'privateShare.discarded',
};

const COPIES: Record<string, string> = {
  edit: 'privateShare.copyOf',
  comment: 'privateShare.copyToComment',
};

/**
 * A reply that waits comes before everything else, even before the news that sharing has stopped,
 * because it is what the person can act on.
 */
function Standing({ status, names }: { status: PrivateShareStatus; names: string }): ReactNode {
  const { t } = useTranslation();
  const { side, stopped, owner, myRole, pendingReplies } = status;
  const [reply] = pendingReplies;
  if (side === 'sent') {
    if (reply) return <strong>{t('privateShare.cameBack', { name: reply.from })}</strong>;
    return t(stopped ? 'privateShare.wasSharedWith' : 'privateShare.sharedWith', { names });
  }
  if (reply) return <strong>{t('privateShare.newVersion', { name: reply.from })}</strong>;
  if (stopped) return t('privateShare.stoppedByOwner', { name: owner.name });
  // A missing role is treated as "view". That has no entry in the table, so it reads as a copy to
  // read, as does a role the table doesn't know.
  return t(COPIES[myRole ?? 'view'] ?? 'privateShare.copyToRead', { name: owner.name });
}

interface SendBackProps {
  /** What is typed is kept under this name until it is sent. */
  place: string;
  name: string;
  /** Otherwise only their comments are taken. */
  mayEdit: boolean;
  isBusy: boolean;
  /**
   * May come back as a plain answer instead of a preparation, so the result has to be checked
   * before its counts are read.
   */
  prepare(): Promise<SharePreparation | ShareAnswer>;
  /**
   * Resolves to true once the note has gone out; just then is the kept text given up.
   */
  onSend(note: string, includeAnswers: boolean): Promise<boolean>;
  onClose(): void;
}

/**
 * Asks for a note and, if the page has answers from its forms, whether they go along. The note is
 * kept outside the component's own state, so closing the dialog doesn't lose it.
 */
function SendBack({ place, name, mayEdit, isBusy, prepare, onSend, onClose }: SendBackProps): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const { text: note, write, forget } = useKeptText(place);
  // Stays 0 until the preparation has come, and the choice is hidden as long. Answers are
  // therefore not sent along unless somebody switches them on.
  const [answers, setAnswers] = useState(0);
  const [includeAnswers, setIncludeAnswers] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each time that it opens.
  useEffect(() => {
    // Cleared on closing, so that a preparation that comes late sets nothing. If it fails, the
    // choice doesn't appear and the note can still be sent.
    let isHere = true;
    prepare().then(
      (answer) => isHere && isPreparation(answer) && setAnswers(notices(answer).answersKept),
      () => {},
    );
    return () => {
      isHere = false;
    };
  }, []);
  useReturnToWriting();
  return (
    <QuietDialog
      title={t('privateShare.sendBackTo', { name })}
      subtitle={t(mayEdit ? 'privateShare.sendBackLede' : 'privateShare.sendCommentsLede', { name })}
      testId="private-copy-send-back"
      onClose={onClose}
      footer={
        <Button
          look="primary"
          busy={isBusy}
          onClick={async () => (await onSend(note, includeAnswers)) && forget()}
        >
          {t('privateShare.sendBack')}
        </Button>
      }
    >
      <div className="ps-note">
        <label htmlFor={id}>{t('privateShare.note')}</label>
        <textarea
          id={id}
          className={quietInputClass}
          data-autofocus=""
          dir="auto"
          maxLength={NOTE_MAX}
          value={note}
          onChange={({ target }) => write(target.value)}
        />
      </div>
      {answers > 0 && (
        <AnswersChoice
          count={answers}
          isIncluded={includeAnswers}
          disabled={isBusy}
          onChange={setIncludeAnswers}
        />
      )}
    </QuietDialog>
  );
}

/** Read afresh when something has come, when the person returns to the window, and after what may have changed it. */
function useShareStatus(key: string, { saved, discussions }: PageState, sharing: PrivateShareBridge) {
  const [status, setStatus] = useState<PrivateShareStatus | null>(null);
  const news = useStore(shareNews);
  // Numbers the questions, so that only the answer to the latest counts. If the second is answered
  // before the first, the first arrives with 1 while this stands at 2, and is dropped.
  const asked = useRef(0);
  // A failed question leaves the last known status standing. The function changes with the key or
  // the bridge, which makes the effect below ask again; a bridge object made anew on each render
  // would therefore ask without end.
  const refresh = useCallback(() => {
    const question = ++asked.current;
    sharing.status(key).then(
      (answer) => question === asked.current && setStatus(answer),
      () => {},
    );
  }, [key, sharing]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: news are the reason to ask again.
  useEffect(() => {
    refresh();
    window.addEventListener('focus', refresh);
    return () => {
      // Makes any question still under way an old one, so its answer can't set the status after
      // unmounting or for another page.
      asked.current++;
      window.removeEventListener('focus', refresh);
    };
  }, [refresh, news]);
  const sent = onSide(status, 'sent');
  // Edits matter only while there is a sent copy that is still current and not stopped. Once it is
  // outdated, further saves can't change that, and asking is spared.
  const mayBecomeOutdated = sent !== undefined && !sent.outdated && !sent.stopped;
  // Starts with the values of the first render, so that mounting doesn't ask a second time beside
  // the effect above.
  const known = useRef({ saved, discussions });
  useEffect(() => {
    const before = known.current;
    if (before.saved === saved && before.discussions === discussions) return;
    // Noted even when nothing is asked. Otherwise an old edit would count as new when the effect
    // runs again because mayBecomeOutdated has changed, such as right after an update.
    known.current = { saved, discussions };
    if (mayBecomeOutdated) refresh();
  }, [saved, discussions, mayBecomeOutdated, refresh]);
  return { status, refresh };
}
