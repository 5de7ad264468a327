// What is kept of a company in the analysis console, and how it goes on: each function writes one thing down with its event
// in the history, and says what comes next. It knows no texts but those that it is given. The newest records come first.
import { randomUUID } from 'node:crypto';
import type {
  Belief,
  BeliefInDetail,
  BeliefUpdate,
  Company,
  Decision,
  Experiment,
  ExperimentStatus,
  HistoryEvent,
  HistoryType,
  Investigation,
  NewObservation,
  NextKind,
  Observation,
  Overview,
  Snapshot,
} from '#shared/service/growth/kelvora.ts';
import { KELVORA_TYPES } from '#shared/service/growth/kelvora.ts';

/**
 * `next` is the state of the whole loop: the functions below change this object in place and set
 * `next` to the step that may follow. They save nothing, so whoever calls them has to keep the
 * object afterwards.
 */
export interface KeptCompany {
  id: string;
  company: Company;
  next: NextKind;
  snapshot: Snapshot | null;
  beliefs: KeptBelief[];
  evidence: Observation[];
  experiments: KeptExperiment[];
  decisions: Decision[];
  investigations: KeptInvestigation[];
  events: HistoryEvent[];
}

/** What was observed of it is counted when somebody asks. */
type KeptBelief = Pick<Belief, 'id' | 'statement' | 'createdAt' | 'category' | 'importance' | 'signal'> &
  Omit<BeliefInDetail, 'id' | 'statement'> & {
    /** From 0 to 100. */
    confidence: number;
  };
/**
 * The tie to the question is what tells a current experiment from one of an earlier question.
 */
type KeptExperiment = Experiment & { investigationId: string };
/**
 * The id stands in for the belief, so there is one copy of it to change; overviewOf puts the
 * belief itself back in.
 */
type KeptInvestigation = Omit<Investigation, 'primaryAssumption'> & { assumptionId: string };

export type NewBelief = Pick<KeptBelief, 'statement' | 'category' | 'importance' | 'signalRationale'>;
export type NewQuestion = Pick<
  KeptInvestigation,
  'question' | 'rationale' | 'assumptionId' | 'blockedDecisions' | 'candidates'
>;
export type NewDesign = Pick<Experiment, 'title' | 'method' | 'criteria'>;
/**
 * What is left out is filled in by proposeMoves from the belief as it stands then, and by
 * confirmMove once the person agrees.
 */
export type NewMove = Omit<BeliefUpdate, 'id' | 'confidenceBefore' | 'statusBefore' | 'confirmedAt'> & {
  assumptionId: string;
};

/**
 * The record and the company inside it share one id. The default time is taken anew for each call,
 * and a caller can give another one to write down something that happened earlier.
 */
export function nameCompany(named: Omit<Company, 'id'>, at = now()): KeptCompany {
  const id = randomUUID();
  const kept: KeptCompany = {
    id,
    company: { id, ...named },
    next: 'analyze',
    snapshot: null,
    beliefs: [],
    evidence: [],
    experiments: [],
    decisions: [],
    investigations: [],
    events: [],
  };
  note(kept, at, 'COMPANY_NAMED', `${named.name} is on record`, id);
  return kept;
}

export function writeSnapshot(kept: KeptCompany, snapshot: Snapshot, at = now()): void {
  kept.snapshot = snapshot;
  kept.next = 'review_understanding';
  note(kept, at, 'SNAPSHOT_WRITTEN', 'The model wrote down what the company is', kept.id);
}

/** The person's own words hold from then on. What was only confirmed needs no event. */
export function describeCompany(kept: KeptCompany, statements: string[], at = now()): void {
  // Has to be compared before the snapshot is replaced in the next line. Without an earlier
  // snapshot the right side is undefined, which counts as a change.
  const isChanged = statements.join('\n') !== kept.snapshot?.statements.join('\n');
  kept.snapshot = { text: statements.join(' '), statements };
  if (isChanged) note(kept, at, 'SNAPSHOT_CORRECTED', 'You said what the company is', kept.id);
  // A person may describe the company before the model has read it, and then the reading is
  // skipped. A correction later on, say at 'run_experiment', changes the words but doesn't throw
  // the loop back.
  if (kept.next === 'analyze' || kept.next === 'review_understanding') kept.next = 'generate_assumptions';
}

/**
 * They are put in front one by one, so the last belief given ends up first in the list.
 */
export function writeBeliefs(kept: KeptCompany, beliefs: readonly NewBelief[], at = now()): void {
  for (const belief of beliefs) {
    const id = randomUUID();
    // The given fields are spread last and would win over these starting values.
    kept.beliefs.unshift({
      id,
      createdAt: at,
      signal: 'UNKNOWN',
      confidence: 20,
      beliefUpdates: [],
      ...belief,
    });
    note(kept, at, 'BELIEF_WRITTEN', `Belief written down: ${belief.statement}`, id);
  }
  kept.next = 'select_investigation';
}

export function openQuestion(kept: KeptCompany, question: NewQuestion, at = now()): void {
  const id = randomUUID();
  kept.investigations.unshift({ id, createdAt: at, status: 'OPEN', ...question });
  kept.next = 'design_experiment';
  note(kept, at, 'QUESTION_OPENED', `Question opened: ${question.question}`, id);
}

export function designExperiment(kept: KeptCompany, design: NewDesign, at = now()): void {
  const id = randomUUID();
  // There has to be an open question. The step 'design_experiment' ensures that, since
  // openQuestion sets it and the question stays open until a decision is recorded.
  const investigationId = openInvestigation(kept)!.id;
  kept.experiments.unshift({ id, createdAt: at, status: 'DESIGNED', investigationId, ...design });
  kept.next = 'review_experiment';
  note(kept, at, 'EXPERIMENT_DESIGNED', `Experiment designed: ${design.title}`, id);
}

/**
 * One step forward at a time: from DESIGNED straight to CLOSED is refused, and so is the status
 * that an experiment already has. CLOSED has no entry, so nothing leads out of it.
 */
const STATUS_AFTER: Partial<Record<ExperimentStatus, ExperimentStatus>> = {
  DESIGNED: 'APPROVED',
  APPROVED: 'RUNNING',
  RUNNING: 'CLOSED',
};

/** False when the experiment can't get there from where it is. */
export function moveExperiment(
  kept: KeptCompany,
  experiment: Experiment,
  status: ExperimentStatus,
  at = now(),
): boolean {
  // Kept for the event, which names the old status after it has been overwritten.
  const before = experiment.status;
  if (STATUS_AFTER[before] !== status) return false;
  experiment.status = status;
  note(kept, at, 'EXPERIMENT_MOVED', `Status of “${experiment.title}”: ${before} → ${status}`, experiment.id);
  // One of an earlier question may be closed long after that was answered.
  if (experiment.id !== currentExperiment(kept)?.id) return true;
  // The else matters: with two separate conditions, a single approval would run through both and
  // skip the step of running it. Closing the current experiment changes nothing here, because by
  // then the loop has already reached 'record_evidence' or gone further.
  if (kept.next === 'review_experiment') kept.next = 'run_experiment';
  else if (kept.next === 'run_experiment') kept.next = 'record_evidence';
  return true;
}

/** What somebody has paid, signed or stayed for reaches the top rung, if it speaks for the belief and decides it. */
export function recordObservation(kept: KeptCompany, observation: NewObservation, at = now()): void {
  const id = randomUUID();
  const isKind = (KELVORA_TYPES as readonly string[]).includes(observation.type);
  // The three conditions must hold together: a payment that weakens the belief, or one that is
  // less than decisive, stays an ordinary observation.
  const kelvora = isKind && observation.direction === 'SUPPORTS' && observation.strength === 'DECISIVE';
  // Spreading false adds nothing, so an ordinary observation has no `kelvora` field at all, rather
  // than one that says false.
  kept.evidence.unshift({ id, createdAt: at, ...observation, ...(kelvora && { kelvora }) });
  const lead = kelvora ? 'KELVORA — ' : '';
  note(kept, at, 'OBSERVATION_RECORDED', `${lead}Observation recorded: ${observation.title}`, id);
  // Observations are taken at other steps too; they are kept and counted, but don't move the loop.
  if (kept.next === 'record_evidence') kept.next = 'interpret_evidence';
}

/**
 * Notes suggestions beside the beliefs and leaves their signal and confidence alone. No event is
 * written yet, since nothing has moved.
 */
export function proposeMoves(kept: KeptCompany, moves: readonly NewMove[]): void {
  for (const { assumptionId, ...move } of moves) {
    // The move has to name a belief of this company.
    const belief = beliefOf(kept, assumptionId)!;
    // Appended at the end, so a belief's updates run from oldest to newest, the other way round
    // than the lists of the company.
    belief.beliefUpdates.push({
      id: randomUUID(),
      confidenceBefore: belief.confidence,
      statusBefore: belief.signal ?? 'UNKNOWN',
      ...move,
    });
  }
  kept.next = 'confirm_beliefs';
}

/** The belief moves only now. False when there is no such move. */
export function confirmMove(kept: KeptCompany, move: string, at = now()): boolean {
  // The caller knows just the id of the move, so the belief is found by looking through the
  // updates of them all.
  const belief = kept.beliefs.find(({ beliefUpdates }) => beliefUpdates.some(({ id }) => id === move));
  const update = belief?.beliefUpdates.find(({ id }) => id === move);
  if (!belief || !update) return false;
  // Confirming twice succeeds without a second pair of events, so a repeated request does no harm.
  if (update.confirmedAt) return true;
  update.confirmedAt = at;
  const { statusBefore, aiSuggestedStatus, confidenceBefore, aiSuggestedConfidence } = update;
  const lead = aiSuggestedStatus === 'KELVORA' ? 'KELVORA — ' : '';
  const name = `“${belief.statement}”`;
  belief.signal = aiSuggestedStatus;
  belief.confidence = aiSuggestedConfidence;
  belief.signalRationale = update.aiRationale;
  const confidence = `Confidence in ${name}: ${confidenceBefore} → ${aiSuggestedConfidence}`;
  note(kept, at, 'CONFIDENCE_MOVED', confidence, belief.id);
  const signal = `${lead}Signal of ${name}: ${statusBefore} → ${aiSuggestedStatus}`;
  note(kept, at, 'SIGNAL_MOVED', signal, belief.id);
  // Looks at the whole company, and after this move was marked as confirmed, or it would count
  // itself as open. With three moves, the first two leave the loop at 'confirm_beliefs' and the
  // third takes it on.
  const isOpen = kept.beliefs.some(({ beliefUpdates }) => beliefUpdates.some((one) => !one.confirmedAt));
  if (kept.next === 'confirm_beliefs' && !isOpen) kept.next = 'record_decision';
  return true;
}

/** It closes the question that it answers. */
export function recordDecision(kept: KeptCompany, text: string, at = now()): void {
  const id = randomUUID();
  kept.decisions.unshift({ id, text, createdAt: at });
  note(kept, at, 'DECISION_RECORDED', `Decision recorded: ${text}`, id);
  // With no question open, the decision is still recorded and just the closing is left out.
  const question = openInvestigation(kept);
  if (question) {
    question.status = 'CLOSED';
    note(kept, at, 'QUESTION_CLOSED', `Question closed: ${question.question}`, question.id);
  }
  kept.next = 'next_investigation';
}

export function openInvestigation(kept: KeptCompany): KeptInvestigation | null {
  return kept.investigations.find(({ status }) => status === 'OPEN') ?? null;
}

/** The newest one of the open question. */
function currentExperiment(kept: KeptCompany): KeptExperiment | null {
  // Without an open question the id is undefined, which no experiment has, so the result is null.
  const question = openInvestigation(kept);
  return kept.experiments.find(({ investigationId }) => investigationId === question?.id) ?? null;
}

export function beliefOf(kept: KeptCompany, id: string): KeptBelief | null {
  return kept.beliefs.find((belief) => belief.id === id) ?? null;
}

/** What the person does out of the console's sight, and only notes there. */
const OFF_SYSTEM: readonly NextKind[] = ['run_experiment', 'record_evidence'];
/** All others are the person's. */
const KELVORAS: readonly NextKind[] = [
  'analyze',
  'generate_assumptions',
  'select_investigation',
  'design_experiment',
  'interpret_evidence',
  'next_investigation',
];

export function overviewOf(kept: KeptCompany): Overview {
  const { company, next, snapshot, evidence, experiments, decisions } = kept;
  // Worked out once, so that the question's belief below is the same object as the one in the
  // list, with the same counts.
  const beliefs = kept.beliefs.map((belief) => shownBelief(kept, belief));
  const question = openInvestigation(kept);
  // The empty object lets this line work without a question; `investigation` is then null in the
  // result.
  const { assumptionId, ...investigation } = question ?? {};
  return {
    company,
    nextAction: {
      kind: next,
      offSystem: OFF_SYSTEM.includes(next),
      actor: KELVORAS.includes(next) ? 'Kelvora' : 'You',
    },
    snapshot,
    beliefs,
    evidence,
    experiments,
    decisions,
    investigation: question && {
      ...(investigation as Omit<KeptInvestigation, 'assumptionId'>),
      primaryAssumption: beliefs.find(({ id }) => id === assumptionId),
    },
    experiment: currentExperiment(kept),
  };
}

/**
 * Picks the fields by name, so that the confidence and whatever else is kept doesn't go out with
 * the answer.
 */
export function detailOf({ id, statement, signalRationale, beliefUpdates }: KeptBelief): BeliefInDetail {
  return { id, statement, signalRationale, beliefUpdates };
}

function shownBelief(kept: KeptCompany, belief: KeptBelief): Belief {
  const { id, statement, createdAt, category, importance, signal } = belief;
  // Counted from the evidence at each call, so there is no stored number that could fall behind.
  // An observation that is tied to no belief counts for none.
  const bearing = Map.groupBy(
    kept.evidence.filter(({ assumptionId }) => assumptionId === id),
    ({ direction }) => direction,
  );
  // A direction in which nothing was observed has no group, and that means zero.
  const countOf = (direction: Observation['direction']): number => bearing.get(direction)?.length ?? 0;
  return {
    id,
    companyId: kept.id,
    statement,
    createdAt,
    category,
    importance,
    signal,
    supportingCount: countOf('SUPPORTS'),
    weakeningCount: countOf('WEAKENS'),
    neutralCount: countOf('NEUTRAL'),
    mixedCount: countOf('MIXED'),
  };
}

/**
 * Put in front, so of two events with the same time the one noted last comes first.
 */
function note(kept: KeptCompany, at: string, type: HistoryType, summary: string, entityId: string): void {
  kept.events.unshift({ id: randomUUID(), type, summary, entityId, createdAt: at });
}

/**
 * These strings have a fixed length and are in UTC, so sorting them as text sorts them by time.
 */
function now(): string {
  return new Date().toISOString();
}
