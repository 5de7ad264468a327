// The headline figures of a flow, and where its runs are lost on their way. Each shows the runs that it counts.
import { type ReactNode, useState } from 'react';
import type { DropOffStep, FlowFigures } from '#shared/service/admin/analytics/create-flows.ts';
import { DeltaLine } from '../sheet/delta-line.tsx';
import { Card, Kpi } from '../sheet/figures.tsx';
import { labelFor } from '../sheet/labels.ts';
import { fmtInt } from '../sheet/numbers.ts';
import { finishTone, rate } from '../sheet/rates.ts';
import { filledOf, Track } from '../sheet/track.tsx';
import { type OpenRun, RunsUnder } from './run-list.tsx';
import { MEASURE_TEXT, versionDelta } from './version-delta.ts';

/**
 * Draws one flow in two cards: tiles with its totals, and its steps with how many runs came to
 * each and how many were lost there. Both cards take the same props, and each keeps in its own
 * state which list is open, one at a time. A press brings up RunsUnder with the query narrowed to
 * an outcome or a step, and a second press on the same place closes it. A run picked in such a
 * list goes to the page through onOpen.
 */
export interface FlowCardProps {
  flow: FlowFigures;
  /** Of the runs that are counted. */
  query: string;
  onOpen: OpenRun;
}

/** By the outcome that their runs have. */
const LISTS = {
  '': 'All runs',
  completed: 'Finished runs',
  failed: 'Failed runs',
  running: 'Runs that are still going',
};
/**
 * These keys are also what the query sends as the outcome, so renaming one changes what is asked
 * for.
 */
type List = keyof typeof LISTS;

export function FlowKpis({ flow, query, onOpen }: FlowCardProps): ReactNode {
  // Null stands for no open list, so the check further down compares with null and not just for
  // truth.
  const [list, setList] = useState<List | null>(null);
  const { started, running, completed, failed, medianMs, completionRate, versions } = flow;
  // Counts only runs that have ended: with 50 begun, 10 going and 30 completed, this is 30 of 40.
  const finish = rate(completed, started - running);
  // What makes a tile a switch for its list. The tile for the time gets none of it, having no list
  // of its own.
  const showing = (one: List) => ({
    onClick: () => setList(list === one ? null : one),
    active: list === one,
    hint: 'Show these runs',
  });
  return (
    <>
      <div className="sh-tiles">
        <Kpi
          label="Runs"
          value={fmtInt(started)}
          sub="begun in this range"
          delta={<DeltaLine delta={versionDelta('runsPerHour', versions)} />}
          {...showing('')}
        />
        <Kpi
          label="Finish"
          value={<span style={{ color: finishTone(completionRate) }}>{finish.pct ?? '—'}</span>}
          sub={finish.pct === null ? 'none has ended yet' : `${finish.kOfN} that have ended`}
          delta={<DeltaLine delta={versionDelta('finish', versions)} />}
          {...showing('completed')}
        />
        <Kpi
          label="Time to finish"
          value={medianMs === null ? '—' : MEASURE_TEXT.medianMs(medianMs)}
          sub="half of them take longer"
          delta={<DeltaLine delta={versionDelta('medianMs', versions)} />}
        />
        <Kpi label="Failed" value={fmtInt(failed)} sub="the fault was ours" {...showing('failed')} />
        {running > 0 && <Kpi label="Still going" value={fmtInt(running)} {...showing('running')} />}
      </div>
      {list !== null && (
        <Card wide>
          <RunsUnder title={LISTS[list]} query={`${query}&outcome=${list}`} onOpen={onOpen} />
        </Card>
      )}
    </>
  );
}

/**
 * A step is worded by what brought a run to it: whoever reached “start” has answered the
 * questions. That is why the same words fit after “Left after” in the title of the list.
 */
const STEP_LABEL = { questions: 'Began', start: 'Answered the questions', build: 'Given to the AI' };

export function FlowSteps({ flow, query, onOpen }: FlowCardProps): ReactNode {
  // Holds the name of the step, so opening another one closes the first.
  const [shown, setShown] = useState<string | null>(null);
  const { started, steps, completed } = flow;
  return (
    <Card title="Where runs are left" subtitle="Each step with those that came so far." index={1}>
      <ol className="sh-steps">
        {steps.map((step) => (
          <li key={step.step}>
            <StepHead label={labelFor(STEP_LABEL, step.step)} n={step.reached} of={started} />
            <DropOff
              step={step}
              of={started}
              isOpen={shown === step.step}
              onToggle={(isOpen) => setShown(isOpen ? step.step : null)}
            />
            {shown === step.step && (
              <RunsUnder
                title={`Left after “${labelFor(STEP_LABEL, step.step)}”`}
                query={`${query}&step=${step.step}`}
                onOpen={onOpen}
              />
            )}
          </li>
        ))}
        <li>
          <StepHead label="Finished" n={completed} of={started} />
        </li>
      </ol>
    </Card>
  );
}

/**
 * The share is of all runs begun, not of the step before, and runs still going stay in it. The
 * last step can therefore show less than the Finish tile: with 50 begun, 10 going and 30
 * completed, it is 30 of 50 here and 30 of 40 there.
 */
function StepHead({ label, n, of }: { label: string; n: number; of: number }): ReactNode {
  return (
    <>
      <span>{label}</span>
      <span>
        <b>{fmtInt(n)}</b> <small>{rate(n, of).pct ?? '—'} of all runs</small>
      </span>
      <Track filled={filledOf(n, of)} />
    </>
  );
}

interface DropOffProps {
  step: DropOffStep;
  /** All runs. */
  of: number;
  isOpen: boolean;
  /**
   * Gets the state to change to, not the present one. FlowSteps keeps it, since opening one step
   * has to close another.
   */
  onToggle(isOpen: boolean): void;
}

/** Nothing where nobody was lost. */
function DropOff({ step, of, isOpen, onToggle }: DropOffProps): ReactNode {
  // Those who left are a button that opens their list, while failures are a plain count.
  const { leftHere, failedHere } = step;
  return (
    <div className="cf-drop">
      {leftHere > 0 && (
        <button type="button" aria-expanded={isOpen} onClick={() => onToggle(!isOpen)}>
          ↘ {fmtInt(leftHere)} left here · {rate(leftHere, of).pct} of all runs{' '}
          <b>{isOpen ? 'Hide runs' : 'See runs'}</b>
        </button>
      )}
      {failedHere > 0 && <span>✕ {fmtInt(failedHere)} failed here</span>}
    </div>
  );
}
