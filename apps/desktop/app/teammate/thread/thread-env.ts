// What every row, dock and sheet of the open thread is given.
import type { AskDecision } from '#shared/teammate/records/asks.ts';
import type { SentRecord } from '../../core/asks/sent-ledger.ts';
import type { Translate } from '../../core/words/translate.ts';
import type { TeammateHost } from '../hosts/teammate-host.ts';
import type { TeammateModel } from '../model/use-teammate.ts';
import type { ConnectionsClient } from './connections/connections-client.ts';
import type { TeammateThread } from './view-model/thread.ts';

export interface ThreadEnv {
  t: Translate;
  locale: string;
  tm: TeammateModel;
  host: TeammateHost;
  /** The open thread. */
  th: TeammateThread;
  /** Shows a short message, above what can be pressed. */
  say(text: string, action?: SayAction): void;
  /** Puts a text into this thread's composer. */
  fill(text: string): void;
  /** With a text, it goes into that thread's composer. */
  openThread(key: string, text?: string): void;
  openSheet(name: SheetName): void;
  /** The person's own settings, at a section such as "devices". */
  openYou?(section: string): void;
  /** Notes what was decided here about a received target, until the service shows it. */
  decided(targetId: string, decision: AskDecision, note?: DecisionNote): void;
  /** What went out for a target, as far as this device knows. */
  sentNote(targetId: string): SendNote | null;
  /** The same with what it takes to open the file again. */
  sentRecord(targetId: string): SentRecord | null;
  narrow: boolean;
  conn: ConnectionsClient;
  /** Absent where nobody has counted yet. */
  teamCounts?: { people: number; on: number };
}

/** Also the name under which views that the screen hosts know it. */
export type ScreenEnv = ThreadEnv;

/** What the team can ask for, or only the person or firm of the open thread; or the person's own settings. */
export type SheetName = 'share' | 'share-theirs' | 'settings';

export interface SayAction {
  label: string;
  onClick(): void;
}

export interface SendNote {
  /** A file's name, or how many files. */
  title?: string;
  /** The words for the field whose value went; never the value. */
  number?: string;
}

export interface DecisionNote extends SendNote {
  /** The row that was picked: two files of an offer may have the same name. */
  ref?: string;
}
