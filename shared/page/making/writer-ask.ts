// What a page asks for while somebody writes in it, and what is known about the page when it does.

/** Below the API's base. The service and this computer answer the same. */
export const WRITER_ROUTES = {
  context: '/ai/doc-autocomplete/context',
  stream: '/ai/doc-autocomplete/stream',
  outcome: '/ai/doc-autocomplete/outcome',
  preference: '/ai/doc-autocomplete/preference',
} as const;

/** "1" on an ask that nobody waits for yet. */
export const AHEAD_HEADER = 'X-LX-AC-Ahead';

/** Everything can be missing or something else: the ask comes from a page. */
export interface WriterAsk {
  before?: string;
  after?: string;
  /** The blocks that follow. */
  next?: string;
  /** The caret is in a slide's text box. */
  box?: { slide: string; n: number; of: number; room: number };
  cell?: { column: string; room: number };
  /** What the person typed for Vyr to do. */
  instruction?: string;
  wordDone?: boolean;
  /** Elements that the person passed over here. */
  declined?: { kind: string }[];
  forced?: boolean;
  speculative?: boolean;
  /** The last suggestion was taken just now. */
  taken?: boolean;
  boxes?: { refs: string[]; slide: string; patterns: string };
  element?: { rank?: boolean; kind?: string; typed?: string; source?: string; hint?: string };
}

export interface DocAutocompleteRequest extends WriterAsk {
  contextId: string;
}

/** One event of the answer. Those before the last have `text`, which is the suggestion so far. */
export interface DocAutocompleteReply {
  text?: string;
  mode?: string;
  done?: boolean;
  suggestion?: string;
  /** It replaces the caret's line instead of going on with it. */
  rewrite?: boolean;
  /** It is one element, planned for an instruction. */
  block?: boolean;
  /** Why there is no suggestion. "expired": the context is unknown or too old. */
  reason?: 'expired' | 'empty' | 'error' | 'lookup';
}

/** What became of one kind of element that was offered. */
export interface DocAutocompleteOutcome {
  contextId: string;
  kind: string;
  outcome: 'accepted' | 'passed' | 'dismissed';
  section: string;
}

/** Names a heading without saying it. */
export const SECTION_ID = /^s[\da-z]{1,12}$/;

/** From what the context of a page is made, once for many asks. */
export interface WriterContextInput {
  pagePath: string;
  /** The page's text; it is read when left out. */
  doc?: string;
  kind: string;
  title: string;
  /** The block being written, the heading above it, and the text before it. */
  block: string;
  heading: string;
  prev: string;
}

/** The plan of a new document. */
export interface StartOutline {
  lang: string;
  title: string;
  subtitle: string;
  kicker: string;
  sections: { title: string; holds: string }[];
}
