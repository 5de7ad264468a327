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

/** What the service has found out about a request, once it has nothing more to ask. */
export interface Intake {
  questions: IntakeQuestion[];
  /** Its name for the project. */
  projectName?: string;
  /** "video" and "audio" have questions of their own. */
  outputKind?: string;
  features?: IntakeFeature[];
  widgets?: IntakeFeature[];
  /** "one": the parts that the person picks stand in one thing, instead of being a page each. */
  makes?: string;
  /** No build makes more pages. */
  mostPages?: number;
  /** The languages of the request, of the idea behind it, and of what was attached. */
  promptLanguage?: string;
  ideaLanguage?: string;
  supportLanguage?: string;
  /** What need not be asked, by the question's id. */
  settled?: Record<string, string>;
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
