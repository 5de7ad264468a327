/**
 * How tracked suggestions stand in a document: suggested words in `ins` elements, words to go in `del` elements, each with
 * these attributes. A replacement is a `del` and an `ins` of one id. A document without suggestion mode shows them, too.
 */
export const SUGGESTION_ATTRS = {
  id: 'data-lx-suggestion',
  /** The name of whoever suggests it. */
  by: 'data-lx-suggestion-by',
  /** An ISO time. */
  at: 'data-lx-suggestion-at',
} as const;

/** Words that somebody suggests, or would strike. */
export const SUGGESTED = `:is(ins, del)[${SUGGESTION_ATTRS.id}]`;

/** One suggestion, as the shell lists it. */
export interface SuggestionRow {
  id: string;
  kind: 'ins' | 'del' | 'replace';
  /** The suggested words; those to go for "del". */
  text: string;
  /** The words that a replacement takes away. */
  replaced?: string;
  by: string;
  at: string;
}
