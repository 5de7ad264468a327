// What a teacher shows on the wall: where the class finds the page, and live, who has joined and who has answered.

import { Check, Copy, Lock, LockOpen, MessageSquareText, X } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { Assignment, StudentProgress } from '#shared/service/classes.ts';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { copyText } from '../../core/host/copy-text.ts';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useDialogA11y } from '../../core/kit/dialogs/dialog-a11y.ts';
import { QrCodeSvg } from '../../core/kit/figures/qr-code.tsx';
import { showToast } from '../../core/kit/notices/notices.ts';
import { displayFaceMode, STREAM_THEME_CSS, warmStreamFonts } from '../../core/kit/type/stream-theme.ts';
import { createLogger } from '../../core/log/logger.ts';
import { ask } from '../../core/service/ask.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import { formatNumber } from '../../core/words/figures.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useAssignmentLive } from './assignment-live.ts';
import { composeClassMessage } from './class-message.ts';
import { useFitWidth } from './fit-width.ts';
import { needsSystemFace } from './needs-system-face.ts';
import { groupProgress, linkStem, liveCounts, shareAnswered } from './progress.ts';
import './projector.css';

/**
 * Follows one assignment live and shows it across the whole screen, with its link, code, counts
 * and names. ProjectorScreen polls through useAssignmentLive and hands the result to Shown, which
 * derives the figures and lists from it on each render. Closing or reopening the answers sends a
 * request, and the reply goes back up into the same live state. The footer's link button and the
 * message panel share one useCopied, so at most one of them shows that it has just copied.
 */
export interface ProjectorScreenProps {
  assignmentId: string;
  /** Shown before the first read. */
  initial?: Assignment | null;
  /** For an assignment without a title of its own. */
  pageTitle: string | null;
  onClose(): void;
}

/**
 * The interval handed to the live read. It is shorter than the strip's 15 seconds, as a class
 * watches this screen while it joins.
 */
const EVERY_MS = 3000;
/**
 * How long a button says that it has copied.
 */
const COPIED_MS = 1800;
const log = createLogger('GiveToClass');

type Piece = 'link' | 'message';

export function ProjectorScreen({
  assignmentId,
  initial,
  pageTitle,
  onClose,
}: ProjectorScreenProps): ReactNode {
  const { t, locale } = useTranslation();
  // When the screen is opened by id alone, initial is null and the spinner stands until the first
  // read is in.
  const live = useAssignmentLive(assignmentId, { everyMs: EVERY_MS, withProgress: true, initial });
  const { assignment, progress, hasFailed, setAssignment } = live;
  const frame = useRef<HTMLDivElement>(null);
  // The button that opens the message is found by its expanded state. The first Escape thus closes
  // the message, and the next one closes the screen.
  const onEscape = (): void => {
    const message = frame.current?.querySelector<HTMLElement>('[aria-expanded="true"]');
    // What is written for the class lies on top: the wall stays.
    message?.focus();
    if (message) message.click();
    else onClose();
  };
  // The frame itself takes the first focus, which it can do because of its tabIndex of -1.
  useDialogA11y(frame, { onClose: onEscape, initialFocusRef: frame });
  useEffect(warmStreamFonts, []);
  // With || a blank title gives way to the page's title, too, which ?? would not do.
  const title = assignment?.title || pageTitle || '';
  // One Cyrillic letter in the title is enough to set the screen in the system's face, whatever
  // the language of the app.
  const isSystem = displayFaceMode(locale) === 'system' || needsSystemFace(title);
  return (
    <div
      ref={frame}
      className="gss-root pj"
      role="dialog"
      aria-modal="true"
      aria-label={t('giveClass.proj.label')}
      data-display={isSystem ? 'system' : 'stream'}
      data-testid="projector"
      tabIndex={-1}
    >
      <style>{STREAM_THEME_CSS}</style>
      <header className="pj-head">
        <div>
          <p dir="auto">{assignment?.className}</p>
          <h1 dir="auto">{title}</h1>
        </div>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={20} />
        </IconButton>
      </header>
      {assignment ? (
        <Shown
          assignment={assignment}
          progress={progress}
          title={title}
          hasFailed={hasFailed}
          onChanged={setAssignment}
        />
      ) : (
        <p className="pj-wait" role="status">
          {hasFailed ? t('giveClass.proj.failed') : <span className="ds-spinner" aria-hidden="true" />}
          {!hasFailed && <span className="ds-hidden-text">{t('common.loading')}</span>}
        </p>
      )}
    </div>
  );
}

interface ShownProps {
  assignment: Assignment;
  /**
   * Null until the students have been read. The counts then come from the assignment, and the two
   * lists of names stay away.
   */
  progress: readonly StudentProgress[] | null;
  title: string;
  /**
   * Can be true while an assignment is shown: the figures of the last good read stay, with a line
   * that says the reading failed.
   */
  hasFailed: boolean;
  /**
   * Puts a changed assignment into the live state of ProjectorScreen.
   */
  onChanged(assignment: Assignment): void;
}

function Shown({ assignment, progress, title, hasFailed, onChanged }: ShownProps): ReactNode {
  const { t, locale } = useTranslation();
  const { id, code, closedAt } = assignment;
  // The QR code, the copy button and the message all use this form of the link, so they lead to
  // the same place.
  const link = linkForOthers(assignment.link);
  // With the code K7, a link that ends in /K7 is shown up to and including the slash, and K7
  // stands on its own line below. A link that doesn't end in its code is shown whole, apart from
  // its scheme and a closing slash.
  const stem = linkStem(link, code);
  const counts = liveCounts(assignment, progress);
  // Everybody without an answer is in waiting, also those who have opened the page. Names marks
  // these as joined.
  const { waiting, answered } = groupProgress(progress ?? []);
  const stemLine = useFitWidth<HTMLParagraphElement>(stem);
  const codeLine = useFitWidth<HTMLParagraphElement>(code);
  const [copied, copy] = useCopied();
  const [isToggling, setToggling] = useState(false);
  const [isWriting, setWriting] = useState(false);
  // Ties the message button to the panel that it opens.
  const messageId = useId();
  const num = (count: number) => formatNumber(count, locale);

  const toggleClosed = async (): Promise<void> => {
    // One request at a time. A second one sent before the first reply would be based on the same
    // closedAt and ask for the same thing again.
    if (isToggling) return;
    setToggling(true);
    try {
      // Asks for the opposite of what is shown: with closedAt set it sends closed as false, which
      // reopens the answers.
      const now = await ask(
        'PATCH /assignments/:assignment',
        { assignment: id },
        { body: { closed: !closedAt } },
      );
      // Shows the new state at once, without waiting up to 3 seconds for the next read.
      onChanged(now);
      // Goes by the reply, so it counts the state that the service has really set.
      trackFeature('assignment.closed', { variant: now.closedAt ? 'closed' : 'reopened' });
    } catch {
      log.warn('[projector] close toggle failed', id.slice(0, 8));
      showToast(t('giveClass.proj.closeFailed'), { kind: 'error' });
    }
    // After the catch, so that the button is free again when the request has failed, too.
    setToggling(false);
  };

  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long class is scrolled by keys, too. */}
      <div className="pj-body" tabIndex={0}>
        <section className="pj-way" data-closed={closedAt ? '' : undefined}>
          <div>
            <p className="pj-lede" role="status">
              {t(closedAt ? 'giveClass.proj.closedLede' : 'giveClass.proj.lede')}
            </p>
            <p className="pj-stem" dir="ltr" ref={stemLine}>
              {stem}
            </p>
            <p className="pj-code" dir="ltr" ref={codeLine} data-testid="projector-code">
              {code}
            </p>
          </div>
          {!closedAt && (
            <div className="pj-qr">
              <QrCodeSvg value={link} label={t('giveClass.proj.qr')} />
            </div>
          )}
        </section>
        <section className="pj-who">
          <dl className="pj-counts">
            <div>
              <dd data-testid="projector-joined">{num(counts.joined)}</dd>
              <dt>{t('giveClass.proj.joined')}</dt>
            </div>
            <div>
              <dd data-testid="projector-answered">
                {num(counts.answered)} <small>{t('giveClass.proj.of', { members: num(counts.members) })}</small>
              </dd>
              <dt>{t('giveClass.proj.answered')}</dt>
            </div>
          </dl>
          <div className="pj-bar" aria-hidden="true">
            <span style={{ inlineSize: `${shareAnswered(counts) * 100}%` }} />
          </div>
          {hasFailed && <p className="pj-failed">{t('giveClass.proj.failed')}</p>}
          <Names label={t('giveClass.proj.answeredGroup')} students={answered} />
          <Names label={t('giveClass.proj.waitingGroup')} students={waiting} />
        </section>
      </div>
      {isWriting && (
        <Message
          id={messageId}
          title={title}
          link={link}
          missing={waiting.map(({ name }) => name)}
          isCopied={copied === 'message'}
          onCopy={(text) => copy('message', text)}
        />
      )}
      <footer className="pj-foot">
        <Button look="outline" onClick={() => void copy('link', link)}>
          {copied === 'link' ? <Check size={16} /> : <Copy size={16} />}
          {t(copied === 'link' ? 'giveClass.proj.copied' : 'giveClass.proj.copyLink')}
        </Button>
        <Button
          look="outline"
          aria-expanded={isWriting}
          aria-controls={messageId}
          onClick={() => setWriting(!isWriting)}
        >
          <MessageSquareText size={16} />
          {t('giveClass.proj.message')}
        </Button>
        <Button
          look="outline"
          busy={isToggling}
          testId="projector-close-answers"
          onClick={() => void toggleClosed()}
        >
          {closedAt ? <LockOpen size={16} /> : <Lock size={16} />}
          {t(closedAt ? 'giveClass.proj.reopen' : 'giveClass.proj.closeAnswers')}
        </Button>
      </footer>
    </>
  );
}

/** The names stand in one face: one that needs the system's own takes the others along. */
function Names({ label, students }: { label: string; students: readonly StudentProgress[] }): ReactNode {
  const { t } = useTranslation();
  // A group without students has no heading either, as with the answered ones before the first
  // answer.
  if (students.length === 0) return null;
  const isSystem = needsSystemFace(...students.map(({ name }) => name));
  return (
    <div className="pj-names" data-display={isSystem ? 'system' : undefined}>
      <h2>{label}</h2>
      <ul>
        {students.map(({ position, name, openedAt, answeredAt }) => (
          <li key={position} data-state={answeredAt ? 'answered' : openedAt ? 'joined' : undefined}>
            {answeredAt && <Check size={16} aria-hidden="true" />}
            <span dir="auto">{name}</span>
            {!answeredAt && openedAt && <small>{t('giveClass.proj.open')}</small>}
          </li>
        ))}
      </ul>
    </div>
  );
}

interface MessageProps {
  id: string;
  title: string;
  link: string;
  /**
   * The names of all who haven't answered, including those who have the page open.
   */
  missing: readonly string[];
  isCopied: boolean;
  /**
   * False when the clipboard refused. The person has been told by then.
   */
  onCopy(text: string): Promise<boolean>;
}

function Message({ id, title, link, missing, isCopied, onCopy }: MessageProps): ReactNode {
  const { t } = useTranslation();
  // This state lives only as long as the panel: closing the message drops the due date and the
  // tick for the names.
  const [due, setDue] = useState('');
  // Off at first, so putting students' names into a message for the class takes a deliberate tick.
  const [includeNames, setIncludeNames] = useState(false);
  // Composed anew on each render, so what is copied is exactly the text in the preview.
  const text = composeClassMessage({ t, title, link, due: due.trim(), includeNames, missing });
  const copy = async (): Promise<void> => {
    // A refused copy isn't counted as a copied message.
    if (!(await onCopy(text))) return;
    trackFeature('assignment.message_copied', { variant: includeNames ? 'names' : 'no-names' });
  };
  return (
    <section className="pj-message" id={id} aria-label={t('giveClass.proj.message')}>
      <pre dir="auto">{text}</pre>
      <div>
        <label>
          {t('giveClass.proj.due')}
          <input
            className="ds-field"
            dir="auto"
            placeholder={t('giveClass.proj.dueHint')}
            value={due}
            onChange={({ target }) => setDue(target.value)}
          />
        </label>
        <label>
          <input
            type="checkbox"
            checked={includeNames}
            onChange={({ target }) => setIncludeNames(target.checked)}
          />
          {t('giveClass.proj.includeNames')}
        </label>
        <Button look="primary" onClick={() => void copy()}>
          {isCopied ? <Check size={16} /> : <Copy size={16} />}
          {t(isCopied ? 'giveClass.proj.copied' : 'giveClass.proj.copyMessage')}
        </Button>
      </div>
    </section>
  );
}

/** Which piece was copied a moment ago, and what copies one. */
function useCopied(): [Piece | null, (piece: Piece, text: string) => Promise<boolean>] {
  const { t } = useTranslation();
  // One state for both pieces: copying the message takes the tick from the link.
  const [copied, setCopied] = useState<Piece | null>(null);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Stops a pending timer when the screen goes away.
  useEffect(() => () => clearTimeout(timer.current), []);
  const copy = async (piece: Piece, text: string): Promise<boolean> => {
    if (!(await copyText(text))) {
      log.warn('[projector] clipboard refused');
      showToast(t('giveClass.proj.copyFailed'), { kind: 'error' });
      return false;
    }
    trackFeature('assignment.link_copied');
    setCopied(piece);
    // The former timer must go first. With the link copied at 0 ms and the message at 1000 ms, the
    // first timer would take the message's tick away at 1800 ms, and not at 2800 ms as it should
    // be.
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setCopied(null), COPIED_MS);
    return true;
  };
  return [copied, copy];
}
