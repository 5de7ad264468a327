// The campaign that tells people who have gone of what is new.
import { Fragment, type ReactNode } from 'react';
import type { CampaignState } from '#shared/service/admin/analytics/lifecycle-email.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { Unread } from '../../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../../core/kit/skeletons/skeleton.tsx';
import { Pill } from '../../kit/pieces.tsx';
import { Card, Stat } from '../sheet/figures.tsx';
import { num, pct, when, wholePct } from './formats.ts';
import './lifecycle-email.css';
import type { useWinback } from './use-winback.ts';

/**
 * Follows whatever the hook returns. Only the type is imported: the caller runs the hook and
 * passes its result in.
 */
type Winback = ReturnType<typeof useWinback>;

/**
 * Shows the steps and controls once there is a `state`. Until then `Unread` gets the failure and
 * the way to try again, and the skeleton stands only while a read is running. `status` is empty as
 * long as `state` is, so no pill claims "Not sending" before that is known.
 */
export function SysAdminVyrWinback({ campaign }: { campaign: Winback }): ReactNode {
  const { state, loaded } = campaign;
  const status = state && (
    <Pill tone={state.sending ? 'good' : 'muted'}>{state.sending ? 'Sending' : 'Not sending'}</Pill>
  );
  return (
    <Card
      title="Meet the new Vyr Mode"
      subtitle="To people who haven’t been here for a month. Each gets it once."
      actions={status}
      wide
      index={2}
    >
      {state ? (
        <>
          <Steps {...state} />
          <Controls campaign={campaign} state={state} />
        </>
      ) : (
        <>
          <Unread failure={loaded.failure} again={loaded.again} />
          {loaded.isBusy && <Skeleton h={140} r={10} />}
        </>
      )}
    </Card>
  );
}

/**
 * The shares are not all of the step before. With 1,000 sent, 400 opened, 100 clicked and 50
 * returned they are 400 of 1,000, 100 of 400, and then 50 of 1,000 again, so the last one does not
 * depend on the clicks.
 */
function Steps({ funnel, startedAt }: CampaignState): ReactNode {
  const { audience, sent, opened, clicked, returned } = funnel;
  const steps = [
    { label: 'in the audience', value: audience, sub: startedAt ? 'as it was at the start' : 'as of now' },
    { label: 'have been sent it', value: sent, sub: `${wholePct(sent, audience)} of the audience` },
    { label: 'opened it', value: opened, sub: `${wholePct(opened, sent)} of those sent` },
    { label: 'followed its link', value: clicked, sub: `${wholePct(clicked, opened)} of those opened` },
    { label: 'are back', value: returned, sub: `${pct(returned, sent)} of those sent` },
  ];
  return (
    <div className="le-steps">
      {steps.map((step, index) => (
        <Fragment key={step.label}>
          {index > 0 && <Arrow />}
          <Step {...step} />
        </Fragment>
      ))}
    </div>
  );
}

export const Step = ({ value, label, sub }: { value: number; label: string; sub: string }): ReactNode => (
  <Stat value={num(value)} label={label} sub={sub} />
);

/**
 * Hidden from screen readers, which would otherwise read the arrow out between the figures.
 */
export const Arrow = (): ReactNode => <span aria-hidden="true">→</span>;

/**
 * A changed pace brings up "Save pace" as the primary button and holds back the start until it is
 * saved. Stopping stays possible all the while, because only a start is disabled by an unsaved
 * pace.
 */
function Controls({ campaign, state }: { campaign: Winback; state: CampaignState }): ReactNode {
  const { isBusy, error, testText, pace, setPace, hasOtherPace, isPace, save, toggle, sendTest } = campaign;
  const { sending, startedAt, lastSentAt } = state;
  // One flag drives the alert, `aria-invalid` and `aria-describedby`, so the field never refers to
  // a `le-wrong` that is not drawn.
  const isWrong = hasOtherPace && !isPace;
  return (
    <>
      <form
        className="le-controls"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          // Enter in the only text field submits the form even when no "Save pace" button is
          // drawn, so the button's conditions are checked here again. `pace` is text as typed and
          // becomes a number only now.
          if (hasOtherPace && isPace && !isBusy) void save({ perDay: Number(pace) });
        }}
      >
        <label>
          Emails a day
          <input
            className="ds-field"
            inputMode="numeric"
            value={pace}
            aria-invalid={isWrong || undefined}
            aria-describedby={isWrong ? 'le-wrong' : undefined}
            onChange={({ target }) => setPace(target.value)}
          />
        </label>
        {hasOtherPace && (
          <Button type="submit" look="primary" busy={isBusy} disabled={!isPace}>
            Save pace
          </Button>
        )}
        {/* It would begin at the pace before. */}
        <Button
          look={sending ? 'danger' : hasOtherPace ? 'outline' : 'primary'}
          busy={isBusy}
          disabled={!sending && hasOtherPace}
          onClick={() => void toggle()}
        >
          {sending ? 'Stop sending' : 'Start sending'}
        </Button>
        <Button look="outline" busy={isBusy} onClick={sendTest}>
          Send me a test
        </Button>
      </form>
      {isWrong && (
        <p id="le-wrong" className="le-error" role="alert">
          A whole number from 1 to 10,000.
        </p>
      )}
      {error && (
        <p className="le-error" role="alert">
          {error}
        </p>
      )}
      <p role="status">{testText}</p>
      <small>
        First started: {when(startedAt)}, last email: {when(lastSentAt)}
      </small>
    </>
  );
}
