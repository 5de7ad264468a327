// A sample company and what has become of it so far, told by the same steps that people take.
import type {
  Category,
  Company,
  Direction,
  Importance,
  ObservationType,
  Strength,
} from '#shared/service/growth/kelvora.ts';
import {
  confirmMove,
  describeCompany,
  designExperiment,
  type KeptCompany,
  moveExperiment,
  nameCompany,
  openQuestion,
  proposeMoves,
  recordDecision,
  recordObservation,
  writeBeliefs,
  writeSnapshot,
} from '../company-loop.ts';
import { chooseQuestion, designTest, interpret, readCompany } from '../script.ts';

export interface Story {
  company: Omit<Company, 'id'>;
  began: { daysAgo: number };
  /** What it is, in its people's words. */
  statements: string[];
  beliefs: readonly [category: Category, importance: Importance, statement: string, why: string][];
  /** One for each question. The one without a decision is still open, and its evidence waits to be read. */
  rounds: readonly {
    /** The place in `beliefs` of the one in question. */
    about: number;
    observed: readonly Observed[];
    decision?: string;
  }[];
}

type Observed = readonly [
  /** Its place in `beliefs`. */
  belief: number,
  type: ObservationType,
  direction: Direction,
  strength: Strength,
  title: string,
  source: string,
  description?: string,
  limitations?: string[],
];

const HOUR = 3_600_000;

export function tell({ company, began, statements, beliefs, rounds }: Story): KeptCompany {
  const start = Date.now() - began.daysAgo * 24 * HOUR;
  const steps = 12 + rounds.reduce((sum, { observed }) => sum + observed.length + 10, 0);
  const pace = (began.daysAgo * 24 * HOUR) / steps;
  let passed = 0;
  const next = (): string => new Date(start + pace * passed++).toISOString();

  const kept = nameCompany(company, next());
  writeSnapshot(kept, readCompany(kept.company), next());
  describeCompany(kept, statements, next());
  const written = beliefs.map(([category, importance, statement, signalRationale]) => ({
    category,
    importance,
    statement,
    signalRationale,
  }));
  writeBeliefs(kept, written, next());
  // The newest come first there.
  const ids = kept.beliefs.map(({ id }) => id).toReversed();

  for (const { about, observed, decision } of rounds) {
    openQuestion(kept, chooseQuestion(kept, ids[about]), next());
    designExperiment(kept, designTest(kept), next());
    const experiment = kept.experiments[0]!;
    moveExperiment(kept, experiment, 'APPROVED', next());
    moveExperiment(kept, experiment, 'RUNNING', next());
    for (const [
      belief,
      type,
      direction,
      strength,
      title,
      source,
      description = '',
      limitations = [],
    ] of observed) {
      const assumptionId = ids[belief]!;
      recordObservation(
        kept,
        { title, description, source, type, direction, strength, limitations, assumptionId },
        next(),
      );
    }
    if (!decision) break;
    moveExperiment(kept, experiment, 'CLOSED', next());
    proposeMoves(kept, interpret(kept));
    for (const { beliefUpdates } of kept.beliefs)
      for (const { id, confirmedAt } of beliefUpdates) if (!confirmedAt) confirmMove(kept, id, next());
    recordDecision(kept, decision, next());
  }
  return kept;
}
