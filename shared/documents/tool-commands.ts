/**
 * What the document tools of the shell send with their commands, as JSON text, and the records that they get back. Only
 * the last of several quick commands may arrive, so each one says everything that its tool shows afterwards.
 */
import type { DocMode, DocPageOrientation, DocPageSize } from '../page/format/document-values.ts';

/** A mistake that proofing found. The words are those of the block that the document sent under this key. */
export interface ProofIssue {
  key: string;
  original: string;
  /** They are no words by themselves there, but a part of others. */
  isPart?: boolean;
  suggestion?: string;
  /** Any other kind is a matter of grammar. */
  kind?: string;
  reason?: string;
}

/** By this, the document and the shell talk about one issue. */
export function proofIssueId({ key, original }: Pick<ProofIssue, 'key' | 'original'>): string {
  return `${key}|${original}`;
}

/** "docProofMark": the issues to underline, and the one to show. */
export interface ProofMarks {
  issues: ProofIssue[];
  current: ProofIssue | null;
}

/** "docProofApply": the issues to mend first. */
export interface ProofFixes extends ProofMarks {
  apply: ProofIssue[];
  /** The caret goes behind the one mended place. */
  caret?: boolean;
}

export const BORDER_SIDES = ['none', 'box', 'top', 'right', 'bottom', 'left'] as const;
export type BorderSides = (typeof BORDER_SIDES)[number];

/** "docBorder": a line around a paragraph or along one of its sides, and the colour behind it. */
export interface BorderSpec {
  /** `box` is all four sides. */
  sides: BorderSides;
  /** In points. */
  width?: number;
  /** "#" and hexadecimal digits. */
  color?: string;
  /** Between the line and the words, in points. */
  padPt?: number;
  /** The same form; "none" or empty for no colour. Left out, the colour stays as it is. */
  fill?: string;
}

/** "docSuggesting": sent again whenever a document has loaded. */
export interface SuggestionMode {
  on: boolean;
  /** The person's name. */
  by: string;
}

/** "docResolveSuggestions": an empty list means all of them. */
export interface SuggestionChoice {
  ids: string[];
  accept: boolean;
}

/** "docDictate": what was said, cut at the breaks that were asked for. */
export type DictationPiece = { text: string } | { line: true } | { paragraph: true };

/** "docPageNumbers": what is left out stays as it is. */
export interface PageNumberSettings {
  numbering?: 'restart' | 'continue';
  format?: 'decimal' | 'roman' | 'alpha';
  /** The first page is numbered like the others. */
  firstPage?: boolean;
  /** A tab without a footer gets one. */
  add?: boolean;
  align?: 'left' | 'center' | 'right';
}

/** "docSetCitations": the sources as a JSON list. */
export interface CitationSettings {
  sources: string;
  style: string;
}

/** How a citation reads around the place in the work: behind `sepOne` for one page, behind `sepMany` for several. */
export interface InTextForm {
  pre: string;
  sepOne: string;
  sepMany: string;
  post: string;
}

/** "docSetCitations": the citations in the text are written anew by these forms, each by its source's id. */
export interface CitationChange extends CitationSettings {
  forms?: Record<string, InTextForm>;
  /** How they read until now. What else somebody has written in a citation stays. */
  was?: Record<string, InTextForm>;
}

/** "docCite": puts a citation at the caret. */
export interface Citation {
  id: string;
  form: InTextForm;
  /** The pages that are meant; empty for all of the work. */
  at: string;
}

/** A row of a list that somebody has to do. */
export interface TaskRow {
  id: string;
  text: string;
  assigneeId: string;
  assignee: string;
  due: string;
  done: boolean;
  /** The title of the tab that it stands in. */
  tab: string;
}

/**
 * "docInsertChip": a file of the workspace by its address from the page, a place, a spot to fill in later, or one of a few
 * words, such as a state.
 */
export type DocChip =
  | { kind: 'file'; label: string; href: string }
  | { kind: 'place'; label: string }
  | { kind: 'placeholder'; label: string; wants: PlaceholderKind }
  | { kind: 'choice' };

export type PlaceholderKind = 'date' | 'person' | 'file' | 'place';

/** "docSpacing": what is left out, and a line spacing of null, stay as they are. */
export interface ParagraphSpacing {
  line?: number | null;
  /** In points. */
  beforePt?: number;
  afterPt?: number;
}

/** "docPageSetup": what is left out stays as it is. */
export interface PageSetupChange {
  mode?: DocMode;
  size?: DocPageSize;
  orientation?: DocPageOrientation;
  /** Any CSS length. */
  margin?: string;
}

/** "docColumns": one column takes the section away. */
export interface ColumnChange {
  count?: 1 | 2 | 3;
  gap?: string;
  rule?: boolean;
}

/** "docLineNumbers". */
export type LineNumberMode = 'off' | 'continuous' | 'page';

/** "docWordCount" is answered with this. */
export interface WordCountReport {
  words: number;
  characters: number;
  charactersNoSpaces: number;
  paragraphs: number;
  /** Null where the text runs on without pages. */
  pages: number | null;
  /** Of the selected words alone, when there are some. */
  selection: TextCount | null;
}

export type TextCount = Omit<WordCountReport, 'pages' | 'selection'>;

/** "insertReference": a field that tells the number of a figure or table, or the page of anything with an `id`. */
export interface ReferenceChoice {
  kind: 'number-of' | 'page-of';
  id: string;
}
