// The forms of a page and what they have collected, as this computer keeps them and as they travel with a copy of the page.
import type { AnswerGrading } from './grading.ts';

export interface CollectionField {
  name: string;
  type: 'string' | 'number' | 'boolean';
  required: boolean;
}

export interface DatasetEntry {
  name: string;
  /** The page that collects into it. */
  page: string;
  /** What its answers look like: "assessmentEntry@v1" for a quiz, "genericResponseEntry@v1" for a form. */
  contract: string | null;
  fields: CollectionField[];
  /** The names of fields that its form had before. There may be answers under them. */
  past?: string[];
  createdAt: number;
  /** Where its page was when the program gave that to the system's trash. */
  trashedFrom?: string;
  /** Set where another page's form has the same names here: by these, the page that came knows its own. */
  names?: { id: string; keys: Record<string, WriteKeyEntry> };
}

export interface WriteKeyEntry {
  id: string;
  datasetId: string;
  fields: CollectionField[];
}

/** One answer. */
export interface DatasetRow {
  id: string;
  /** When it was stored, in milliseconds. */
  at: number;
  data: Record<string, unknown>;
  /** Where it came from, as the service has seen it. */
  from?: AnswerOrigin;
  /** By question, how answers in own words are marked. */
  grades?: Record<string, AnswerGrading>;
}

/** Never taken from the answer itself, which may say anything. */
export interface AnswerOrigin {
  /** Sent to try the form: from the editor, a preview or a rehearsal. */
  isTest?: boolean;
  userId?: string;
  displayName?: string;
  /** The browser of somebody without an account. */
  cookieId?: string;
  /** How it is known who answered: "EMAIL_OTP", "ROSTER" or an account. */
  identityMethod?: string;
  verifiedEmail?: string;
}

/** A received one may lack any of them. */
export interface PageForms {
  datasets: Record<string, DatasetEntry>;
  /** By the text of the key. */
  keys: Record<string, WriteKeyEntry>;
  /** By dataset; empty unless the answers travel along. */
  rows: Record<string, DatasetRow[]>;
}

/** A dataset of a page with all its answers, the first one first. */
export interface PageDataset {
  id: string;
  name: string;
  contract: string | null;
  rows: readonly DatasetRow[];
}

/** A dataset without its answers. */
export interface ListedDataset {
  id: string;
  name: string;
  page: string;
  contract: string | null;
  /** The names of its declared fields, in their order. */
  fields: string[];
  /** Of those that its form had before. */
  past?: string[];
}
