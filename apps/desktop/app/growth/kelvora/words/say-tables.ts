// The words that the service has for its own things, and how they are written for people.
import {
  CATEGORIES,
  DIRECTIONS,
  EXPERIMENT_STATUSES,
  IMPORTANCES,
  OBSERVATION_TYPES,
  SIGNAL_ORDER,
  STRENGTHS,
} from '#shared/service/growth/kelvora.ts';

/** Steps of a product, which the service calls "the EDITOR step" or "the EDITOR bucket". They read well after a "The", too. */
export const STEP_PHRASES = { OUTPUT: 'making a first result', EDITOR: 'editing', PUBLISH: 'publishing' };

/** Fields of the records. Every other one is read with blanks: "first week" for "first_week". */
export const IDENTIFIERS: Readonly<Record<string, string>> = {
  ai_rationale: 'reasoning',
  blocked_decisions: 'decisions that wait',
  belief_updates: 'moves',
  evidence_count: 'number of observations',
  evidence_type: 'kind of evidence',
  founder_goal: 'goal',
  next_action: 'next step',
  primary_assumption: 'belief in question',
  remaining_unknowns: 'open points',
  signal_rationale: 'reason for its signal',
  website_url: 'website',
};

/** Words in capitals that have a better name than their own. */
export const PHRASES: Readonly<Record<string, string>> = {
  ASSUMPTION: 'belief',
  ASSUMPTIONS: 'beliefs',
  DESIGN_EXPERIMENT: 'designing the experiment',
  EVIDENCE: 'evidence',
  FOUNDER_GOAL: 'your goal',
  INTERPRET_EVIDENCE: 'reading the evidence',
  KELVORA: 'Kelvora',
  NEXT_ACTION: 'the next step',
  PRIMARY_ASSUMPTION: 'the belief in question',
  RECORD_EVIDENCE: 'writing down what you observed',
  SELECT_INVESTIGATION: 'choosing the question',
  WEBSITE_URL: 'your website',
};

/** What a writer puts in capitals to stress it. */
const STRESSED =
  'ACTUAL ACTUALLY AFTER ALL ALWAYS ANY BEFORE BOTH CANNOT CLOSED DOES EVERY EXACTLY FIRST LESS MORE MUST NEVER NONE NOT ONE ONLY OPEN REAL SAME SHOULD STILL TWO UNTIL VERY WITHOUT';

/**
 * The words in capitals that are written small. All others stay as they are: they are abbreviations and names, such as CSV
 * and GDPR, of which there is no end.
 */
export const SPOKEN: ReadonlySet<string> = new Set<string>([
  ...SIGNAL_ORDER,
  ...CATEGORIES,
  ...IMPORTANCES,
  ...DIRECTIONS,
  ...STRENGTHS,
  ...EXPERIMENT_STATUSES,
  ...OBSERVATION_TYPES,
  ...STRESSED.split(' '),
]);
