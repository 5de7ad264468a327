// A standing rule as it was read from a person's words, before anybody keeps it, and the names that reading needs.

/** auto: files go without asking. hold: their owner is always asked. lock: they never go. */
export type RuleEffect = 'auto' | 'hold' | 'lock';

/** Names stand in the order of the ids. A name whose id is empty is one that no single person is known by. */
export type RuleWho =
  { kind: 'anyone' } | { kind: 'team' } | { kind: 'people' | 'firm'; ids: string[]; names: string[] };

/** Four empty lists mean any file. */
export interface RuleWhat {
  topics: string[];
  /** By the names that the person sees. */
  folders: string[];
  kinds: string[];
  /** Words that a file's title contains. */
  keywords: string[];
}

/** What must be settled before a draft can be kept. */
export type OpenQuestion = 'what' | 'who' | 'limit';

export interface RuleDraft {
  /** All that was typed. */
  words: string;
  effect: RuleEffect;
  who: RuleWho;
  what: RuleWhat;
  /** auto: so many files in one day. */
  dailyCap?: number;
  /** Exactly for lock. */
  hard: boolean;
  /** auto: private topics that were taken out of `what`. They come back with another effect. */
  dropped?: string[];
  /** A lock was asked for, but what it covers can't be told for certain. */
  lockAsked?: true;
  /** What the reader left open. "now-or-rule": perhaps a file is asked for now. */
  unsure?: OpenQuestion | 'now-or-rule';
}

export interface RuleReading {
  isRule: boolean;
  /** Empty when it is no rule. */
  drafts: RuleDraft[];
}

export interface Named {
  id: string;
  name: string;
  /** Where others have the very same name: a computer that only this one has. */
  computer?: string;
}

export interface FolderPath {
  name: string;
  path: string;
  /** The names of the teams that may ask for it. */
  teams: string[];
  mode: string;
}

export interface RuleContext {
  /** All teammates but the person. */
  people?: readonly Named[];
  /** Those who have left, or are in another team: kept rules name them, and nobody makes a new one for them. */
  others?: readonly Named[];
  firms?: readonly Named[];
  folders?: readonly string[];
  folderPaths?: readonly FolderPath[];
  teams?: readonly string[];
  /** How many teams have other members. */
  sharedTeams?: number;
  /** Whom "you" means where the words are said. */
  you?: RuleWho;
  /** They are said to one of several teams, and a rule for the team is for all of them. */
  isToOneTeam?: boolean;
}
