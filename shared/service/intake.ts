// The questions that are asked before something is built, and their answers.

export interface IntakeOption {
  id: string;
  label: string;
  labelKey?: string;
  [mark: string]: unknown;
}

export interface IntakeQuestion {
  id: string;
  label: string;
  /** For summaries. */
  short?: string;
  labelKey?: string;
  shortKey?: string;
  required?: boolean;
  multiSelect?: boolean;
  options: IntakeOption[];
}

/** Something that the result can have or not; a widget's id also names the element that the page must carry for it. */
export interface IntakeFeature {
  id: string;
  label: string;
  descriptor?: string;
}

export interface IntakeAnswers {
  /** By the question's id: the option that was picked, or all of them. */
  answers: Record<string, string>;
  multiAnswers: Record<string, string[]>;
  /** What was typed for "something else", and freely. */
  otherAnswers: Record<string, string>;
  freeAnswers: Record<string, string>;
  features: Record<string, boolean>;
  widgets: Record<string, boolean>;
}

/** One line of the service's answer. */
export type IntakeEvent =
  | { type: 'header'; [field: string]: unknown }
  | { type: 'feature'; feature: IntakeFeature }
  | { type: 'question'; question: IntakeQuestion }
  | { type: 'reset' }
  | { type: 'done' | 'error'; [field: string]: unknown };
