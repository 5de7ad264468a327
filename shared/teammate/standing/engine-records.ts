// Standing rules as the computer that keeps them tells of them, and what a window may ask of it: the verbs of "w3:rules:…".
// Such a computer may be of another version, so whoever reads a record takes a field of the wrong type for a missing one.

export const RULES_AREA = 'rules';

/** Told by the area whenever a rule, a held ask or a sent file may be another one. */
export const RULES_CHANGED = 'changed';

/**
 * "auto": such files go without asking. "hold": the owner is asked each time, whatever else would send them. "lock": they
 * never go.
 */
export type RuleEffect = 'auto' | 'hold' | 'lock';

export type RuleSource = 'said' | 'suggested' | 'onboarding' | 'starter' | 'remembered' | 'folder-switch';

export interface EngineScope {
  kind: 'anyone' | 'team' | 'people' | 'firms';
  /** People by their user id, firms by their connection. Of a team: the teams that there were when the rule was made. */
  ids?: string[];
}

export type GrantReceiver =
  { kind: 'person'; userId: string; workspaceId?: string } | { kind: 'team'; workspaceId: string };

/** A folder of one computer, given to one person or team. */
export interface EngineGrant {
  deviceId: string;
  folder: string;
  folderName?: string;
  to: GrantReceiver;
  toName?: string;
  /** Only this kind of paper. */
  family?: string | null;
  madeFrom?: string;
  /** The ask that led to it. */
  fromTargetId?: string;
}

/** As it is written; the computer adds the rest. */
export interface NewEngineRule {
  effect: RuleEffect;
  words: string;
  topics: string[];
  families: string[];
  /** Paths. */
  folders: string[];
  fileTypes: string[];
  /** Words of a file's name. */
  keywords: string[];
  people: string[];
  scope: EngineScope;
  source: RuleSource;
  /** Files a day, for "auto" alone. */
  dailyCap?: number;
}

export interface EngineRule extends NewEngineRule {
  id: string;
  enabled: boolean;
  createdAt: number;
  /** The folders that were closed last, to some of its people or to all: whoever takes that back has them in it again. */
  closed?: string[];
  /** By a folder's path, the teams that it was closed to. Shared with them again, it begins with "ask me first". */
  closedTo?: Record<string, string[]>;
  /** The path of the folder whose switch has made it. */
  folderSwitch?: string;
  /** How many files it is about, and of how many asks that was taken. */
  count?: number;
  asks?: number;
  grant?: EngineGrant;
  /** It lives on another computer of the person, which hasn't answered yet. */
  waits?: RuleWait;
  /** The other device of the person that has made it. */
  madeBy?: string;
  /** It keeps files back, and was said on another computer of the person, where its folders may lie elsewhere. */
  isFromElsewhere?: true;
  /** By a folder's path, what the person's other computers know it as: it got another name here. */
  calledElsewhere?: Record<string, string>;
}

export type RuleWait = 'start' | 'stop';

export interface EngineSample {
  ref: string;
  name: string;
  kind?: string;
  topic?: string;
  /** Who would get it. */
  to?: string;
  at?: number;
}

export interface EngineTick {
  scanned: number;
  total: number;
  matched: number;
  categories: { topic: string; count: number }[];
  samples: EngineSample[];
  done: boolean;
  /** The asks of the last days that were tried. */
  asksLookedAt?: number;
  files?: number;
}

export type SuggestionKind = 'loosen' | 'make-rule' | 'tighten' | 'starter';

export interface EngineSuggestion {
  id: string;
  kind: SuggestionKind;
  at: number;
  rules: (NewEngineRule & { count?: number })[];
  evidence: {
    personId?: string;
    times?: number;
    /** A path. */
    folder?: string;
    files?: number;
    /** So many private papers of each kind. */
    kinds?: Record<string, number>;
  };
  applied?: boolean;
}

interface RuledAsk {
  targetId: string;
  askId: string;
  ruleId: string;
  at: number;
  requesterId: string;
  requester: string;
  ruleWords: string;
  title: string;
}

export interface EngineHeldAsk extends RuledAsk {
  /** The file that is kept. */
  ref: string;
  topic?: string;
  /** Something private was found in it. */
  isPrivate?: true;
  state: 'held' | 'sent' | 'declined';
}

export interface EngineSentFile extends RuledAsk {
  /** It is on the asker's device: nothing takes it back. */
  downloaded: boolean;
  state: 'sent' | 'withdrawn' | 'stopped' | 'wrong';
}

/** Counts of today. */
export interface EngineActivity {
  autoSent: number;
  held: number;
  askedYou: number;
}

/** "waiting": the rule lives on another computer, which hasn't answered yet. */
export type StopReach = 'here' | 'waiting';

export type SuggestionAnswer = 'yes' | 'not-now' | 'undo';

export interface NewGrant extends EngineGrant {
  words?: string;
  dailyCap?: number;
}

export interface RulePatch {
  enabled?: boolean;
  dailyCap?: number;
  /** What it says from now on. */
  rule?: NewEngineRule;
  /** The team to which a folder was closed, which was taken back: what the rule lost by that comes back. */
  reopenedTo?: string;
}

/** Each takes one argument. A computer that doesn't know one fails with "UNKNOWN_VERB". */
export interface RulesVerbs {
  /** `added` has the ids of those that are in force by it: one that was there already is only turned on. */
  add(said: { rules: NewEngineRule[]; words: string; source: RuleSource }): {
    rules: EngineRule[];
    added: string[];
  };
  /** The newest first. */
  list(): EngineRule[];
  /** Null when there is no such rule. */
  update(change: { id: string; patch: RulePatch }): EngineRule | null;
  remove(rule: { id: string }): void;
  restore(rule: { id: string }): void;
  /** Does a little of the work at each call with the same `previewId`, until it answers `done`. */
  preview(rule: { previewId: string; rule: NewEngineRule }): EngineTick;
  suggestions(): EngineSuggestion[];
  answer(answered: { id: string; answer: SuggestionAnswer }): void;
  held(): EngineHeldAsk[];
  sent(): EngineSentFile[];
  /** With a `ref`, it fails once another file is kept there than that one. */
  'send-anyway'(held: { targetId: string; ref?: string }): void;
  'not-now'(held: { targetId: string }): void;
  /** Once it has answered "here", no further byte goes by this rule. */
  stop(rule: { id: string; targetId?: string }): { reach: StopReach };
  /** False when the file is there already. */
  withdraw(sent: { targetId: string }): boolean;
  /** It shouldn't have gone: its rule is turned off. */
  wrong(sent: { targetId: string }): void;
  activity(): EngineActivity;
  /** The grant that there is already, turned on again, or a new one. */
  remember(grant: NewGrant): EngineRule;
}
