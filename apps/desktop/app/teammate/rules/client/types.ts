// Standing rules as the screens know them, and the one object through which they reach whatever keeps the rules.
import type {
  GrantReceiver,
  RuleSource,
  RuleWait,
  StopReach,
  SuggestionAnswer,
  SuggestionKind,
} from '#shared/teammate/standing/engine-records.ts';
import type { RuleContext, RuleDraft, RuleReading } from '../reading/rule-draft.ts';

export interface StandingRule extends Omit<RuleDraft, 'dropped' | 'lockAsked' | 'unsure'> {
  id: string;
  /** In force. */
  on: boolean;
  origin: RuleSource;
  /** Milliseconds since 1970; 0 when it isn't known. */
  createdAt: number;
  /** Only of one that a folder's switch has made. */
  folderName?: string;
  /** How many files it is about; with `asks`, how many of so many asks. */
  count?: number;
  asks?: number;
  grant?: RuleGrant;
  /** Of a rule for the team: the teams that there were when it was made. */
  teamIds?: string[];
  /** By a folder's path, the teams that it was closed to: they ask first, also once it is shared with them again. */
  closedTo?: Record<string, string[]>;
  /** It lives on another computer of the person, which hasn't answered yet: it isn't in force, or isn't stopped. */
  waits?: RuleWait;
}

/** A folder that one person or one team gets without asking. */
export interface RuleGrant {
  deviceId: string;
  /** Its path on that computer. */
  folder: string;
  folderName: string;
  to: GrantReceiver;
  toName?: string;
  /** Only this kind of paper. */
  family?: string;
  madeFrom: 'card' | 'said' | 'suggested';
  fromTargetId?: string;
}

/** What `remember` makes a grant of. */
export interface GrantInput {
  /** Absent: the computer that keeps the rules. */
  deviceId?: string;
  folder: string;
  folderName?: string;
  to: GrantReceiver;
  toName?: string;
  /** Null for every file of the folder, also those that come later. */
  family: string | null;
  madeFrom: RuleGrant['madeFrom'];
  fromTargetId?: string;
  words?: string;
  dailyCap?: number;
}

export interface RuleSuggestion {
  id: string;
  kind: SuggestionKind;
  at: number;
  /** That of its first line. */
  draft: RuleDraft;
  evidence: {
    times?: number;
    /** Names. */
    person?: string;
    folder?: string;
    files?: number;
    /** Of a starter: so many private papers of each kind. */
    kinds?: Record<string, number>;
  };
  /** Of a starter. */
  lines?: (RuleDraft & { count: number })[];
  /** Its rule was tightened already. */
  applied?: boolean;
}

/** How far a preview over the person's files and asks has come. */
export interface PreviewTick {
  scanned: number;
  total: number;
  matched: number;
  /** By a known topic, or "other". */
  categories: { topic: string; count: number }[];
  samples: PreviewSample[];
  done: boolean;
  asksLookedAt?: number;
  files?: number;
}

export interface PreviewSample {
  /** The file's ref. */
  id: string;
  title: string;
  kind: string;
  topic?: string;
  /** Who would get it: the id, and the name where it is known. */
  toId?: string;
  to?: string;
  at?: number;
}

interface RuledAsk {
  targetId: string;
  askId: string;
  at: number;
  /** A name. */
  requester: string;
  requesterId: string;
  ruleId: string;
  ruleWords: string;
  title: string;
}

/** A rule has kept it for the owner. */
export interface HeldAsk extends RuledAsk {
  /** The file's; older programs don't tell it. */
  ref?: string;
  topic?: string;
  isPrivate?: true;
  state: 'held' | 'sent' | 'declined';
}

/** A rule has sent it. */
export interface AutoSend extends RuledAsk {
  downloaded: boolean;
  state: 'sent' | 'withdrawn' | 'stopped' | 'wrong';
}

/** Counts of today. */
export interface RulesActivity {
  autoSent: number;
  held: number;
  askedYou: number;
}

export interface RulesSnapshot {
  /** A read has finished, or nothing has answered. */
  ready: boolean;
  /** Something that keeps rules answers. */
  available: boolean;
  rules: StandingRule[];
  suggestions: RuleSuggestion[];
  held: HeldAsk[];
  auto: AutoSend[];
  activity: RulesActivity;
}

export interface RulesClient {
  /** "none" keeps nothing. */
  readonly kind: 'none' | 'engine' | 'sample';
  parse(text: string, ctx: RuleContext): Promise<RuleReading>;
  preview(draft: RuleDraft): AsyncIterable<PreviewTick>;
  list(): Promise<StandingRule[]>;
  /** Fails with "OPEN_QUESTION" for a draft that leaves something to be settled. */
  save(drafts: readonly RuleDraft[], origin: RuleSource): Promise<StandingRule[]>;
  /** Null when there is no such rule. With `reopenedTo`, what it lost when a folder was closed to that team comes back. */
  update(
    ruleId: string,
    patch: { on?: boolean; dailyCap?: number; draft?: RuleDraft; reopenedTo?: string },
  ): Promise<StandingRule | null>;
  remove(ruleId: string): Promise<void>;
  /** Puts a removed one back. */
  restore(ruleId: string): Promise<void>;
  suggestions(): Promise<RuleSuggestion[]>;
  answer(suggestionId: string, answer: SuggestionAnswer): Promise<void>;
  held(): Promise<HeldAsk[]>;
  autoSent(): Promise<AutoSend[]>;
  /** That file, and no other that is kept there by now. */
  sendAnyway(targetId: string, ref?: string): Promise<void>;
  notNow(targetId: string): Promise<void>;
  /** Once it answers "here", nothing more goes by this rule. */
  stopRule(ruleId: string, targetId?: string): Promise<StopReach>;
  /** False when the file is there already. */
  withdraw(targetId: string): Promise<boolean>;
  wrong(targetId: string): Promise<void>;
  activity(): Promise<RulesActivity>;
  subscribe(hear: () => void): () => void;
  /** Absent where no grants can be made. */
  remember?(input: GrantInput): Promise<StandingRule | null>;
}
