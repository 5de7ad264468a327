// The log of one verification: what it has found, which repairs it has tried, and how it has ended.
import { type ReactNode, useRef } from 'react';
import type { LogStep, VerifyLog } from '#shared/service/admin/page-verify.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { FindingRow } from './findings.tsx';
import { Cost, FileLinks, OutcomePill } from './job-pieces.tsx';
import './page-verify.css';
import { useCaptureAndRerun } from './capture-and-rerun.ts';
import { resultLabel } from './result-label.ts';
import { AttemptCard, AttemptSummary, CallCard } from './step-cards.tsx';

type SectionId = 'report' | 'repair' | 'final';

/**
 * A type that isn't listed belongs to the report. The table also decides, through isRepair, which
 * steps count towards the rounds, so a new kind of repair step has to be entered here and given
 * its cards in Round.
 */
const SECTION_OF: Readonly<Record<string, SectionId>> = {
  'pv-final': 'final',
  'pv-ai-call': 'repair',
  'pv-attempt': 'repair',
};

export interface VerifyLogViewerProps {
  log: VerifyLog;
  /** Another verification has been asked for. */
  onQueued(): void;
}

/**
 * Steps and findings come from the log as it was last read; the viewer itself keeps nothing but
 * the state of the re-run button.
 */
export function VerifyLogViewer({ log, onQueued }: VerifyLogViewerProps): ReactNode {
  const viewer = useRef<HTMLDivElement>(null);
  const { job, findings, steps, isFull, fix, capture } = log;
  // Capture and re-run go by the path in capture, not by the one of the job that the heading
  // shows.
  const { note, isBusy, rerun } = useCaptureAndRerun(capture.pagePath, onQueued);

  /** To its card, or else to where it would be. */
  function show({ seq, type }: LogStep): void {
    // The search stays within this viewer, so equal attributes elsewhere on the page aren't found.
    // The ref is set by then, as show is called from buttons inside that element.
    const find = (place: string) => viewer.current!.querySelector<HTMLElement>(place);
    // A "pv-final" step gets no card from this viewer, so it leads to the section "final"; a step
    // of an unlisted type leads to "report".
    const target = find(`[data-seq="${seq}"]`) ?? find(`[data-section="${SECTION_OF[type] ?? 'report'}"]`);
    target?.scrollIntoView({ block: 'start', behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
    // Focus goes to the summary of a card that has one, so that the keyboard can open it at once,
    // and otherwise to the target itself. Without preventScroll the browser would jump there and
    // cut the smooth scrolling short.
    (target?.querySelector<HTMLElement>('summary') ?? target)?.focus({ preventScroll: true });
  }

  // A note of the re-run takes the place of the sentence about kept prompts. Whether the run is
  // over is read from its steps, not from the job's status. Cost reads job.result.fix, so it is
  // handed a copy of the job that carries the fix of the log.
  return (
    <div ref={viewer} className="sapv-log">
      <div className="pst-head">
        <h2 dir="auto">{job.pagePath}</h2>
        <OutcomePill job={job} />
        <FileLinks job={job} />
      </div>
      <div className="sapv-again">
        <Button look="outline" busy={isBusy} onClick={() => void rerun()}>
          Keep everything and run again
        </Button>
        <p role="status">{note || (isFull ? 'Every prompt and reply of this run was kept.' : '')}</p>
      </div>
      <nav aria-label="Steps">
        <ol>
          {steps.map((step) => (
            <li key={step.seq}>
              <Button onClick={() => show(step)}>
                {step.seq}. {nameOf(step)}
              </Button>
            </li>
          ))}
        </ol>
      </nav>
      <Section id="report" no={1} title="What was found" sub={`${findings.length} findings`}>
        {findings.length === 0 && <p>Nothing was found.</p>}
        <ul>
          {findings.map((finding, index) => (
            <FindingRow key={index} finding={finding} />
          ))}
        </ul>
      </Section>
      <Section id="repair" no={2} title="Repair">
        {roundsOf(log).length === 0 && <p>No repair was tried.</p>}
        {roundsOf(log).map((round) => (
          <Round key={round} round={round} log={log} />
        ))}
      </Section>
      <Section id="final" no={3} title="How it ended">
        <p>
          {steps.some(({ type }) => type === 'pv-final') ? resultLabel(job) : 'It isn’t over yet.'}
          {fix && ' · '}
          {fix && <Cost job={{ ...job, result: { fix } }} />}
        </p>
      </Section>
    </div>
  );
}

/**
 * The fallback to "Report" matches the one in show, so the name of a button and the section it
 * leads to agree.
 */
function nameOf({ type, meta }: LogStep): string {
  if (type === 'pv-ai-call') return `Model call, round ${roundOf(meta)}`;
  if (type === 'pv-attempt') return `Repair tried, round ${roundOf(meta)}`;
  return type === 'pv-final' ? 'End' : 'Report';
}

interface SectionProps {
  id: SectionId;
  no: number;
  title: string;
  sub?: string;
  children: ReactNode;
}

/**
 * The tabIndex of -1 lets show move the focus here while the section stays out of the tab order.
 */
function Section({ id, no, title, sub, children }: SectionProps): ReactNode {
  return (
    <section data-section={id} aria-label={title} tabIndex={-1}>
      <h3>
        <span className="sapv-no">{no}</span>
        {title}
        {sub && <small>{sub}</small>}
      </h3>
      {children}
    </section>
  );
}

/**
 * Early or single-round entries may carry no round; they count as round 1, and the name, the
 * grouping and the filter all go through this so that they agree.
 */
const roundOf = ({ round = 1 }: { round?: number }): number => round;
const isRepair = ({ type }: LogStep): boolean => SECTION_OF[type] === 'repair';

/**
 * Rounds come from both the steps and the attempts of the fix, as either may know one that the
 * other doesn't. A call without a round, a try in round 2 and an attempt in round 1 give [1, 2].
 * The compare function is needed because a plain sort would put 10 before 2.
 */
function roundsOf({ steps, fix }: VerifyLog): number[] {
  const all = [...steps.filter(isRepair).map(({ meta }) => meta), ...(fix?.attempts ?? [])];
  return [...new Set(all.map(roundOf))].sort((a, b) => a - b);
}

function Round({ round, log: { job, steps, isFull, fix } }: { round: number; log: VerifyLog }): ReactNode {
  const its = (type: string) => steps.filter((step) => step.type === type && roundOf(step.meta) === round);
  const [calls, tried] = [its('pv-ai-call'), its('pv-attempt')];
  // The short summaries stand in where not everything was kept; with a full log they are left out,
  // and the steps alone show what was tried.
  const summaries = isFull ? [] : (fix?.attempts ?? []).filter((attempt) => attempt.round === round);
  return (
    <div className="sapv-round">
      <h4>ROUND {round}</h4>
      {calls.length > 0 && <h5>MODEL CALLS</h5>}
      {calls.map((step) => (
        <CallCard key={step.seq} jobId={job.id} step={step} />
      ))}
      {tried.length + summaries.length > 0 && <h5>CANDIDATE FIXES, PROVEN IN A REAL BROWSER</h5>}
      {tried.map((step) => (
        <AttemptCard key={step.seq} jobId={job.id} step={step} />
      ))}
      {summaries.map((attempt, index) => (
        <AttemptSummary key={index} attempt={attempt} />
      ))}
    </div>
  );
}
