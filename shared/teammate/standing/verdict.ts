// What a person's standing rules say of one file that somebody asks for. The folder's own rule says who may ask at all, and
// nothing here widens that. A lock beats a hold, a hold beats whatever sends. What goes by itself needs a proof of each thing
// that its rule names; what is held needs only a hint.
import { cutPlural } from '../../asks/reader/kinds/plurals.ts';
import { fold } from '../../text/fold.ts';
import type { AskScope } from '../records/asks.ts';
import type { FolderRule } from '../records/folder-rule.ts';
import { type DecideInput, type HeldReason, ruleForPath, whyHeld } from '../rules/decide.ts';
import { grantCovers } from '../rules/grants.ts';
import { grantFamilyAllowed } from '../rules/reliable-family.ts';
import { contains, normalizeRulePath } from '../rules/rule-path.ts';
import type { EngineRule } from './engine-records.ts';
import { type HintedFile, saysPrivate, topicsHinted } from './file-topics.ts';
import { expandTopics, SENT_FAMILIES } from './topics.ts';

export interface RuledFile extends HintedFile {
  path: string;
  /** The kind of paper that it surely is, by `reliableFamily`. */
  family?: string | null | undefined;
  /** Only false says that it was read whole and holds nothing private. */
  isPrivate?: boolean;
  /** Something in it may be about one person. */
  isAboutPerson?: boolean | undefined;
  /** How sure it is that this is the file that was asked for. */
  confidence?: number;
  /** Somebody has sent it to this person: it was meant for them alone. */
  cameFromOthers?: boolean;
  detail?: { unread?: boolean; flagged?: boolean; close?: boolean };
}

export interface RuledAsk
  extends Pick<DecideInput, 'requesterId' | 'workspaceId' | 'self' | 'connectionId' | 'autoSendAllowed'> {
  scope: AskScope;
}

export interface RuledHere {
  deviceId: string;
  folders: readonly FolderRule[];
  rules: readonly EngineRule[];
}

/** What a folder's own switch sends is said to be sent by this one. */
export const FOLDER_SWITCH = 'folder';

export type RuleVerdict =
  /** The asker may not ask for it. */
  | { does: 'skip' }
  /** It never goes to the asker. */
  | { does: 'lock'; by: string }
  | { does: 'hold'; by: string }
  | { does: 'offer'; why: HeldReason }
  /** Each of these rules sends it, and would alone. */
  | { does: 'send'; by: readonly string[] };

export type JudgeFile = (file: RuledFile, ask: RuledAsk) => RuleVerdict;

/** Prepared once for many files. */
export function judgeBy({ deviceId, folders, rules }: RuledHere): JudgeFile {
  const inForce = rules.filter(({ enabled }) => enabled === true).map(prepared);
  const locks = inForce.filter(({ rule }) => rule.effect === 'lock');
  const holds = inForce.filter(({ rule }) => rule.effect === 'hold');
  const sends = inForce.filter(({ rule }) => rule.effect === 'auto');

  /** The files of one folder have the same rule. */
  const known = new Map<string, FolderRule | null>();
  function folderOf(path: string): FolderRule | null {
    const around = path.replace(/[^\\/]+$/, '');
    let folder = known.get(around);
    if (folder === undefined) known.set(around, (folder = ruleForPath(folders, path)));
    return folder;
  }

  return (file, ask) => {
    const folder = folderOf(file.path);
    const input = {
      ...ask,
      rule: folder,
      sensitive: file.isPrivate !== false || file.cameFromOthers !== false,
      confidence: file.confidence,
      detail: file.detail,
    } as DecideInput;
    const why = whyHeld(input);
    if (why === 'skip' || !folder) return { does: 'skip' };
    if (ask.self) return { does: 'offer', why: why ?? 'ask' };
    const seen = lookedAt(file);
    const lock = locks.find((one) => isStopped(one, seen, ask));
    if (lock) return { does: 'lock', by: lock.rule.id };
    const within = seen.path.slice(placed(folder.path).length);
    const hold =
      holds.find((one) => isStopped(one, seen, ask)) ??
      [...holds, ...locks].find((one) => liesInNamed(one, within, ask) || liesInCalled(one, seen.path, ask));
    if (hold) return { does: 'hold', by: hold.rule.id };
    if (ask.connectionId) return { does: 'offer', why: why ?? 'ask' };
    const situation = { ...ask, deviceId, folders, path: file.path, family: file.family } as Situation;
    const by = sends.filter((one) => isSent(one, seen, situation, folder)).map(({ rule }) => rule.id);
    if (why === null) by.unshift(FOLDER_SWITCH);
    if (by.length === 0) return { does: 'offer', why: why ?? 'ask' };
    if (saysPrivate(within) || isPrivatePaper(file)) return { does: 'offer', why: 'sensitive' };
    // A rule stands in for the folder's switch, and for nothing else that sending needs.
    const stillHeld = whyHeld({ ...input, rule: { ...folder, autoTeams: [ask.workspaceId!] } });
    return stillHeld === null ? { does: 'send', by } : { does: 'offer', why: stillHeld };
  };
}

/** A lab report is private by its nature, also where nothing in it gives that away. Of any other paper, a hint is enough. */
function isPrivatePaper({ papers = [], isAboutPerson }: RuledFile): boolean {
  return isAboutPerson === true || papers.some((family) => !grantFamilyAllowed(family));
}

interface Prepared {
  rule: EngineRule;
  topics: readonly string[];
  families: readonly string[];
  folders: readonly string[];
  keywords: readonly string[];
  /** The same in the singular. */
  single: readonly string[];
  /** The names of its folders, where it was said on another computer. */
  called: readonly string[];
  ids: readonly string[];
  closedTo: ReadonlyMap<string, readonly string[]>;
}

type Situation = NonNullable<Parameters<typeof grantCovers>[1]>;

interface Seen {
  file: RuledFile;
  path: string;
  /** Its words, as `spaced` writes them. */
  name: string;
  /** Worked out when a rule needs them. */
  single(): string;
  topics(): ReadonlySet<string>;
}

function prepared(rule: EngineRule): Prepared {
  const topics = expandTopics(rule.topics);
  const keywords = rule.keywords.map((word) => spaced(word).trim()).filter(Boolean);
  return {
    rule,
    topics,
    families: topics.flatMap((topic) => SENT_FAMILIES[topic] ?? []),
    folders: rule.folders.map(placed).filter(Boolean),
    keywords,
    single: keywords.map((words) => singular(` ${words} `)),
    called: rule.isFromElsewhere ? rule.folders.map((path) => nameIn(leafOf(path))) : [],
    ids: rule.scope.ids ?? rule.people,
    closedTo: new Map(Object.entries(rule.closedTo ?? {}).map(([path, teams]) => [placed(path), teams])),
  };
}

/** On Windows, letters of either case are one path. */
function placed(path: string): string {
  const normal = normalizeRulePath(path);
  return /^[A-Z]:\//.test(normal) ? normal.toLowerCase() : normal;
}

const leafOf = (path: string): string => placed(path).split('/').at(-1)!;

/** Some disks write an "ä" as two characters. */
const nameIn = (text: string): string => fold(text.normalize('NFC'));

/** Its words, with a blank on either side of each. */
function spaced(text: string): string {
  return ` ${nameIn(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;
}

/** "leases" is a word of "Lease 2026.pdf", and "lease" none of "Release notes.pdf". */
function hasWord(name: string, word: string): boolean {
  const one = word.length > 4 ? word.replace(/(?<!s)s$/, '') : word;
  return name.includes(` ${word} `) || name.includes(` ${one} `) || name.includes(` ${one}s `);
}

/** "stories" names "Story.docx", and "story" names "Stories.docx". */
function singular(spacedWords: string): string {
  return spacedWords.replace(/[^ ]+/g, (word) => cutPlural(word));
}

function lookedAt(file: RuledFile): Seen {
  let topics: ReadonlySet<string> | null = null;
  let single: string | null = null;
  const name = spaced(file.name);
  return {
    file,
    path: placed(file.path),
    name,
    single: () => (single ??= singular(name)),
    topics: () => (topics ??= topicsHinted(file)),
  };
}

/** Any one thing that a hold or a lock names is enough; without a name, it is about every file. */
function isStopped(
  { rule, topics, folders, keywords, single, ids }: Prepared,
  seen: Seen,
  ask: RuledAsk,
): boolean {
  if (!isAbout({ rule, ids }, ask)) return false;
  return (
    namesNothing(rule) ||
    folders.some((folder) => contains(folder, seen.path)) ||
    rule.fileTypes.includes(seen.file.kind ?? '') ||
    keywords.some((word) => seen.name.includes(word)) ||
    single.some((word) => seen.single().includes(word)) ||
    (topics.length > 0 && topics.some((topic) => seen.topics().has(topic)))
  );
}

/**
 * "Never send Falcon" is said of what lies in a folder called so, too. Its name is a hint only: the owner is asked, also where files
 * of that name never go.
 */
function liesInNamed(one: Prepared, within: string, ask: RuledAsk): boolean {
  if (one.keywords.length === 0 || !isAbout(one, ask)) return false;
  const folders = spaced(within.replace(/[^\\/]+$/, ''));
  return (
    one.keywords.some((word) => folders.includes(` ${word} `)) ||
    one.single.some((word) => singular(folders).includes(word))
  );
}

/** On another computer the person has kept back a folder of that name. Here it may be another one: they are asked. */
function liesInCalled(one: Prepared, path: string, ask: RuledAsk): boolean {
  if (one.called.length === 0 || !isAbout(one, ask)) return false;
  const folders = path.split('/').slice(0, -1);
  return folders.some((name) => one.called.includes(nameIn(name)));
}

/** The asker is one of those whom a hold or a lock is for. */
function isAbout({ rule, ids }: Pick<Prepared, 'rule' | 'ids'>, ask: RuledAsk): boolean {
  const { kind } = rule.scope;
  const firm = ask.connectionId;
  if (kind === 'firms') return Boolean(firm) && (ids.length === 0 || ids.includes(firm!));
  return kind === 'people' ? ids.includes(ask.requesterId ?? '') : kind === 'anyone' || !firm;
}

/** All that a rule names must be so. One that names nothing sends nothing. */
function isSent(one: Prepared, { file, path, name }: Seen, ask: Situation, folder: FolderRule): boolean {
  const { rule, families, folders, keywords, ids, closedTo } = one;
  if (rule.grant) return grantCovers(rule.grant as Parameters<typeof grantCovers>[0], ask);
  const { kind } = rule.scope;
  const isFor =
    (kind === 'people' && ids.includes(ask.requesterId)) || (kind === 'team' && ids.includes(ask.workspaceId));
  if (!isFor || namesNothing(rule)) return false;
  const own = placed(folder.path);
  const isOpen = (within: string) => !closedTo.get(within)?.includes(ask.workspaceId);
  return (
    (rule.topics.length === 0 || families.includes(file.family ?? '')) &&
    // A folder further in with a rule of its own speaks for itself.
    (rule.folders.length === 0 ||
      folders.some((within) => contains(within, path) && contains(own, within) && isOpen(within))) &&
    (rule.fileTypes.length === 0 || rule.fileTypes.includes(file.kind ?? '')) &&
    (rule.keywords.length === 0 || keywords.some((word) => hasWord(name, word)))
  );
}

function namesNothing({ topics, folders, fileTypes, keywords }: EngineRule): boolean {
  return [topics, folders, fileTypes, keywords].every((named) => named.length === 0);
}
