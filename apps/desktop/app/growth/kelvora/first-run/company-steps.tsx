// The steps of a company that has a name. The record says which comes next; what the service has just written is shown before
// the next one begins.
import { type ReactNode, useState } from 'react';
import {
  type ExperimentStatus,
  NEXT_KINDS,
  type NextKind,
  type Overview,
} from '#shared/service/growth/kelvora.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { useAction } from '../../../core/service/use-action.ts';
import type { ConsoleState } from '../board/console-state.ts';
import { kl } from '../frame/kl.ts';
import { type Step, stepOf, type Thinking } from '../model/next-steps.ts';
import { Criteria } from '../records/criteria.tsx';
import { say } from '../words/say.ts';
import { Column, Primary, StepWords, Track } from './pieces.tsx';
import { Ask } from './steps/ask.tsx';
import { Choose } from './steps/choose.tsx';
import { Decide } from './steps/decide.tsx';
import { Moved } from './steps/moved.tsx';
import { Failed, Reading } from './steps/reading.tsx';
import { Understanding } from './steps/understanding.tsx';
import { ThoughtStep } from './thought-step.tsx';

/** What the person has seen of what was written. */
interface Marks {
  /**
   * While false, the list of beliefs is held on the screen although the record already asks for
   * the next question.
   */
  beliefs: boolean;
  /**
   * The same for the chosen question, before an experiment is designed.
   */
  choice: boolean;
}

/** Whoever comes back in the middle has seen what was written until then. */
function marksAt(kind: NextKind | undefined): Marks {
  // Compares places in `NEXT_KINDS`, so that list must stay in the order in which a company goes
  // through it. An undefined kind has place -1 and counts as before both, which leaves both marks
  // false.
  const isPast = (other: NextKind): boolean => NEXT_KINDS.indexOf(kind!) >= NEXT_KINDS.indexOf(other);
  return { beliefs: isPast('select_investigation'), choice: isPast('design_experiment') };
}

/**
 * The record runs one step ahead of the reader. Once beliefs are written its kind is
 * 'select_investigation'; with `seen.beliefs` false that still gives 'beliefs', and after the mark
 * is set the same kind goes to `stepOf`. 'design_experiment' and `seen.choice` work the same way
 * for the question.
 */
function shownStep(kind: NextKind | undefined, seen: Marks): Step {
  if (kind === 'select_investigation' && !seen.beliefs) return 'beliefs';
  if (kind === 'design_experiment' && !seen.choice) return 'choose';
  return stepOf(kind);
}

export function CompanySteps({ state, overview }: { state: ConsoleState; overview: Overview }): ReactNode {
  const kind = overview.nextAction?.kind;
  // Worked out once, when the component is mounted. Doing it again for each new kind would mark a
  // text as seen in the moment it was written, and the steps that show it would be skipped.
  const [seen, setSeen] = useState(() => marksAt(kind));
  const step = shownStep(kind, seen);
  // `finally` reads the record again after success and failure alike, and waits for it. A refusal
  // still passes through to `saving.failure`, while the step may already have moved on.
  const saving = useAction(
    'first run',
    async (work: () => Promise<unknown>) => {
      // Refused is also what somebody else has done meanwhile: the record then says what comes next.
      await work().finally(state.again);
    },
    'That did not save. Try again.',
  );
  // A failed run does not count, or its buttons would stay disabled and nobody could try again.
  const isThinking = Boolean(state.run && !state.run.hasFailed);
  const props: StepProps = {
    state,
    overview,
    kind,
    busy: saving.isBusy || isThinking,
    save: saving.run,
    // Goes through `setSeen`, so the next render works out the step anew from the same record.
    saw: (mark) => setSeen({ ...seen, [mark]: true }),
  };
  // The capital letter makes JSX treat it as a component. The key on it gives each step a fresh
  // mount, so what was typed or opened in one does not carry over to the next.
  const Shown = SHOWN[step];
  return (
    <>
      <Track step={step} />
      <Column>
        <Shown key={step} {...props} />
        {saving.failure && <p role="alert">{saving.failure}</p>}
      </Column>
    </>
  );
}

interface StepProps {
  state: ConsoleState;
  overview: Overview;
  kind: NextKind | undefined;
  /**
   * True during a save and during a run, so a step need not ask for the two separately.
   */
  busy: boolean;
  /** Answers whether it is done; the record has been read anew by then. */
  save(work: () => Promise<unknown>): Promise<boolean>;
  saw(mark: keyof Marks): void;
}

/**
 * A `Step` without an entry does not compile. The inline entries live at module level on purpose:
 * made inside `CompanySteps` they would be new components at each render and lose their state.
 */
const SHOWN: Readonly<Record<Step, (props: StepProps) => ReactNode>> = {
  ask: AskStep,
  reading: ReadingStep,
  understanding: UnderstandingStep,
  beliefs: BeliefsStep,
  choose: ChooseStep,
  experiment: ExperimentStep,
  yours: YoursStep,
  record: RecordStep,
  interpret: InterpretStep,
  moved: ({ state, overview, busy, save }) => (
    <Moved
      moves={state.moves}
      unread={state.unread}
      busy={busy}
      onConfirm={({ id }) => void save(() => kl.confirmMove(overview.company.id, id))}
      onAgain={() => void state.again()}
    />
  ),
  // Opens the decision form and saves nothing itself, which is why it takes no `save`.
  decide: ({ state, busy }) => (
    <Decide beliefs={state.moves} busy={busy} onDecide={() => state.open({ kind: 'decision' })} />
  ),
  done: DoneStep,
};

/**
 * Needs no overview, so it can also stand where there is no company yet. Busy and failure come
 * from `state.start`, not from the `saving` of `CompanySteps`.
 */
export function AskStep({ state }: Pick<StepProps, 'state'>): ReactNode {
  const { run, isBusy, failure } = state.start;
  return (
    <>
      <Ask busy={isBusy} onStart={run} />
      {failure && <p role="alert">{failure}</p>}
    </>
  );
}

function ReadingStep({ state, overview, busy, save }: StepProps): ReactNode {
  const { run, subject } = state;
  const { id, name } = overview.company;
  // Shared by the failed and the running view, so that both offer the same two ways on: run the
  // analysis, or describe the company by hand.
  const ways = {
    about: id,
    busy,
    onRun: () => state.think('analyze'),
    onDescribeManually: (text: string) => describe({ state, save }, id, text),
  };
  // `subject` may be missing; the company's name then stands in for it.
  if (run?.hasFailed) return <Failed subject={subject ?? name} {...ways} />;
  return (
    <Reading
      {...ways}
      thinking={run?.thinking ?? null}
      subject={subject}
      companyName={name}
      slow={run?.slow ?? false}
      onGiveUp={state.giveUp}
    />
  );
}

/**
 * A correction takes the same road as a description by hand: it is saved, and then the beliefs are
 * asked for.
 */
function UnderstandingStep({ state, overview, busy, save }: StepProps): ReactNode {
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="UNDERSTANDING" title="This is what it takes you to be">
        Correct what is wrong. Everything after this leans on it.
      </StepWords>
      <Understanding
        statements={overview.snapshot?.statements ?? []}
        busy={busy}
        onDescribe={(text) => describe({ state, save }, overview.company.id, text)}
      />
    </section>
  );
}

/** The beliefs follow from it, so they are written down at once. Answers whether it is on record. */
async function describe(
  { state, save }: Pick<StepProps, 'state' | 'save'>,
  id: string,
  text: string,
): Promise<boolean> {
  // False means that the save was refused; no beliefs are asked for then, since they would rest on
  // a text that is not on record.
  const isDone = await save(() => kl.describe(id, text));
  // Not awaited: the true that is returned speaks of the saved text, not of the beliefs. `state`
  // was taken before the save, so its overview does not hold the new text here.
  if (isDone) state.think('generate_assumptions', 'generate_assumptions');
  return isDone;
}

/**
 * Has two faces. With 'generate_assumptions' it offers to write the beliefs; with
 * 'select_investigation' and an unset mark it lists what was written.
 */
function BeliefsStep({ state, overview, kind, busy, saw }: StepProps): ReactNode {
  const think = thinking(state);
  if (kind === 'generate_assumptions') {
    return (
      <ThoughtStep
        {...think('generate_assumptions')}
        eyebrow="BELIEFS"
        title="What has to be true for this to work?"
        action="Write the beliefs down"
      >
        Every company rests on a few things that nobody has checked.
      </ThoughtStep>
    );
  }
  // The mark moves the screen on to the next step, where the run just begun is shown. Without it
  // the list would stay up for the whole run, and after a failure too.
  const goOn = (): void => {
    saw('beliefs');
    state.think('select_investigation');
  };
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="BELIEFS" title="All of this has to be true">
        You needn’t check it all. One question comes first.
      </StepWords>
      <ol className="kl-light-beliefs">
        {overview.beliefs.map(({ id, statement, importance }) => (
          <li key={id}>
            {say(statement)}
            {importance === 'CRITICAL' && <small>Critical</small>}
          </li>
        ))}
      </ol>
      <Primary disabled={busy} onClick={goOn}>
        Choose the question
      </Primary>
    </section>
  );
}

function ChooseStep({ state, overview, kind, busy, saw }: StepProps): ReactNode {
  const question = overview.investigation;
  // The kind is tested first because the overview may hold a question while the record asks for a
  // new one; the missing question is caught as well, since `Choose` needs one.
  if (kind === 'select_investigation' || !question) {
    return (
      <ThoughtStep
        {...thinking(state)('select_investigation')}
        eyebrow="THE QUESTION"
        title="Which one thing is worth finding out next?"
        action="Choose the question"
      />
    );
  }
  // Same pair as for the beliefs: mark the question as seen, then start the run whose progress the
  // experiment step shows.
  const goOn = (): void => {
    saw('choice');
    state.think('design_experiment');
  };
  return <Choose question={question} busy={busy} onGoOn={goOn} />;
}

function ExperimentStep({ state, overview, kind, busy, save }: StepProps): ReactNode {
  const { experiment, company } = overview;
  // An experiment in the overview is not enough: as long as the record asks for a design, the
  // offer to design one is shown.
  if (kind === 'design_experiment' || !experiment) {
    return (
      <ThoughtStep
        {...thinking(state)('design_experiment')}
        eyebrow="THE EXPERIMENT"
        title="What is the cheapest honest test?"
        action="Design the experiment"
      />
    );
  }
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="THE EXPERIMENT" title={experiment.title}>
        {say(experiment.method)}
      </StepWords>
      <Criteria criteria={experiment.criteria} />
      <Primary disabled={busy} onClick={() => void save(() => moveTo(company.id, experiment.id, 'APPROVED'))}>
        Fix these criteria
      </Primary>
      <p className="kl-light-note">A result is judged by them, whatever you hope for by then.</p>
    </section>
  );
}

function YoursStep({ overview, busy, save }: StepProps): ReactNode {
  const { experiment, company } = overview;
  // Without an experiment there is nothing to start, so the column stays empty below the track.
  if (!experiment) return null;
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="YOURS TO RUN" title={experiment.title}>
        {say(experiment.method)}
      </StepWords>
      <Criteria criteria={experiment.criteria} />
      <Primary
        off
        disabled={busy}
        onClick={() => void save(() => moveTo(company.id, experiment.id, 'RUNNING'))}
      >
        I have started it
      </Primary>
    </section>
  );
}

/**
 * Writes nothing itself: the button opens the form through `record`. Without an experiment the
 * criteria are left out and an observation can still be recorded.
 */
function RecordStep({ state, overview }: StepProps): ReactNode {
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="EVIDENCE" title="What did you see?">
        Write down what people did, not what you think of it. One observation is enough to go on; more can
        follow.
      </StepWords>
      {overview.experiment && <Criteria criteria={overview.experiment.criteria} />}
      <Primary off onClick={() => record(state, overview)}>
        Record what you observed
      </Primary>
    </section>
  );
}

/**
 * Reading the evidence is not forced: another observation can be added first, but not while a save
 * or a run is under way.
 */
function InterpretStep({ state, overview, busy }: StepProps): ReactNode {
  return (
    <ThoughtStep
      {...thinking(state)('interpret_evidence')}
      eyebrow="EVIDENCE"
      title="What does it mean for what you believe?"
      action="Read the evidence"
      beside={
        <Button disabled={busy} onClick={() => record(state, overview)}>
          Record another observation
        </Button>
      }
    />
  );
}

/**
 * With no decision in the overview the heading stands without a text below it.
 */
function DoneStep({ state, overview }: StepProps): ReactNode {
  return (
    <section className="kl-light-step">
      <StepWords eyebrow="ON THE RECORD" title="You have decided something because of what you saw">
        {overview.decisions[0]?.text}
      </StepWords>
      <Primary onClick={() => state.show('board')}>Open the board</Primary>
      <p className="kl-light-note">
        All that you believe and have seen lies there, and the next question waits.
      </p>
    </section>
  );
}

/**
 * Takes the state first and the name after, so a step can spread the result into `ThoughtStep`.
 * `run` is whatever run the state holds; it is not matched against `name`.
 */
function thinking({ run, think }: ConsoleState) {
  return (name: Thinking) => ({ run, onThink: () => think(name) });
}

/**
 * Hands over the belief that the open question is about, or null when there is no question or it
 * names none.
 */
function record(state: ConsoleState, { investigation }: Overview): void {
  state.open({ kind: 'record', belief: investigation?.primaryAssumption ?? null });
}

/**
 * The promise has to be returned: `save` waits for it before it reads the record again, and learns
 * of a refusal through it.
 */
function moveTo(company: string, experiment: string, status: ExperimentStatus): Promise<unknown> {
  return kl.moveExperiment(company, experiment, status);
}
