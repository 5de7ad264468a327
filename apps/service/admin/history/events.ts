// What happens in the invented past of the service. Times are numbers; whoever answers makes texts of them.
import type { Doer, ProductHistory } from './product-events.ts';
import type { TeammateHistory } from './teammate-events.ts';

export interface HistoryPerson {
  id: string;
  displayName: string;
  /** Guests have none. */
  email: string | null;
  kind: 'admin' | 'dogfood' | 'test' | 'user' | 'guest';
  /** Two capital letters; null when nobody knows. */
  country: string | null;
  /** Where they have heard of the program. */
  source: string;
  /** The ads that have brought them. */
  campaign: string | null;
  signedUpAt: number;
  /** When their free account became a paid one, which may be to come; null for never. */
  paidAt: number | null;
  /** From 0 to 1: how often they come. */
  keenness: number;
}

export interface Visit {
  id: string;
  person: string;
  at: number;
  endedAt: number;
  surface: 'web' | 'desktop' | 'mobile';
}

export interface ServedRequest {
  at: number;
  person: string | null;
  kind: 'save' | 'submit' | 'sign-in' | 'other';
  status: number;
  ms: number;
  /** The id of what made it fail. */
  trouble?: string;
}

export interface Generation extends Doer {
  id: string;
  /** When it was asked for. */
  at: number;
  person: string;
  startedAt: number;
  endedAt: number;
  status: 'COMPLETED' | 'FAILED' | 'CANCELLED';
  pagePath: string;
  /** What was made: "deck". Files that were made in chat begin with "chat_"; "edit" changes what there was. */
  kind: string;
  /** Where it was asked for: "feed", "chat", "chat_file", "editor", or a door of the app; "unknown". */
  door: string;
  /** What the page is about, in the AI's own words; null when that wasn't asked or not labelled. */
  contentType: string | null;
  attempts: number;
  maxAttempts: number;
  lastError?: string;
  trouble?: string;
}

export interface AiCall {
  id: string;
  at: number;
  person: string | null;
  /** The id of what it was a part of. */
  generation: string | null;
  callId: string;
  vendor: string;
  outcome: 'success' | 'error' | 'rate_limit';
  /** Another vendor's answer was taken. */
  fellBack: boolean;
  ms: number;
  tokensIn: number;
  tokensOut: number;
  costUsd: number;
  trouble?: string;
  /** What a reply in chat has come with: the beginning of a page, or a file. */
  makes?: 'page' | 'file' | 'picture';
}

/** A span in which more fails. Alerts, issue groups, log lines and failed runs all follow from these. */
export interface Trouble {
  id: string;
  from: number;
  to: number;
  hits: 'vendor' | 'release' | 'database';
  /** What the log says of it, each time. */
  signature: string;
}

/** Each list is in order of time, and holds what began at `since` or later. */
export interface History extends ProductHistory, TeammateHistory {
  people: readonly HistoryPerson[];
  /** Those of whom nobody tells what they edit, share and get answers to. */
  untold: ReadonlySet<string>;
  troubles(since: number): readonly Trouble[];
  visits(since: number): readonly Visit[];
  requests(since: number): readonly ServedRequest[];
  /** Those that are at work have an end that is still to come. */
  generations(since: number): readonly Generation[];
  aiCalls(since: number): readonly AiCall[];
}
