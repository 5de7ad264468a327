// What a page asks for while somebody writes in it, and what is known about the page when it does.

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
