// What the parts of the agent work with, and what each of them offers the others. The agent needs no window: tests and the
// development service run it, too.
import type { SensitiveLabel } from '#shared/asks/records/doc-record.ts';
import type { FindRow } from '#shared/asks/records/find-row.ts';
import type { Breadth } from '#shared/asks/results/cut.ts';
import type { SealTarget } from '#shared/crypto/envelope.ts';
import type { AgentCalls, AgentFile, AgentPart, AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { SeenDevice } from '#shared/teammate/devices/pins.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderPatch, FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type { ReadingPass, TeammateHostEvent } from '#shared/teammate/records/host-event.ts';
import type { CueQuestion, WhoseKnown } from '#shared/teammate/records/mine.ts';
import type {
  AnswerPlaintext,
  ChoiceMode,
  ChoiceRef,
  OfferPlaintext,
  PeriodCheck,
  UvProof,
} from '#shared/teammate/records/offers.ts';
import type { TeammateDevice } from '#shared/teammate/records/people.ts';
import type { TrustHead } from '#shared/teammate/records/trust.ts';
import type { FeedAnswer, FirstBoxCard } from '#shared/teammate/records/understood.ts';
import type { JudgeFile, RuledAsk, RuledFile } from '#shared/teammate/standing/verdict.ts';
import type { Hearers } from '../../platform/hearers.ts';
import type { Off } from '../../platform/host.ts';
import type { AccountKeys } from '../private-share/keys/key-store.ts';
import type { OwnChain } from './chain/own-chain.ts';
import type { FileToAddress } from './file-addresses.ts';
import type { Picks } from './learning/picks.ts';
import type { Reviews } from './learning/reviews.ts';
import type { StartsAtLogin } from './menubar/login-entry.ts';
import type { MountedDrive, OwnDrives } from './own-files/drives.ts';
import type { Finds } from './own-files/finds.ts';
import type { KnownKin } from './own-files/known-kin.ts';
import type { NotPrivate } from './own-files/not-private.ts';
import type { OwnFolders } from './own-files/own-folders.ts';
import type { SentFiles } from './own-files/sent-files.ts';
import type { SystemApps } from './own-files/system-apps.ts';
import type { SystemShare } from './own-files/system-share.ts';
import type { AskJournal } from './rules/ask-journal.ts';
import type { OtherComputers } from './rules/other-computers.ts';
import type { RuleBook } from './rules/rule-book.ts';
import type { FindOptions } from './search/find-files.ts';
import type { FoundValues } from './search/find-values.ts';
import type { KinSaid } from './search/kin-said.ts';
import type { Missed } from './search/missed.ts';
import type { SentBefore } from './search/sent-before.ts';
import type { UnderstoodAsk } from './search/understood-ask.ts';
import type { AskPeople } from './search/whose-paper.ts';
import type { ServiceLine } from './service-line.ts';

export interface AgentCore {
  /** "local" as long as nobody is signed in: nothing is asked or answered then. */
  readonly person: AgentPerson;
  readonly device: AgentDevice;
  /** Null for "local". */
  readonly service: ServiceLine | null;
  readonly settings: AgentSettings & {
    paused: boolean;
    /** When the last pause ended. */
    resumedAt?: string;
  };
  readonly log: AgentLog;
  readonly desk: AgentDesk;
  /** Aborted when the person signs out or the program ends: whatever goes on stops then. */
  readonly ended: AbortSignal;

  readonly folders: AgentFolders;
  readonly search: AgentSearch;
  readonly ownFiles: AgentOwnFiles;
  readonly answering: AgentAnswering;
  readonly rules: AgentRules;
  readonly sending: AgentSending;
  readonly receiving: AgentReceiving;
  readonly devices: AgentDevices;

  /** A JSON file of this person. A name has one owner. */
  store<T extends object>(name: string, first: T): Promise<KeptFile<T>>;
  /** A folder of this person for whatever is no JSON; it is made when it is missing. */
  folder(name: string): Promise<string>;
  /** An area's own event, to every window. */
  tell(area: string, event: unknown): void;
  /** An event of the agent itself, as the screens' host hands it on. */
  tellHost(event: TeammateHostEvent): void;
  /** An address of the app's own host from which a window gets these bytes. */
  addressOf(file: FileToAddress): Promise<AgentFile>;

  /** May change a list before it is sealed. With `held` set, nothing of it goes by itself. */
  readonly beforeOffer: Hooks<[offer: OfferPlaintext, ask: ReceivedAsk]>;
  /** Hears of every file that has gone, whole. */
  readonly afterSend: Hooks<[sent: SentFile]>;
}

export interface AgentPerson {
  userId: string;
  displayName: string;
}

export interface AgentDevice extends AccountKeys {
  id: string;
  name: string;
  platform: string;
}

export interface AgentLog {
  debug(message: string, fields?: object): void;
  info(message: string, fields?: object): void;
  warn(message: string, fields?: object): void;
}

/** What the computer does for its person. Without a screen, nobody picks and nothing opens. */
export interface AgentDesk {
  /** Null when nothing was picked. */
  pickFolder(title?: string): Promise<string | null>;
  /** In the system's own program. Whoever calls it has made sure that the system won't run the file. */
  open(path: string): Promise<void>;
  showInFolder(path: string): Promise<void>;
  /** Where received files land. */
  downloads: string;
  home: string;
  /** The person's own pages on this computer; `open` shows one of them in this program. */
  workspace?: {
    folder: string;
    open(path: string): void;
    /** To be told when a file in it has got another place there, or a copy. */
    placed?(from: string, to: string, op: 'move' | 'copy'): Promise<void>;
    /** To be told what a page said that has got other addresses on its way there. */
    readdressed?(page: string, before: Uint8Array): Promise<void>;
    /** Tells whether a page may take a file along to others. One that somebody else has written may name any. */
    takingAlong(): (page: string, file: string) => Promise<boolean>;
  };
  /** The disks, sticks and memory cards that are plugged in. */
  drives?(): Promise<MountedDrive[]>;
  /** The names of those that are encrypted, and that nobody has unlocked yet. */
  lockedDrives?(): Promise<string[]>;
  trash?(path: string): Promise<void>;
  /** Of this program. */
  version?: string;
  /** A JPEG of the window that the person looks at. */
  picture?(): Promise<Uint8Array>;
  /** Those that can open a file; only some systems tell. */
  apps?: SystemApps;
  /** Other programs that take files. */
  share?: SystemShare;
  /** Where the program can start with the computer. */
  startsAtLogin?: StartsAtLogin;
}

export interface KeptFile<T> {
  /** To be changed in place or replaced, then kept. */
  value: T;
  /** Fails when it can't be written. */
  keep(): Promise<void>;
}

export interface Hooks<Given extends unknown[]> {
  add(hook: (...given: Given) => void | Promise<void>): Off;
  /** One after another. One that fails holds up no other. */
  run(...given: Given): Promise<void>;
}

export interface AgentFolders {
  list(): readonly FolderRule[];
  /** Fails with a `FolderRefusal`. */
  add(path: string, options?: { workspaceIds?: string[] }): Promise<FolderRule>;
  update(path: string, patch: FolderPatch): Promise<FolderRule>;
  remove(path: string): Promise<void>;
  onChange(hear: (folders: readonly FolderRule[]) => void): Off;
  /** Hears of a folder that keeps its rule at another path, before that holds. `isReplaced`: another folder lies at the old one. */
  onMoved(hear: (from: string, to: string, isReplaced: boolean) => void): Off;
  /**
   * A folder in another shared one keeps its rule when it was renamed or moved with another program: the other's is often
   * wider. To be called before somebody is answered.
   */
  followMoved(): Promise<void>;
  /** How far its files have been read. */
  noteReading(path: string, facts: Pick<FolderRule, 'indexed' | 'total' | 'indexing' | 'error'>): void;
  /** How far those of all folders have been; null once there are no more to read. */
  reading(): ReadingPass | null;
}

export interface AgentSearch {
  /** What an ask wants, read as of the time when it was asked. */
  understand(text: string, askedAt: string): Promise<UnderstoodAsk>;
  /** Only in these folders; the best first. */
  find(
    ask: UnderstoodAsk,
    options: { folders: readonly FolderRule[] } & Omit<FindOptions, 'roots'>,
  ): Promise<FoundFile[]>;
  /** Null for an ask that wants a file, and no value out of one. */
  findValues(
    ask: UnderstoodAsk,
    options: { folders: readonly FolderRule[]; people?: AskPeople },
  ): Promise<FoundValues | null>;
  /** All files of the shared folders, a page at a time from 0 on: `next` begins the next one. */
  page(after: number, most: number): Promise<{ rows: FoundFile[]; next: number | null }>;
  /** Null when the file is gone, or has left the shared folders. */
  read(ref: string): Promise<FileHere | null>;
  /** The same for the person themself: in their own folders, too. No ask is answered from here. */
  own: OwnLook;
}

export interface OwnLook {
  /** The database file, and the folders in it that may be looked at. */
  index: string;
  roots(): string[];
  find(ask: UnderstoodAsk, options: Omit<FindOptions, 'roots'>): Promise<FoundFile[]>;
  findValues(ask: UnderstoodAsk, options: { people?: AskPeople }): Promise<FoundValues | null>;
  /** What is known of files that were found by their names. */
  about(refs: readonly string[], words: readonly string[]): Promise<FoundFile[]>;
  read(ref: string): Promise<FileHere | null>;
  /** The files that hold just this. */
  copies(sha256: string): Promise<Pick<FoundFile, 'ref' | 'name' | 'path'>[]>;
  /** The paths of all files that hold one of these, by what they hold; also of folders that aren't searched any more. */
  copiesOf(digests: readonly string[]): Promise<Record<string, string[]>>;
  /** Which of them a question is about, by their ids; null for any other text. */
  sentBefore(text: string, sent: readonly SentBefore[]): Promise<string[] | null>;
  /** The one person of the family of whom a text speaks. */
  kinSaid(text: string): Promise<KinSaid | null>;
  /** The word for somebody of the family that a name can be learned for. */
  roleFor(text: string, name: string, own: string): Promise<string | null>;
  cueQuestion(ask: UnderstoodAsk, rows: readonly FoundFile[]): Promise<CueQuestion | null>;
  missed(ask: UnderstoodAsk, rows: readonly FoundFile[]): Promise<Missed | null>;
  /** The ask with the nearest words of the files in place of those that none of them has. */
  respelled(ask: UnderstoodAsk): Promise<string | null>;
  /** Also of a file that can't be had now. */
  pathOf(ref: string): Promise<string | null>;
  /** What the first box is told after that cursor. */
  understood(cursor: number): Promise<FeedAnswer>;
  /** What the first box may show of these files. */
  understoodCards(refs: readonly string[]): Promise<FirstBoxCard[]>;
}

/** What the person finds themself, in shared folders and in those that only they search. No ask is answered from here. */
export interface AgentOwnFiles {
  folders: OwnFolders;
  /** By the letters typed so far, also in the middle of a name. */
  byName(query: string, most: number): Promise<FindRow[]>;
  /**
   * By what the words ask for, with what is known of those that were found by name. `mayRespell`: what was mistyped is
   * searched for as it was meant, where that finds more.
   */
  byWords(text: string, most: number, named?: readonly FindRow[], mayRespell?: boolean): Promise<FoundByWords>;
  /** Null for a line that wants a file, and no value out of one. */
  findValues(text: string): Promise<FoundValues | null>;
  newest(most: number): Promise<FindRow[]>;
  /** Some files haven't been read yet: more may be found in a moment. */
  isReading(): boolean;
  /** Hears of it whenever all files are known as they lie on the disk, such as after one has changed. */
  allRead: Hearers<[]>;
  /**
   * Null when the file is gone, or lies in none of these folders any more. Private or not is as the person has judged it.
   * Fails with "DRIVE_OFFLINE" while it lies on a drive that isn't connected.
   */
  read(ref: string): Promise<FileHere | null>;
  drives: OwnDrives;
  picks: Picks;
  reviews: Reviews;
  finds: Finds;
  sent: SentFiles;
  kin: KnownKin;
  notPrivate: NotPrivate;
}

export interface FoundByWords {
  rows: FoundFile[];
  /** Of the files that were found by name, in their order. */
  named: FoundFile[];
  /** One file is wanted, or many. */
  breadth: Breadth;
  /** Nothing but a time or a kind is said: "files from yesterday" are all that have it. */
  isUnnamed: boolean;
  /** Everything of a kind is. */
  wantsAll: boolean;
  /** Several things were named: so many of the first rows are the best one for each. */
  each: number;
  /** Whom a word for one of the family was taken for. */
  whose?: WhoseKnown;
  /** What was searched for instead. */
  spell?: { shown: string };
  cue: CueQuestion | null;
  /** What the ask has named and none of them has. */
  missed: Missed | null;
}

/** `p` says how sure it is that this is the one, `partial` that a document couldn't be read, or only in part. */
export interface FoundFile extends FindRow {
  path: string;
  /** Empty for a file that wasn't read yet. */
  sha256: string;
  /** Something in it has no words, a picture among other things: nothing says that it holds nothing private. */
  isUnread?: boolean;
  /** The kind of paper that it surely is. */
  family?: string;
  /** The kinds of paper that it reads as. */
  papers?: string[];
  /** Something in it may be about one person. */
  isAboutPerson?: boolean;
  /** It is of another time than was asked for. */
  checks?: PeriodCheck[];
  /** Of a list that was asked for, the thing that it was found for, counted from 0. */
  part?: number;
}

export interface FileHere {
  ref: string;
  path: string;
  name: string;
  type: string;
  sizeBytes: number;
  modifiedAt: string;
  /** The folder by whose rule it is judged. */
  rule: FolderRule;
  /** It was read whole, and holds nothing private. Missing as long as it wasn't read as it is now. */
  isHarmless?: boolean;
  /** Something in it may be about one person, though nothing says that it is private. */
  isAboutPerson?: boolean;
  sha256(): Promise<string>;
  /** Null when it has no words, or they couldn't be read. `whole` says that none is missing. */
  text(): Promise<{ text: string; whole: boolean } | null>;
}

export interface AgentAnswering {
  /** Searches for the ask, and posts what was found, sealed; sends by itself what a rule lets go. */
  offer(ask: ReceivedAsk): Promise<void>;
  /** The person presses here: that file of the list that was offered for it goes. */
  press(targetId: string, ref: string): Promise<void>;
  /** An ask that was searched for here without a result and still waits for the person; null for any other. */
  unanswered(targetId: string): Promise<ReceivedAsk | null>;
  /** The person has found the file elsewhere and presses: it goes for this ask, though nobody shares it. */
  sendFound(targetId: string, file: LooseFile): Promise<void>;
  /** Sees to all open asks: other devices of the person may decide now than before, or a pause is over. */
  again(): void;
}

export interface AgentRules {
  book: RuleBook;
  journal: AskJournal;
  others: OtherComputers;
  /** By the rules and folders of this moment. */
  judge: JudgeFile;
  /** Whether a rule keeps it from the asker, wherever it lies: `judge` looks at no rule for what isn't shared. */
  locks(file: RuledFile, ask: RuledAsk): boolean;
  /**
   * Whoever sends without a press takes room for the files first. Answers the rule that sends them, once that is on disk; null
   * when none of these may send so many more today.
   */
  take(by: readonly string[], files: number): Promise<string | null>;
  /** `signal` is aborted as soon as the rule doesn't say so any more, at once if it doesn't now. */
  watch(order: StandingOrder): Promise<{ signal: AbortSignal; end(): void }>;
}

/** Why files go without a press. */
export interface StandingOrder {
  rule: string;
  ask: RuledAsk;
  files: RuledFile[];
}

export interface OrderedFile extends ChoiceRef {
  /** The thing of a list that it answers, in the asker's words. */
  item?: string;
}

/** What is to go, and who has said so. */
export interface SendOrder {
  ask: ReceivedAsk;
  /** Nobody has asked: the files may be any of the person's own. */
  isGift?: true;
  files: OrderedFile[];
  /** Found elsewhere, for this ask alone. It outlives the program with the order, and goes with it. */
  loose?: LooseFile;
  mode: ChoiceMode;
  /** A value in place of files. */
  answer?: AnswerPlaintext;
  /** Null for a standing rule: nothing is sealed for a device then that the person hasn't acknowledged. */
  decidedBy: string | null;
  /** Of a standing rule. */
  standing?: StandingOrder;
  /** Where it takes several deliveries: how many have gone. They don't go again after a restart. */
  set?: { batchId: string; gone: number };
}

/** A file that nobody shares, as it was when the person saw it. */
export interface LooseFile
  extends Pick<FileHere, 'ref' | 'path' | 'name' | 'type' | 'sizeBytes' | 'modifiedAt'> {
  kind: string;
  /** Empty when it wasn't read. */
  sha256: string;
  papers?: string[];
  sensitive?: SensitiveLabel[];
}

export interface AgentSending {
  /** Ends when everything is at the service. Fails with a `SendFailure` as its code. */
  send(order: SendOrder): Promise<void>;
  /** Also while it waits for the network, or for the program to start again. */
  isSending(targetId: string): boolean;
  /** No further byte of it leaves, and no later start goes on with it. */
  stop(targetId: string): void;
}

export interface SentFile {
  ask: ReceivedAsk;
  /** The rule that has sent it; null when somebody has pressed. */
  rule: string | null;
  deliveryId: string;
  ref: string;
  path: string;
  name: string;
  /** Of the file itself. */
  sha256: string;
  sizeBytes: number;
  /** What went in its place: a copy with covered numbers, or a page with its pictures. It is there until all have heard. */
  instead?: { path: string; sha256: string };
  /** Nobody shares it: the person has found it elsewhere for that ask. */
  isLoose?: true;
}

export interface AgentReceiving {
  /** Fetches, proves and keeps it. One that is here already is not fetched again. */
  receive(deliveryId: string): Promise<{ savedPath: string; name: string }>;
  /** Whether a file with this digest has ever come from somebody, to this computer or another one of the person. */
  hasCome(sha256: string): boolean;
  /** What the person's computers tell each other of it, by the beginnings of the digests. */
  came: { fromOthers(): readonly string[]; heard(digests: readonly unknown[]): Promise<void> };
}

export interface AgentDevices {
  /** As the service lists them. */
  mine(): Promise<TeammateDevice[]>;
  /** To be told of each person's devices as they are met: a key that changes shows only against the first one. */
  seen(userId: string, devices: readonly Omit<SeenDevice, 'userId'>[]): Promise<void>;
  /** The key of another person's device, as it was first seen; null when it was never seen, or has changed. */
  keyOf(userId: string, deviceId: string): string | null;
  /** The box key of one of the person's own devices that may decide and ask to look again; null for any other. */
  mayDecide(deviceId: string): Promise<string | null>;
  /** The person's own devices for which offers are sealed, this computer among them. */
  offerTo(): Promise<SealTarget[]>;
  /**
   * Another person's devices to which files may be sealed: none whose key has changed. Unless the person presses Send
   * at this moment, none that appeared later and wasn't acknowledged.
   */
  sealTo(
    userId: string,
    devices: readonly { id: string; publicKey: string; kind?: string }[],
    how: { pressed: boolean },
  ): Promise<SealTarget[]>;
  /** The newest entry of the person's own log that this computer has verified. */
  head(): TrustHead | null;
  /** One that came with a choice or a look of another own device. A log that doesn't hold it is trusted no more. */
  heardHead(head: TrustHead, deviceId: string): Promise<void>;
  /** Whether the person has unlocked that device for exactly this choice. A proof is good once. */
  unlockedFor(
    deviceId: string,
    proof: UvProof,
    choice: { askId: string; targetId: string; refs: readonly string[] },
  ): Promise<boolean>;
  /** Their log of devices; null for "local". */
  readonly chain: OwnChain | null;
  /** The person says at this computer that a device is theirs. Fails when it has another key than the one of this code. */
  confirm(deviceId: string, shownCode?: string): Promise<void>;
  /**
   * Takes devices out of the log by `remove`, and signs them out: others would go on sealing their files for them. What a
   * lost line leaves undone is done once it is back.
   */
  takeOut(deviceIds: readonly string[], remove: () => Promise<void>): Promise<void>;
}

/** What a part is to the others, and what it answers to windows. */
export type Part<Name extends Exclude<AgentPart, 'agent'> | 'search' | 'rules' | 'sending' | 'ownFiles'> =
  AgentCore[Name] & {
    calls?: Name extends AgentPart ? CallsOf<Name> : never;
    /** After all parts are there. */
    start?(): void | Promise<void>;
    /** The person signs out, or the program ends. */
    end?(): void | Promise<void>;
  };

/** Whatever a window sends as arguments has to be looked at. */
export type CallsOf<Name extends AgentPart> = {
  [Call in keyof AgentCalls[Name]]: AgentCalls[Name][Call] extends (...args: infer Args) => infer Answer
    ? (...args: Args) => Answer | Promise<Answer>
    : never;
};
