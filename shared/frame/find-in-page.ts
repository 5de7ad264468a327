/** What the find bar asks of the document frame, and what the frame answers. */

/** "find:highlight": mark every match of the query. An empty query removes the marks. */
export interface FindQuery {
  query: string;
  caseSensitive?: boolean;
  wholeWord?: boolean;
  useRegex?: boolean;
}

/** "find:replace" (the active match) and "find:replaceAll". */
export interface FindReplacement {
  replacement: string;
}

/** "find:step": go to the next match (1) or the one before (-1). */
export interface FindStep {
  by: 1 | -1;
}

/** "find:result": how many matches are marked and which one is active, counted from 0 (-1: none). */
export interface FindResult {
  total: number;
  active: number;
  /** Matches in computed text, which are shown but never replaced. */
  dynamic: number;
}
