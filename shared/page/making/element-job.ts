// The making of an element at its placeholder, as a job: what is asked for, what is told about it while it runs, and the
// steps by which the AI on the device drives it.
import type { ElementKindId } from './element-kinds.ts';

export const ELEMENT_CREATE_ROUTE = '/ai/element-create';
/** The most characters in which an element is asked for. */
export const LONGEST_DESCRIPTION = 2000;

/** What the element will stand on. */
export type ElementSurface = 'doc' | 'deck' | 'page';

export interface ElementJobInput {
  pagePath: string;
  /** Of the placeholder that the element replaces. */
  pendingId: string;
  kind: ElementKindId;
  description: string;
  dataset?: string;
  source?: string;
  surface: ElementSurface;
  context: ElementContext;
  /** The placeholder's size in CSS pixels. */
  geometry?: { w: number; h: number };
}

export interface ElementContext {
  before: string;
  after: string;
  heading: string;
  title: string;
  lang: string;
  classes: string[];
  pageHasBoot: boolean;
}

export interface ElementJobPayload extends ElementJobInput {
  device: true;
  userLocale?: string;
  /** The page's path in its workspace. */
  rel: string;
}

export type PromptVars = Record<string, string | boolean>;

/** What the device gets to tell its model. Without a schema the model writes markup. */
export interface ElementBeginAnswer {
  jobId: string;
  prompt: string;
  vars: PromptVars;
  user: string;
  schema?: object;
}

export interface ElementFinishBody {
  reply?: string;
  /** The reply is markup that was asked for by an answer of `markup`. */
  markup?: boolean;
  /** A script for each one that an answer of `mend` named. */
  fix?: string;
  /** Why there is no reply. */
  error?: string;
}

export type ElementFinishAnswer =
  | { done: true }
  | { failed: string }
  /** The syntax errors of the reply's scripts, in order. */
  | { mend: string[] }
  | { markup: { prompt: string; vars: PromptVars } }
  | { running: false };

/** Why the device wrote no answer. */
export const DEVICE_ELEMENT_ERRORS = [
  'busy',
  'too_large',
  'cut',
  'cancelled',
  'unavailable',
  'device',
] as const;

export type ElementJobState = { jobId: string; startedAt?: number } & (
  | { status: 'queued'; label: 'waiting' }
  | { status: 'running'; label: string }
  | { status: 'done'; outerHTML: string; usesRuntime?: true }
  | { status: 'stopped' }
  | { status: 'failed'; error: string }
);
