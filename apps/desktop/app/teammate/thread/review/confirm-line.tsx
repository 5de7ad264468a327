// Asks once more before a file goes that looks private, is for another time, or couldn't be read whole.
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import type { OfferCandidate } from '#shared/teammate/records/offers.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { checkParts } from '../answers/check-line.tsx';
import type { ThreadEnv } from '../thread-env.ts';
import { CONFIRM_GUARD_MS, noRepeat } from './review-input.ts';
import type { SecondStep } from './review-stack.ts';

export interface ConfirmLineProps {
  env: Pick<ThreadEnv, 't' | 'locale'>;
  row: OfferCandidate;
  step: SecondStep;
  /** Who gets the file. */
  name: string;
  isBusy: boolean;
  /** Another way to send it. */
  otherWay?: ReactNode;
  /** The file itself can't go. */
  isOtherOnly?: boolean;
  onBack(): void;
  onSend(): void;
}

export function ConfirmLine(props: ConfirmLineProps): ReactNode {
  const { env, row, step, name, isBusy, otherWay, isOtherOnly, onBack, onSend } = props;
  const { t, locale } = env;
  const textId = useId();
  const first = useRef<HTMLDivElement>(null);
  // False for the first CONFIRM_GUARD_MS after the question appears, so a press meant for the card
  // before it doesn't confirm. Until then the send button is only aria-disabled: it can already
  // hold the focus, and its click does nothing.
  const [isArmed, setArmed] = useState(false);
  useEffect(() => {
    // `data-first` is on the send button or, when that one is left out, on the back button, so the
    // query finds an element in both cases.
    first.current!.querySelector<HTMLElement>('[data-first]')!.focus({ preventScroll: true });
    const timer = setTimeout(() => setArmed(true), CONFIRM_GUARD_MS);
    return () => clearTimeout(timer);
  }, []);
  // Can be null for a `period` step too; the text then falls back to the one for `partial`.
  const times = step.is === 'period' ? checkParts(row, t, locale) : null;
  const text = times
    ? t('teammate.review.period', { name, ...times })
    : t(step.is === 'period' ? TEXTS.partial : TEXTS[step.is as keyof typeof TEXTS], { name });
  // Without this, only the way back and `otherWay` remain, and the focus starts on the way back.
  const canSend = step.is !== 'changed' && !isOtherOnly;
  return (
    <div
      ref={first}
      className="rv-confirm"
      role="group"
      aria-labelledby={textId}
      data-step={step.is}
      data-testid="teammate-review-confirm"
      onKeyDown={(event) => {
        // While a send is running, Escape is left alone here. Otherwise it is stopped, so that
        // handlers further up don't act on the same press.
        if (event.key !== 'Escape' || isBusy) return;
        event.preventDefault();
        event.stopPropagation();
        onBack();
      }}
    >
      <p id={textId}>{text}</p>
      <div>
        {otherWay}
        <Button data-first={canSend ? undefined : ''} disabled={isBusy} onKeyDown={noRepeat} onClick={onBack}>
          {t('teammate.review.back')}
        </Button>
        {canSend && (
          <Button
            data-first=""
            look="primary"
            busy={isBusy}
            aria-disabled={!isArmed || undefined}
            testId="teammate-review-send"
            onKeyDown={noRepeat}
            onClick={() => isArmed && onSend()}
          >
            {t('teammate.review.sendIt')}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * `period` has no entry, because its text needs the times as well; the lookup above handles that
 * step before it casts the key.
 */
const TEXTS = {
  private: 'teammate.review.private',
  partial: 'teammate.review.partial',
  changed: 'teammate.review.changed',
} as const;
