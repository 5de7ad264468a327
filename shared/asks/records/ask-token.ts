/** One word of an ask, as every reader of asks sees it. */
export interface AskToken {
  /** The word as typed, without trailing dots, apostrophes and hyphens. */
  raw: string;
  /** The word folded, without dots and apostrophes: the form that readers compare. */
  f: string;
  /** A comma, semicolon, colon or parenthesis follows. */
  sep?: true;
  /** A day, and maybe a month, each with its dot: "15.", "5.3." */
  dot?: true;
  /** A currency sign or "#" stands right before it. */
  mark?: true;
  /** Typed or meant as approximate: "~3", "mayish". */
  rough?: true | 'weak';
}
