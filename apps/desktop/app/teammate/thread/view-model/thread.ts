// What stands in a thread: everything between the person and one other person, a team, a firm or their own computers.
import type { ReceivedAsk, TeammateAsk, TeammateTarget } from '#shared/teammate/records/asks.ts';
import type { TeammatePerson } from '#shared/teammate/records/people.ts';
import type { Connection } from '../connections/connections-client.ts';

export type ThreadKind = 'self' | 'person' | 'team' | 'client' | 'firm';

export interface TeammateThread {
  /** "self", or "person:", "team:", "conn:" and an id; "self:" and a device's id for what was asked there. */
  key: string;
  kind: ThreadKind;
  section: 'people' | 'computers' | 'clients' | 'firms';
  name: string;
  /** Of the other person, in threads with one. */
  userId?: string;
  avatarUrl?: string | null;
  online?: boolean;
  person?: TeammatePerson;
  connection?: Connection;
  /** The other device of mine that asked; nothing is decided in such a thread. */
  askingDeviceId?: string;
  /** Oldest first: that is the order in which they are answered. */
  received: ReceivedAsk[];
  /** With the files that came unasked. */
  sent: TeammateAsk[];
  /** How many asks wait on me. */
  open: number;
  /** 0 before anything has happened. */
  lastAt: number;
  /** Its person has invited me. */
  pinned?: boolean;
  /** Its person isn't in the team any more, or its connection is over: nobody is asked here, and nobody asks. */
  hasLeft?: boolean;
}

interface Placed {
  /** Unique in its thread, and the same for as long as the row stands. */
  key: string;
  /** By which it is placed among the others. */
  at: number;
}

export interface AskOutItem extends Placed {
  type: 'ask-out';
  ask: TeammateAsk;
}

/** A file or an answer that came. */
export interface ArrivalItem extends Placed {
  type: 'arrival';
  ask: TeammateAsk;
  target: TeammateTarget;
  /** The last one of its thread. */
  newest: boolean;
  /** The kind of the thread in which it was asked for; null where nobody asked. */
  kind: ThreadKind | null;
  /** Who sent it, where the thread doesn't say so by itself. */
  from: string | null;
  gift?: true;
  /** Of several files that were sent together, each; this row's own is the first. */
  parts?: GiftPart[];
}

/** The service has dropped the file. */
export interface GoneItem extends Placed {
  type: 'gone';
  ask: TeammateAsk;
  target: TeammateTarget;
  from: string | null;
}

/** Nobody who was asked has sent anything. */
export interface CouldntItem extends Placed {
  type: 'couldnt';
  ask: TeammateAsk;
  /** Null when a team without members was asked. */
  target: TeammateTarget | null;
  newest: boolean;
}

export interface EndedItem extends Placed {
  type: 'ended';
  ask: TeammateAsk;
  stage: 'expired' | 'cancelled';
}

export interface GiftInItem extends Placed {
  type: 'gift-in';
  ask: TeammateAsk;
  target: TeammateTarget;
  stage: 'coming' | 'expired' | 'stopped';
  parts?: GiftPart[];
}

export interface GiftPart {
  ask: TeammateAsk;
  target: TeammateTarget;
}

/** The other side of a received ask: what was asked of me, and what became of it. */
export interface OwnerItem extends Placed {
  /** "over": it ended without the person, as an ask does that was taken back. */
  type: 'ask-in' | 'sent' | 'declined' | 'over';
  r: ReceivedAsk;
}

/** It went by a standing rule. */
export interface AutoItem extends Placed {
  type: 'auto';
  r: ReceivedAsk;
  /** Whose rule it was, where that is known. */
  folder?: string;
}

export type GiftItem = ArrivalItem | GoneItem | GiftInItem;

export type ThreadItem =
  AskOutItem | ArrivalItem | GoneItem | CouldntItem | EndedItem | GiftInItem | OwnerItem | AutoItem;

/** What an extension area adds. Its own component draws it, by `type`. */
export interface ThreadExtItem extends Placed {
  type: string;
  [more: string]: unknown;
}
