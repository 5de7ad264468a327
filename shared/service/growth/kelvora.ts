// What the analysis console knows of a company: its beliefs, what was observed, the open question, and what comes next.
// Times are ISO texts, and are ordered as texts.

export interface Company {
  id: string;
  name: string;
  /** When it was named by its address. */
  websiteUrl?: string;
  /** When it was described in a sentence. */
  founderGoal?: string;
}

/** How well a belief stands, the lowest rung first. */
export const SIGNAL_ORDER = ['UNKNOWN', 'WEAK', 'EMERGING', 'MODERATE', 'STRONG', 'KELVORA'] as const;
export type Signal = (typeof SIGNAL_ORDER)[number];

/** The lenses under which beliefs fall. */
export const CATEGORIES = [
  'PROBLEM',
  'CUSTOMER',
  'VALUE',
  'PRICING',
  'ACQUISITION',
  'ACTIVATION',
  'RETENTION',
  'COMPETITION',
] as const;
export type Category = (typeof CATEGORIES)[number];

export const IMPORTANCES = ['CRITICAL', 'IMPORTANT', 'MINOR'] as const;
export type Importance = (typeof IMPORTANCES)[number];

export interface Belief {
  id: string;
  companyId: string;
  statement: string;
  createdAt: string;
  category: Category;
  importance: Importance;
  signal?: Signal;
  /** So many observations speak for it, against it, and so on. */
  supportingCount: number;
  weakeningCount: number;
  neutralCount: number;
  mixedCount: number;
}

export interface BeliefInDetail {
  id: string;
  statement: string;
  /** Why its signal stands where it does. */
  signalRationale: string;
  beliefUpdates: BeliefUpdate[];
}

/** A move on the ladder that was proposed for a belief. */
export interface BeliefUpdate {
  id: string;
  /** From 0 to 100. */
  confidenceBefore: number;
  statusBefore: Signal;
  aiSuggestedConfidence: number;
  aiSuggestedStatus: Signal;
  aiRationale: string;
  remainingUnknowns?: string[];
  alternativeExplanations?: string[];
  /** As soon as a person has confirmed it. */
  confirmedAt?: string;
}

/** Kinds of observation that can reach the top rung. */
export const KELVORA_TYPES = ['PAYMENT', 'DEPOSIT', 'PAID_PILOT', 'SIGNED_COMMITMENT', 'RETENTION'] as const;

export const OBSERVATION_TYPES = [
  ...KELVORA_TYPES,
  'INTERVIEW',
  'SURVEY',
  'USAGE',
  'SUPPORT',
  'MARKET',
  'OTHER',
] as const;
export type ObservationType = (typeof OBSERVATION_TYPES)[number];

export const DIRECTIONS = ['SUPPORTS', 'WEAKENS', 'MIXED', 'NEUTRAL'] as const;
export type Direction = (typeof DIRECTIONS)[number];

/** The weakest first. */
export const STRENGTHS = ['WEAK', 'MODERATE', 'STRONG', 'DECISIVE'] as const;
export type Strength = (typeof STRENGTHS)[number];

export interface NewObservation {
  title: string;
  description: string;
  source: string;
  type: ObservationType;
  direction: Direction;
  strength: Strength;
  limitations: string[];
  /** What it was recorded for. */
  assumptionId?: string;
  experimentId?: string;
}

export interface Observation extends NewObservation {
  id: string;
  createdAt: string;
  /** It has reached the top rung. */
  kelvora?: boolean;
}

export const EXPERIMENT_STATUSES = ['DESIGNED', 'APPROVED', 'RUNNING', 'CLOSED'] as const;
export type ExperimentStatus = (typeof EXPERIMENT_STATUSES)[number];

export interface Experiment {
  id: string;
  title: string;
  status: ExperimentStatus;
  createdAt: string;
  method: string;
  /** What would support the belief, what would weaken it, and what would leave it undecided. */
  criteria: Record<'sup' | 'wkn' | 'cant', string>;
}

/** At most one is open. */
export interface Investigation {
  id: string;
  question: string;
  /** Why this question. */
  rationale: string;
  createdAt: string;
  status: 'OPEN' | 'CLOSED';
  primaryAssumption?: Belief;
  /** They wait for the answer. */
  blockedDecisions: string[];
  /** The questions that it was chosen from, with what speaks against each; null for the chosen one. */
  candidates: { question: string; ruledOut: string | null }[];
}

export interface Decision {
  id: string;
  text: string;
  createdAt: string;
}

/** Each kind of change has its own, so that changes of one kind can be read as one. */
export const HISTORY_TYPES = [
  'COMPANY_NAMED',
  'SNAPSHOT_WRITTEN',
  'SNAPSHOT_CORRECTED',
  'BELIEF_WRITTEN',
  'QUESTION_OPENED',
  'QUESTION_CLOSED',
  'EXPERIMENT_DESIGNED',
  'EXPERIMENT_MOVED',
  'OBSERVATION_RECORDED',
  'SIGNAL_MOVED',
  'CONFIDENCE_MOVED',
  'DECISION_RECORDED',
] as const;
export type HistoryType = (typeof HISTORY_TYPES)[number];

export interface HistoryEvent {
  id: string;
  type: HistoryType;
  /** One line. A change reads "what changed: old → new"; what reached the top rung begins "KELVORA — ". */
  summary: string;
  /** The record that it is about. */
  entityId?: string;
  createdAt: string;
}

export const NEXT_KINDS = [
  'analyze',
  'review_understanding',
  'generate_assumptions',
  'select_investigation',
  'design_experiment',
  'review_experiment',
  'run_experiment',
  'record_evidence',
  'interpret_evidence',
  'confirm_beliefs',
  'record_decision',
  'next_investigation',
] as const;
export type NextKind = (typeof NEXT_KINDS)[number];

export interface NextAction {
  kind: NextKind;
  /** The person does it elsewhere, and only notes it here. */
  offSystem: boolean;
  /** Whose move it is, as it is shown: "You" or "Kelvora". */
  actor: string;
}

/** What the console takes the company to be. */
export interface Snapshot {
  text: string;
  /** Three, each of which can be corrected by itself. */
  statements: string[];
}

/** All that the board shows of a company. The newest records come first. */
export interface Overview {
  company: Company;
  nextAction: NextAction | null;
  snapshot: Snapshot | null;
  beliefs: Belief[];
  evidence: Observation[];
  experiments: Experiment[];
  decisions: Decision[];
  investigation: Investigation | null;
  /** The newest one of the open question, also when it is closed. */
  experiment: Experiment | null;
}

/** Those that say "thinks" may take minutes. */
export interface KelvoraRoutes {
  'GET /kelvora/access': { answer: unknown };
  'GET /kelvora/companies': { answer: { companies: Company[] } };
  'POST /kelvora/companies': { body: Omit<Company, 'id'>; answer: Company };
  'GET /kelvora/companies/:company': { answer: Overview };
  'GET /kelvora/companies/:company/events': { answer: { events: HistoryEvent[] } };
  'GET /kelvora/companies/:company/assumptions/:assumption': { answer: BeliefInDetail };
  /** Thinks: reads the company. */
  'POST /kelvora/companies/:company/analyze': { answer: unknown };
  /** Thinks: writes the beliefs down. */
  'POST /kelvora/companies/:company/assumptions': { answer: unknown };
  /** Thinks: chooses the next question. */
  'POST /kelvora/companies/:company/investigation': { answer: unknown };
  /** Thinks: designs the experiment for the open question. */
  'POST /kelvora/companies/:company/experiments': { answer: unknown };
  /** Thinks: proposes how the evidence moves the beliefs. */
  'POST /kelvora/companies/:company/experiments/:experiment/interpret': { answer: unknown };
  /** A person's own words, or their correction, which counts from then on; an unchanged text confirms it. */
  'POST /kelvora/companies/:company/describe': { body: { text: string }; answer: unknown };
  'POST /kelvora/companies/:company/evidence': { body: NewObservation; answer: unknown };
  'PATCH /kelvora/companies/:company/experiments/:experiment': {
    body: { status: ExperimentStatus };
    answer: unknown;
  };
  'POST /kelvora/companies/:company/moves/:move/confirm': { answer: unknown };
  'POST /kelvora/companies/:company/decisions': { body: { text: string }; answer: unknown };
}
