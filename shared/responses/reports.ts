// What the answers to quizzes tell a teacher: of each attempt, each person, each question, and of all together.

import type { AnswerGrading } from './grading.ts';

/** From this percentage on, an attempt counts as passed. */
export const PASS_PCT = 70;

/** Stands for an answer that wasn't given, wherever answers are counted. */
export const NO_ANSWER = '(no answer)';

/** An attempt as the list of attempts shows it. */
export interface RosterRow {
  /** The person's, in `assessment/people` and for the option `person`. */
  personKey: string;
  name: string;
  attemptId: string;
  /** Attempts of two quizzes may share an id; this one is the stored answer's own. */
  rowId: string;
  /** The account that has answered, if it is known. */
  submitter: string | null;
  /** The quiz's. */
  datasetId: string;
  assessmentName: string;
  subject: string;
  folderName: string;
  pageFileName: string;
  submittedAt: string;
  score: number | null;
  maxScore: number | null;
  /** 0 to 1. */
  scaledScore: number | null;
  /** None as long as somebody has to look at it. */
  scorePct: number | null;
  passed: boolean | null;
  needsReview: boolean;
  /** Whether an AI is still marking it. */
  gradingPending: boolean;
  durationMs: number | null;
  perQuestion: RosterAnswer[];
}

/** With its marks where a panel marks it. */
export interface RosterAnswer extends Partial<AnswerGrading> {
  questionId: string;
  question: string;
  /** The keys of what was chosen, or the words that were written. */
  answer: string;
  answerOptions: { key: string; label: string }[];
  /** Null before somebody has marked it. */
  correct: boolean | null;
}

/** A choice without a right answer: nobody marks it. */
export function isOpinion({ correct, criteria, answerOptions }: RosterAnswer): boolean {
  return correct === null && !criteria && answerOptions.length > 0;
}

export interface Roster {
  rows: RosterRow[];
  total: number;
  needsReviewTotal: number;
}

export interface GradebookView {
  columns: { id: string; label: string; group: string | null }[];
  students: GradebookStudent[];
  total: number;
  needsReviewTotal: number;
}

export interface GradebookStudent {
  key: string;
  name: string;
  /** By column; a quiz that the student hasn't taken has none. */
  cells: Record<string, GradebookCell>;
  averagePct: number | null;
  /** How many quizzes the student hasn't taken. */
  missing: number;
}

export interface GradebookCell {
  scorePct: number | null;
  needsReview: boolean;
  waitsOnAi: boolean;
}

export interface AssessmentReport {
  overview: AssessmentOverview;
  questions: QuestionSummary[];
  skills: SkillSummary[];
}

export interface AssessmentOverview {
  responses: number;
  avgScorePct: number | null;
  medianScorePct: number | null;
  passRate: number | null;
  passedCount: number;
  /** Points are told only where all attempts could reach as many. */
  avgPoints: number | null;
  medianPoints: number | null;
  maxPoints: number | null;
  topScorer: { name: string; scorePct: number | null } | null;
  scoreDistribution: { band: string; count: number }[];
}

export interface QuestionSummary {
  questionId: string;
  /** The quiz that it belongs to: two quizzes may each have a "q1". */
  datasetId?: string;
  question: string;
  skills: string[];
  timesAnswered: number;
  /** How many of the answers somebody has marked; of none, `pctCorrect` says nothing. */
  marked?: number;
  pctCorrect: number;
  difficulty: 'easy' | 'medium' | 'hard';
  answers: { answer: string; count: number; pct: number; correct: boolean }[];
  options?: { key: string; label: string }[];
  topMisconception: string | null;
}

export interface SkillSummary {
  skill: string;
  questions: number;
  timesAnswered: number;
  /** As for a question. */
  marked?: number;
  pctCorrect: number;
  band: 'mastered' | 'developing' | 'needs-work';
}

export interface AssessmentPerson {
  key: string;
  name: string;
  attempts: number;
}
