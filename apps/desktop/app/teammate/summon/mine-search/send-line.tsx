// Below a found file: the question before it goes, and then how far it is.
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import type { Translate } from '../../../core/words/translate.ts';
import { useArmed } from '../../thread/docks/pieces/use-armed.ts';
import { failKey } from '../../thread/sending/refusals.ts';
import { waitWords } from '../sending/wait-words.ts';
import { HoldCount } from './hold-count.tsx';
import { type PickerPerson, teamOf } from './picker-data.ts';
import { NEEDS_CONFIRM, type RowPress } from './use-row-sends.ts';

export interface SendLineProps {
  t: Translate;
  row: FindRow;
  /** Whom the question is about. */
  to: PickerPerson | null;
  /** It takes the keyboard, and none of its buttons does. */
  isByLetter?: boolean | undefined;
  /**
   * Looked at only while to is null; with neither of them the line stays empty.
   */
  press: RowPress | null;
  people: readonly TeammatePerson[];
  /** The computer has said that it may be private. */
  isHeldBack: boolean;
  /**
   * Confirmed is true only after the person has seen the private warning and pressed again; an
   * ordinary file goes with false.
   */
  onSend(confirmed: boolean): void;
  onBack(): void;
  onUndo(): void;
  onStop(): void;
  onRetry(): void;
  /** Absent where the mark can't be taken away. */
  onNotPrivate?: (() => void) | undefined;
  /**
   * Changes the recipient's team within the same question, so its number stays and a warning
   * already shown is kept.
   */
  onNextTeam(): void;
}

export function SendLine(props: SendLineProps): ReactNode {
  const { t, to, press, isByLetter = false } = props;
  const line = useRef<HTMLDivElement>(null);
  // Runs before paint, and the primary button gives up its autoFocus in this case. As the focus is
  // then on a div and not on a button, the row's S shortcut ignores further letters as well.
  useLayoutEffect(() => {
    if (isByLetter) line.current!.focus();
  }, [isByLetter]);
  return (
    <div
      ref={line}
      className="ms-send"
      role="group"
      aria-label={to ? t('teammate.mine.send.ask', { name: to.called }) : undefined}
      tabIndex={-1}
      data-testid="mine-send-line"
    >
      {to ? <Question {...props} to={to} /> : press && <Progress {...props} press={press} />}
    </div>
  );
}

/**
 * An ordinary file goes at the first press. For a private one the first press only turns the
 * question into a warning, and a second press, once armed, sends it with confirmed set to true.
 */
function Question(props: SendLineProps & { to: PickerPerson }): ReactNode {
  const { t, row, to, isByLetter, isHeldBack, onSend, onBack, onNotPrivate, onNextTeam } = props;
  // Worked out anew at each render from the row and the held back mark, so the warning disappears
  // as soon as none of the three holds.
  const isPrivate = Boolean(row.sensitive?.length) || Boolean(row.partial) || isHeldBack;
  // Read at mount only. A retry after the computer held the file back opens a question with a new
  // key, so that one starts at the warning instead of asking for the first press again.
  const [hasPressed, setPressed] = useState(isHeldBack);
  // It may have been read and found harmless since.
  const isWarned = hasPressed && isPrivate;
  // A press that was meant for the first question, or a key held down, confirms nothing.
  const isArmed = useArmed(String(isWarned), !isWarned);
  const name = to.called;
  return (
    <>
      <p role={isWarned ? 'alert' : undefined}>
        {isWarned ? t('teammate.mine.send.private', { name }) : t('teammate.mine.send.ask', { name })}
      </p>
      {to.teamIds.length > 1 && (
        <Button className="tt-link" onClick={onNextTeam}>
          {t('teammate.mine.send.through', { team: teamOf(to) })}
        </Button>
      )}
      {isWarned && row.sensitive?.length && onNotPrivate ? (
        <Button onClick={onNotPrivate}>{t('teammate.mine.send.notPrivate')}</Button>
      ) : null}
      <Button look="outline" onClick={onBack}>
        {t('teammate.mine.send.back')}
      </Button>
      <Button
        look="primary"
        autoFocus={!isByLetter}
        aria-disabled={!isArmed || undefined}
        testId="mine-send-go"
        onClick={() => {
          // The order matters: an unwarned private file must never reach onSend. The button is
          // only aria-disabled, so a press before it is armed still arrives here and has to be
          // ignored.
          if (isPrivate && !isWarned) setPressed(true);
          else if (isArmed) onSend(isPrivate);
        }}
      >
        {t(isWarned ? 'teammate.mine.send.anyway' : 'teammate.mine.send.go')}
      </Button>
    </>
  );
}

/**
 * Shows one press by its stage: holding offers undo, sending offers stop, and failed or stopped
 * offer going back or trying again.
 */
function Progress({
  t,
  press,
  people,
  onBack,
  onUndo,
  onStop,
  onRetry,
}: SendLineProps & { press: RowPress }): ReactNode {
  const { stage, to, heldAt, reason = '' } = press;
  const name = to.called;
  // The stage is part of the key, so each stage but failed needs words of its own. A file held
  // back reads like the private warning, not like a refusal.
  const words =
    stage !== 'failed'
      ? t(`teammate.mine.send.stage.${stage}`, { name })
      : reason === NEEDS_CONFIRM
        ? t('teammate.mine.send.private', { name })
        : t(failKey(reason), { name });
  // False for every stage but sent, and the filter below drops it, so the status then has no
  // trailing full stop and space.
  const waits = stage === 'sent' && waitWords(t, { recipients: [to.userId], at: heldAt }, people);
  // Retry doesn't send at once: it clears this press and puts the question again to the same
  // person.
  const isOver = stage === 'failed' || stage === 'stopped';
  return (
    <>
      <p role="status">{[words, waits].filter(Boolean).join('. ')}</p>
      {stage === 'holding' && (
        <Button look="outline" data-act="undo" onClick={onUndo}>
          {t('teammate.mine.send.undo')} <HoldCount t={t} heldAt={heldAt} />
        </Button>
      )}
      {stage === 'sending' && (
        <Button look="outline" onClick={onStop}>
          {t('teammate.mine.send.stop')}
        </Button>
      )}
      {isOver && (
        <>
          <Button onClick={onBack}>{t('teammate.mine.send.back')}</Button>
          <Button look="outline" onClick={onRetry}>
            {t('teammate.mine.send.retry')}
          </Button>
        </>
      )}
    </>
  );
}
