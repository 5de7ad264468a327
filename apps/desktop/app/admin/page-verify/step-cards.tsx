// The steps of a log. Their texts are long: they are asked for when somebody opens the step, and only once.
import { type ReactNode, type SyntheticEvent, useEffect, useRef, useState } from 'react';
import type { FixAttempt, LogStep, LogStepBody } from '#shared/service/admin/page-verify.ts';
import { Unread } from '../../core/kit/notices/unread.tsx';
import { Skeleton } from '../../core/kit/skeletons/skeleton.tsx';
import { errText } from '../../core/service/network-error.ts';
import { fmt } from '../charts/numbers.ts';
import { Pill } from '../kit/pieces.tsx';
import { VendorPill } from '../kit/vendor-pill.tsx';
import { adminFetch } from '../requests/admin-fetch.ts';
import './page-verify.css';
import { JsonBlock, TextBlock } from './text-blocks.tsx';

export interface StepCardProps {
  jobId: string;
  step: LogStep;
}

/**
 * The note takes the place of both texts only when prompt and reply are both undefined. An empty
 * string counts as kept, and if just one is undefined, both blocks are still drawn.
 */
export function CallCard({ jobId, step }: StepCardProps): ReactNode {
  // Figures that the log lacks count as 0. The time is told in seconds with one decimal, so an
  // `ms` of 1234 reads “1.2 s”.
  const { vendor, callId, ms = 0, tokensIn = 0, tokensOut = 0 } = step.meta;
  const head = (
    <>
      <VendorPill vendor={vendor} />
      <b>{callId ?? 'Model call'}</b>
      <small>
        {(ms / 1000).toFixed(1)} s · {fmt(tokensIn)} in · {fmt(tokensOut)} out
      </small>
    </>
  );
  return (
    <Step jobId={jobId} step={step} head={head}>
      {({ prompt, reply }) =>
        prompt === undefined && reply === undefined ? (
          <NotKept />
        ) : (
          <>
            <TextBlock text={prompt} label="Prompt" />
            <TextBlock text={reply} label="Reply" />
          </>
        )
      }
    </Step>
  );
}

/**
 * Change and findings are judged apart: without a patch the note appears, and findings that did
 * come still follow it.
 */
export function AttemptCard({ jobId, step }: StepCardProps): ReactNode {
  return (
    <Step jobId={jobId} step={step} head={<AttemptHead attempt={step.meta} />}>
      {({ patch, findings }) => (
        <>
          {patch === undefined ? <NotKept /> : <TextBlock text={patch} label="Change" />}
          {findings && <JsonBlock value={findings} label="Still found with it" isLow />}
        </>
      )}
    </Step>
  );
}

/** Of a log that wasn't kept in full. */
export function AttemptSummary({ attempt }: { attempt: FixAttempt }): ReactNode {
  return (
    <div className="sapv-card">
      <AttemptHead attempt={attempt} />
    </div>
  );
}

function AttemptHead({ attempt }: { attempt: Partial<FixAttempt> }): ReactNode {
  // Missing facts read as the worse or empty case: no `proven` is “not proven”, and missing counts
  // are 0. A candidate of 0 still gets its number, as it is compared with undefined.
  const { candidate, proven, resolved = 0, left = 0, summary } = attempt;
  return (
    <>
      <Pill tone={proven ? 'good' : 'bad'}>{proven ? 'proven' : 'not proven'}</Pill>
      <b>
        {candidate !== undefined && `${candidate}. `}
        {summary}
      </b>
      <small>
        {resolved} resolved · {left} left
      </small>
    </>
  );
}

const NotKept = (): ReactNode => <p>Nobody has kept these texts. Keep everything for this page to see them.</p>;

interface StepProps extends StepCardProps {
  head: ReactNode;
  children(body: LogStepBody): ReactNode;
}

function Step({ jobId, step: { seq }, head, children }: StepProps): ReactNode {
  // `body` wins over `error`, and with neither the skeleton stands, also before the first request.
  const { body, error, load } = useStepBody(jobId, seq);
  const toggled = ({ currentTarget }: SyntheticEvent<HTMLDetailsElement>): void => {
    // Closing fires this event too, hence the look at `open`. A step that failed has no body, so
    // opening it again asks again.
    if (currentTarget.open && !body) load();
  };
  return (
    <details className="sapv-card" data-seq={seq} onToggle={toggled}>
      <summary>{head}</summary>
      {body ? children(body) : error ? <Unread failure={error} again={load} /> : <Skeleton h={120} />}
    </details>
  );
}

/** Asks when `load` is called, and never while it is asking. */
export function useStepBody(jobId: string, seq: number) {
  const [body, setBody] = useState<LogStepBody | null>(null);
  const [error, setError] = useState<string | null>(null);
  const asking = useRef<AbortController>(null);
  // An unmounted step ends its request; read() then sees the aborted signal and sets neither body
  // nor error.
  useEffect(() => () => asking.current?.abort(), []);

  async function read(signal: AbortSignal): Promise<void> {
    const path = `/api/v1/sys-admin/page-verify/jobs/${encodeURIComponent(jobId)}/log/steps/${seq}`;
    try {
      const answer = await adminFetch(path, { signal });
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
      const { step } = (await answer.json()) as { step: LogStepBody };
      if (!signal.aborted) setBody(step);
    } catch (failure) {
      if (!signal.aborted) setError(errText(failure, 'No answer'));
    }
    // This comes after success and failure alike. Were it left out, load() would return early for
    // good and the retry in Step would do nothing.
    asking.current = null;
  }
  function load(): void {
    if (asking.current) return;
    asking.current = new AbortController();
    setError(null);
    // read() catches its own failures, so nothing is left to reject here.
    void read(asking.current.signal);
  }
  return { body, error, load };
}
