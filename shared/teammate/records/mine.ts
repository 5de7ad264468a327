// Searching one's own files on this computer, and what can be done with them there. A member that is missing is switched
// off: whoever would use it draws nothing.
import type { FindRow, PeopleBand, RowCut } from '../../asks/records/find-row.ts';
import type { FindHelpQuestion } from '../../asks/results/find-help.ts';
import type { ChatAnswer } from './chat-answer.ts';
import type { DriveAnswer, DriveFacts } from './drive-facts.ts';
import type { FindsState, OwnFolder, PlaceAnswer, PlaceOrder } from './own-folders.ts';
import type {
  OwnSend,
  SendAddress,
  SendingRoom,
  SentFile,
  SentState,
  SentVersion,
  SystemShareWays,
  TakenFile,
  UnsentFile,
} from './own-sends.ts';
import type { UnderstoodMine } from './understood.ts';

/** One answer of a search: at once, or refined later as the event "mine-results". */
export interface MineResult {
  /** Of the keystroke that it answers. */
  seq: number;
  /** "instant" comes from names alone. "superseded" is known to be late. */
  stage: 'instant' | 'refined' | 'superseded';
  /** The best first. */
  rows: FindRow[];
  /** Only then can "nothing found" be said. */
  complete: boolean;
  ms: number;
  engine?: string;
  /** Marks of how long each step took there, while they are kept. */
  lat?: Record<string, number>;
  /** Whether the ask wants a set, and how many of the first rows are likely to be it. */
  glance?: { cardinality: 'one' | 'several'; likely: number };
  drives?: DriveFacts;
  /** The repaired text that was searched for instead of the typed one. */
  spell?: { shown: string };
  /** The ask wants everything of a kind: `all` knows how much that is. */
  allOf?: true;
  /** Null: nothing is to be asked. Without it the screen may ask something of its own. */
  help?: FindHelpQuestion | null;
  cueQuestion?: CueQuestion;
  pictures?: unknown;
  listening?: unknown;
  cut?: RowCut;
  people?: PeopleBand;
  whoseKnown?: WhoseKnown;
}

/** What the ask named that the best rows do or don't show. */
export type CueQuestion =
  | { kind: 'which'; n: number }
  | { kind?: undefined; missing: string[]; met: string[]; said?: string; whoVia?: string };

/** Whom a word such as "dad" stands for. */
export interface WhoseKnown {
  role: string;
  name: string;
}

export interface MineSearchOptions {
  /** As it was typed, not as it would be repaired. */
  asTyped?: boolean;
  /** A keystroke has asked, not a press. */
  typed?: boolean;
}

/**
 * A ref leads to one file, on this computer and for this person. Whatever takes one fails with a code when the file can't be
 * had: "FILE_GONE", "FILE_MOVED", "UNKNOWN_REF", "DRIVE_OFFLINE", "NOT_ALLOWED" and others.
 */
export interface MineHost {
  search(query: string, seq: number, options?: MineSearchOptions): Promise<MineResult>;
  /** Those that were used last. */
  recent?(count: number): Promise<FindRow[]>;

  /** The address of a small picture, or null. */
  thumbnail(ref: string, options?: { size?: string; atS?: number }): Promise<string | null>;
  picture?(ref: string, atS?: number): Promise<string | null>;
  /** The seconds at which a film's pictures are shown. */
  frameTimes?(ref: string, atS: number | null): Promise<number[]>;
  /** What has been read and understood so far. */
  understood?: UnderstoodMine;

  /** Opens the file: a page of the workspace in this program, any other in the system's. */
  view(ref: string): Promise<void>;
  /** In the system's own program, whatever it is. */
  open?(ref: string): Promise<void>;
  /** Whether it could be opened now. */
  check?(ref: string): Promise<void>;
  appsFor?(ref: string): Promise<FileApp[]>;
  openWith?(ref: string, appId: string): Promise<void>;
  /** Whether `reveal` shows a file in its folder here. */
  revealable?: boolean;
  reveal?(ref: string): Promise<void>;
  /** Its place, in few words. */
  where?(ref: string): Promise<string | null>;
  candidateFile?(ref: string): Promise<{ file: Blob; name: string; type: string } | null>;

  /** The person says that it is the file which they meant by these words. */
  verdict?(query: string, ref: string, verdict: 'yes'): Promise<void>;
  /** It isn't private, or is again. */
  unflag?(ref: string, isHarmless: boolean): Promise<void>;
  whose?(ask: string, name: string): Promise<WhoseKnown | null>;
  whoseForget?(role: string): Promise<void>;
  /** Answers a question out of one's own files. */
  chat?: { ask(line: string): Promise<ChatAnswer> };

  /** Everything of a kind: null for an ask that wants something else. */
  all?(ask: string, seq: number): Promise<WholeSet | null>;
  /** Null for a set that isn't known any more. */
  allPage?(
    key: string,
    which: 'sure' | 'possible',
    from: number,
    limit: number,
  ): Promise<{ rows: FindRow[]; total: number } | null>;
  allHas?(key: string, refs: string[]): Promise<string[] | null>;

  /** Resolves when it is taken; what becomes of it is told by "mine-send-status". */
  send?(send: OwnSend): Promise<void>;
  /** False when it has gone already. */
  undo?(clientRequestId: string): Promise<boolean>;
  stop?(clientRequestId: string): Promise<void>;
  /** What was still held when the program ended: it goes only if the person sends it again. */
  unsent?: {
    list(): Promise<UnsentFile[]>;
    drop(clientRequestId: string): Promise<void>;
    /** Since that time, in milliseconds since the epoch. A file that is still being looked into is waited for. */
    taken?(since: number): Promise<TakenFile[]>;
  };
  allowance?(to: { to: SendAddress; workspaceId: string }): Promise<SendingRoom>;
  shareWays?: SystemShareWays;
  sent?: {
    state(): Promise<SentState>;
    set(patch: Partial<SentState>): Promise<SentState>;
    /** Null for a text that isn't about anything sent. */
    find?(ask: string): Promise<SentFile[] | null>;
    /** As it was when it went. */
    open?(id: string): Promise<void>;
    /** Each state of the same file that went out, the newest first; `id` is of its last send. */
    versions?(id: string): Promise<SentVersion[]>;
  };

  finds?: {
    state(): Promise<FindsState>;
    /** Answers how many of them were placed. */
    recent(refs: string[]): Promise<number>;
    pin(ref: string, on: boolean): Promise<FindsState | null>;
    /** Whether found files are noted. Off, those that were are forgotten. */
    set?(on: boolean): Promise<FindsState>;
  };
  /** To the offer of a drive that is shown. */
  answerDrive?(answer: DriveAnswer, isCard: boolean): Promise<void>;

  /** The folders in which only their person looks. */
  folders?(): Promise<OwnFolder[]>;
  /** `whole`: every folder of the home folder that can be seen there. */
  suggestions?(options?: { whole?: boolean }): Promise<Pick<OwnFolder, 'path' | 'name' | 'place'>[]>;
  /** Without a path the person picks one: null when they don't. Fails with a `FolderRefusal` as its code. */
  add?(path?: string): Promise<OwnFolder | null>;
  remove?(path: string): Promise<void>;
  photos?: { state(): Promise<PhotoAccess>; allow(): Promise<PhotoAccess> };
  /** Copies or moves found files into a folder. How far it is, "mine-place-status" tells. */
  place?(order: PlaceOrder): Promise<PlaceAnswer>;
}

export interface FileApp {
  id: string;
  name: string;
  icon: string | null;
  isDefault: boolean;
}

/** Whether the system lets the search read the person's photos. */
export type PhotoAccess = 'granted' | 'denied' | 'asking';

/** How much there is of everything that was asked for. */
export interface WholeSet {
  key: string;
  sure: number;
  possible: number;
  /** So many are kept back. */
  held: number;
  bytes: number;
  possibleBytes: number;
  kinds: Record<string, number>;
  complete: boolean;
  ms: number;
}
