// An experiment as it was designed, and its next step.
import { type ReactNode, useState } from 'react';
import type { Experiment, Overview } from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useMeantPress } from '../../../core/kit/controls/meant-press.ts';
import { useAction } from '../../../core/service/use-action.ts';
import { kl } from '../frame/kl.ts';
import { Drawer, useLastShown } from '../kit/drawer.tsx';
import { Disclosure } from '../kit/rail/disclosure.tsx';
import { Said } from '../kit/said.tsx';
import { labelOf } from '../model/labels.ts';
import { Criteria } from './criteria.tsx';
import { EXPERIMENT_STEPS, type ExperimentStep } from './experiment-steps.ts';
import './records.css';

export interface ExperimentDrawerProps {
  open: boolean;
  overview: Overview | null;
  /** Without one, or when there is none with it, the current experiment is shown. */
  id?: string | null;
  onClose(): void;
  tell(message: string): void;
  /** Loads the record anew; the step counts as under way until then. */
  onMoved(): unknown;
}

export function ExperimentDrawer({ overview, id, ...more }: ExperimentDrawerProps): ReactNode {
  // An id that isn't in the record falls back to the current experiment too, just like no id.
  const found = overview && (overview.experiments.find((one) => one.id === id) ?? overview.experiment);
  // Both go in as one pair, so the experiment that comes back belongs to the overview beside it.
  const shown = useLastShown(more.open, { overview, experiment: found });
  if (!shown.overview || !shown.experiment) return null;
  const { overview: record, experiment } = shown;
  // Another experiment gets a sheet of its own, without the failure or the unfolded method of the
  // last one. A step of the same experiment keeps the id, and so the sheet and its state.
  return <ExperimentSheet key={experiment.id} {...more} overview={record} experiment={experiment} />;
}

/**
 * Here both are certain to be there: `ExperimentDrawer` has resolved the id and returns early
 * without them.
 */
interface ExperimentSheetProps extends Omit<ExperimentDrawerProps, 'id'> {
  overview: Overview;
  experiment: Experiment;
}

function ExperimentSheet(props: ExperimentSheetProps): ReactNode {
  const { open, overview, experiment, onClose, tell, onMoved } = props;
  // Null for a closed experiment: the foot then shows only the closing note and no buttons.
  const step = EXPERIMENT_STEPS[experiment.status];
  // A successful move is told first, then the record is loaded, and that happens after a refusal
  // as well. The promise waits for the loading, and a refusal still passes through `finally` to
  // `useAction`, which supplies the failure shown above the specification.
  const move = useAction(
    'move experiment',
    async ({ to, verb }: ExperimentStep) => {
      // Refused is also what somebody else has done meanwhile: the record then says how it stands.
      await kl
        .moveExperiment(overview.company.id, experiment.id, to)
        .then(() => tell(`${verb} — recorded`))
        .finally(async () => void (await onMoved()));
    },
    'That did not save. Try again.',
    { inNotice: !open },
  );
  // The next step comes where this one was pressed.
  const isMeant = useMeantPress(experiment.status);
  // Nothing is sent to the service, so the experiment keeps its status and the same step is
  // offered next time.
  const leave = (): void => {
    onClose();
    tell('Left as it is');
  };
  return (
    <Drawer
      open={open}
      eyebrow={
        <b className="kl-light-eyebrow" data-accent="">
          EXPERIMENT · {labelOf(experiment.status).toUpperCase()}
        </b>
      }
      onClose={onClose}
      foot={
        <>
          <small>{step?.note ?? 'This experiment is closed. The record stands.'}</small>
          {step && (
            <>
              <Button onClick={leave}>Not yet</Button>
              <Button look="primary" disabled={move.isBusy} onClick={() => isMeant() && void move.run(step)}>
                {move.isBusy ? 'Saving…' : `${step.verb} →`}
              </Button>
            </>
          )}
        </>
      }
    >
      {move.failure && <p role="alert">{move.failure}</p>}
      <Specification overview={overview} experiment={experiment} />
    </Drawer>
  );
}

function Specification({
  overview,
  experiment,
}: Pick<ExperimentSheetProps, 'overview' | 'experiment'>): ReactNode {
  // Lives as long as the sheet does, so the method stays unfolded when the experiment moves from
  // DESIGNED to APPROVED.
  const [isOpen, setOpen] = useState(false);
  // An older one was about another belief.
  const isCurrent = overview.experiment?.id === experiment.id;
  // The overview carries only one investigation, which goes with its current experiment. For any
  // other one this is false, and the paragraph is left out rather than naming the wrong belief.
  const belief = isCurrent && overview.investigation?.primaryAssumption;
  return (
    <div className="kl-light-form">
      <h2>{experiment.title}</h2>
      {belief && (
        <p>
          <small>Bears on</small>
          {belief.statement}
        </p>
      )}
      <Disclosure title="How it is done" open={isOpen} onToggle={() => setOpen(!isOpen)}>
        <Said text={experiment.method} />
      </Disclosure>
      <Criteria criteria={experiment.criteria} />
    </div>
  );
}
