// What devices say to each other about one ask, before it is sealed: what was found, what was chosen, what came of it.
// Most of it is filled up to a fixed size (`sealed/padding.ts`), in a last field `pad` that these types leave out.
import type { SensitiveLabel } from '../../asks/records/doc-record.ts';
import type { WhyEntry } from '../../asks/records/find-row.ts';
import type { DeviceSeals } from '../../crypto/envelope.ts';
import type { TrustHead } from './trust.ts';

/** What the service keeps of each computer that has answered. */
export interface SealedOffer {
  agentDeviceId: string;
  agentName: string;
  /** An `OfferPlaintext` for each device that may decide. */
  offer: DeviceSeals;
  searchedAt: string;
}

/** The ask, and the asked person's side of it, to which a record belongs. */
export interface AskBinding {
  askId: string;
  targetId: string;
}

export interface OfferPlaintext extends AskBinding {
  v: 1;
  agentDeviceId?: string;
  candidates: OfferCandidate[];
  answers?: OfferAnswer[];
  fieldAsk?: FieldAsk;
  /** How the computer judged the list. */
  decision?: 'set' | 'options' | 'single' | 'none';
  /** Why it was held back, a word that the thread reads. */
  held?: string;
  rev?: number;
  rulesGen?: number;
  whole?: WholeSummary;
  which?: WhichQuestion;
  tookMs?: number;
}

/** Start and end, counted in UTF-16 code units. */
export type TextRange = [start: number, end: number];

export interface OfferCandidate {
  /** By which a choice names the file. Of several computers' lists: the device, a colon, and its own ref. */
  ref: string;
  name: string;
  folder?: string;
  kind?: string;
  sizeBytes?: number;
  modifiedAt?: string;
  /** Of the file as it was offered. */
  sha256?: string;
  snippet?: string;
  hl?: { name?: TextRange[]; snippet?: TextRange[] };
  why?: WhyEntry[];
  sent?: SentBefore;
  checks?: PeriodCheck[];
  remember?: RememberHint;
  role?: 'item' | 'option';
  group?: string;
  score?: number;
  preselect?: boolean;
  sensitive?: SensitiveLabel[];
  /** The length of a clip in seconds. */
  durS?: number;
  /** Not all of the file could be read. */
  partial?: true;
  agentDeviceId?: string;
}

/** The file, or an older state of it, has gone to somebody before. */
export interface SentBefore {
  to: string;
  same: boolean;
  text: string;
  at: string;
  times: number;
  changed?: true;
  older?: true;
}

export interface Period {
  month?: number;
  quarter?: number;
  year?: number;
}

/** The file speaks of another time than the ask. */
export interface PeriodCheck {
  k: 'period';
  asked: Period;
  found: Period;
}

/** The folder that a standing rule could remember. */
export interface RememberHint {
  folder: string;
  folderRoot: string;
  team: boolean;
  family?: string;
  covered?: string;
  adminOff?: true;
}

export interface WhichQuestion {
  person: string;
  options: { label: string; refs: string[] }[];
}

/** A whole folder or set was asked for. */
export interface WholeSummary {
  count: number;
  bytes: number;
  names: string[];
  possible: number;
  held: number;
  byRule?: number;
}

export interface FieldAsk {
  field: string;
  more?: string[];
  party?: string;
  scan?: true;
  withheld?: true;
  locked?: true;
  parties?: number;
  fishing?: number;
}

/** A value that was found in a file. */
export interface OfferAnswer {
  aref: string;
  fieldId: string;
  value: string;
  /** The candidate that it was read from. */
  ref: string;
  sourceName: string;
  docDate?: string;
  label?: string;
  context: string;
  /** Where the value stands in `context`. */
  span: TextRange;
  party?: string;
  partyMatch?: string;
  agreeing: number;
  page?: number;
  validated?: boolean;
  /** What speaks for the value: "label", "check-digit", "form-field" and others. */
  evidence?: string[];
  /** One of several places of its party. */
  branch?: string;
  checks?: PeriodCheck[];
  requesterKnown?: true;
  sensitive?: true;
  /** The others stand on answers that were merged from several computers. */
  agentDeviceId?: string;
  computer?: string;
  alsoOn?: string[];
  conflict?: true;
}

/** What came of opening a target's offers on this device. */
export type OfferOpenState =
  { state: 'none' | 'other-device' | 'failed' } | { state: 'opened'; offer: OfferPlaintext; computers: number };

/** Asks the person's computers to search again, with more words. */
export interface LookPlaintext extends AskBinding {
  v: 1;
  words: string;
  /** Raised with each look. */
  seq: number;
  from: string;
  head?: TrustHead;
}

export interface ChoiceAnswer {
  aref: string;
  edited?: string;
  hideName?: true;
}

/** One file, or one answer. */
export interface ChoicePlaintext extends AskBinding {
  v: 1;
  ref: string;
  from: string;
  answer?: ChoiceAnswer;
}

export interface ChoiceRef {
  ref: string;
  sha256: string;
}

/** Parts of one set, or alternatives of which the asker keeps one. */
export type ChoiceMode = 'item' | 'option';
/** "whole" is all that was counted, also what the list has no room for. */
export type SendMode = ChoiceMode | 'whole';

export interface ChoiceV2Plaintext extends Partial<AskBinding> {
  v: 2;
  rev: number;
  refs: ChoiceRef[];
  mode: ChoiceMode;
  rulesGen: number;
  whole?: true;
  from?: string;
  uv?: UvProof;
  own?: true;
  head?: TrustHead;
}

/** The system's unlock, given for exactly one choice. All bytes in base64. */
export interface UvProof {
  claim: {
    askId: string;
    targetId: string;
    /** The chosen refs, sorted and joined by commas. */
    ref: string;
    nonce: string;
    at: string;
  };
  sig: string;
  authenticatorData?: string;
  clientDataJSON?: string;
}

/** Which of the delivered files the asker has kept. */
export interface PickFeedbackPlaintext {
  v: 1;
  askId: string;
  chosenIdx: number;
  targetId?: string;
  from?: string;
  of?: number;
}

export interface AnswerItem {
  fieldId: string;
  value: string;
  /** By a person. */
  edited: boolean;
  validated: boolean;
  source: { name: string | null; docDate?: string; page?: number };
  agreeing: number;
}

/** A value that is delivered in place of a file. */
export interface AnswerPlaintext extends AskBinding {
  v: 1;
  items: [AnswerItem];
  computer: string;
  agentDeviceId: string;
  approvedBy: { userId: string; deviceId: string };
  approvedAt: string;
}

/** What a person's devices tell each other of what they did. */
export interface ActivityPlaintext {
  v: 1;
  kind: 'opened' | 'searched';
  by: string;
  from: string | null;
  name?: string;
  sensitive?: true;
  answered?: number;
  at: string;
  head?: TrustHead;
}
