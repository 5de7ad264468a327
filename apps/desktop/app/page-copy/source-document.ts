// The shell's own parsed copy of the open page. The frame never saves: every edit is applied here, and what is saved
// is written from here.

export interface SourceDocument {
  /** Never shown on screen. */
  doc: Document;
  /** How many elements got an id when the text was read. */
  healedCount: number;
  /** Whether the text was a whole document, not a fragment of a body. */
  isFullDocument: boolean;
}

/** What the shell holds for the open page. */
export interface PageCopyRefs {
  /** The page's text as it was last taken from the server. */
  baseline: { current: string };
  /** What the shell has asked the person about a page that changed on the server. */
  reloadPrompted: { current: string | null };
  /** Null when there is no usable copy. */
  source: { current: SourceDocument | null };
}
