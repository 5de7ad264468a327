// Finds what an ask wants in the folders whose rules let the asker ask, and judges it: what is offered to the person, and
// what may go by itself.
import { access } from 'node:fs/promises';
import { CONNECT_RE } from '#shared/asks/request/items.ts';
import { confidentCut } from '#shared/asks/results/cut.ts';
import { TEAMMATE_LIMITS } from '#shared/crypto/teammate-limits.ts';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import type {
  FieldAsk,
  OfferCandidate,
  OfferPlaintext,
  SentBefore,
  WholeSummary,
} from '#shared/teammate/records/offers.ts';
import { decide, type HeldReason, ruleForPath } from '#shared/teammate/rules/decide.ts';
import { contains, normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';
import type { RuledAsk, RuledFile, RuleVerdict } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FoundFile } from '../agent-core.ts';
import { ruledAsk } from '../rules/ask-journal.ts';
import { rememberHint } from '../rules/remember-hint.ts';
import { ruledFile } from '../rules/ruled-file.ts';
import { placesOf } from '../search/index-words.ts';
import type { UnderstoodAsk } from '../search/understood-ask.ts';
import type { OfferedFile } from './offered-lists.ts';

export interface Found {
  offer: OfferPlaintext;
  files: Record<string, OfferedFile>;
  /** The refs of the whole set, where it was counted. */
  whole?: string[];
  /** Who asks, as the rules look at it. */
  asker: RuledAsk;
  /** What the rules say of the file that fits best. */
  best: JudgedFile | null;
  /** What may go without a press, and the rules that would send all of it. */
  goes: { files: JudgedFile[]; by: readonly string[] } | null;
}

export interface JudgedFile {
  ref: string;
  file: RuledFile;
  verdict: RuleVerdict;
}

interface JudgedRow {
  file: FoundFile;
  ruled: RuledFile;
  verdict: RuleVerdict;
}

export interface Asked {
  ask: ReceivedAsk;
  /** Added when somebody asked to look again. */
  words: string;
  rev: number;
  autoSendAllowed: boolean;
}

const FEW = 12;
const MANY = 100;
/** From there on, the first row is surely an answer, and only those that fit as well stand beside it. */
const SURE = 0.6;
const MOST_COUNTED = 500;
/** From there on, a file is a part of the set that was asked for. */
const IN_SET = 0.5;
/** A file is no part of the set where others fit far better: a coffee shop's invoice is no electricity bill. */
const BESIDE_BEST = 0.58;
/** Reasons that the owner is told: those of the file itself. */
const OF_FILE: ReadonlySet<HeldReason> = new Set(['unread', 'sensitive', 'close-call', 'unsure']);
/** Reasons that the owner is told: those of the file's folder. */
const OF_FOLDER: ReadonlySet<HeldReason> = new Set(['legacy', 'admin-off']);

export async function makeOffer(core: AgentCore, { ask, words, rev, autoSendAllowed }: Asked): Promise<Found> {
  const startedAt = performance.now();
  const { search, person, settings, device } = core;
  await core.folders.followMoved();
  const rules = core.folders.list();
  const self = ask.requester.userId === person.userId;
  const asker = ruledAsk(core, ask, autoSendAllowed);
  const isAway = self && settings.ownReach === 'off';
  const folders = isAway ? [] : rules.filter((rule) => decide({ ...asker, rule }) !== 'skip');
  const text = words ? `${ask.text} ${words}` : ask.text;
  const reading = await search.understand(text, ask.createdAt);
  const isSet = reading.shape === 'set';
  const limit = isSet ? MOST_COUNTED : FEW;
  const people = { asker: ask.requester.displayName, asked: person.displayName };
  const [found, values] = folders.length
    ? await Promise.all([
        search.find(reading, { folders, limit, people }),
        search.findValues(reading, { folders, people }),
      ])
    : [[], null];
  const seen = new Set<string>();
  const rows = [...(values?.files ?? []), ...found].filter(({ ref }) => !seen.has(ref) && seen.add(ref));
  const judged = rows.flatMap((file) => {
    const ruled = ruledFile(core, file);
    const verdict = core.rules.judge(ruled, asker);
    return verdict.does === 'skip' || verdict.does === 'lock' ? [] : [{ file, ruled, verdict }];
  });
  const shown = judged.slice(0, values ? Math.max(FEW, values.files.length) : cutFor(filesOf(judged), reading));
  const most = Math.max(0, ...judged.map(({ file }) => file.score ?? 0));
  const set = isSet ? (shown.length < MANY ? shown : judged).filter(({ file }) => isOfSet(file, most)) : [];
  const hasAll = (reading.parts ?? []).every((_, part) => set.some(({ file }) => file.part === part));
  const whole = reading.wantsAll && hasAll && set.length > 1 ? wholeOf(set) : null;
  const [best] = judged;
  const held = best ? whyHeldBack(best) : null;
  // Each thing of a list has files of its own: a yes to one of them alone would end the ask.
  const isList = new Set(shown.flatMap(({ file }) => file.part ?? [])).size > 1;
  // Words that were added for a new look aren't the asker's.
  const { parts: named } = words && isList ? await search.understand(ask.text, ask.createdAt) : reading;
  const items = named?.length === reading.parts?.length ? named : undefined;
  const answers = values?.answers
    .filter(({ ref }) => shown.some(({ file }) => file.ref === ref))
    // A private value that somebody else wants is never chosen in advance.
    .map((answer) => (self ? answer : { ...answer, requesterKnown: true as const }));
  const offer: OfferPlaintext = {
    v: 1,
    askId: ask.id,
    targetId: ask.target.id,
    agentDeviceId: device.id,
    candidates: shown.map(({ file, ruled, verdict }, at) => {
      const remember =
        at < FEW ? rememberHint(ruled, { asker, verdict, rule: ruleForPath(rules, file.path) }) : null;
      const isInSet = set.some((one) => one.file === file);
      const isKept = verdict.does === 'hold';
      const listed = isList ? reading.parts?.[file.part!] : undefined;
      const isCounted = !whole || whole.refs.includes(file.ref);
      const sent = self ? null : sentBefore(core, file, asker.requesterId!);
      return {
        ...candidateOf(file, { reading, isInSet, isKept, isCounted, listed }),
        ...(sent && { sent }),
        ...(remember && { remember }),
      };
    }),
    ...(values?.fieldAsk && { fieldAsk: await withFishing(core, ask, values.fieldAsk), answers: answers! }),
    // Of one file that is wanted, whoever decides sees the best one chosen; "single" would say that none is.
    ...(judged.length === 0 ? { decision: 'none' } : (isList || set.length > 1) && { decision: 'set' }),
    ...(held && { held }),
    rev,
    rulesGen: 0,
    ...(whole && { whole: whole.summary }),
    tookMs: Math.round(performance.now() - startedAt),
  };
  const files = Object.fromEntries(
    judged.map(({ file }) => [file.ref, offered(file, items?.[file.part!]?.text)]),
  );
  const judgedFile = ({ file, ruled, verdict }: JudgedRow): JudgedFile => ({
    ref: file.ref,
    file: ruled,
    verdict,
  });
  const going = values || !hasAll ? [] : isSet ? set : judged.slice(0, 1);
  return {
    offer,
    files,
    ...(whole && { whole: whole.refs }),
    asker,
    best: best ? judgedFile(best) : null,
    goes: await goesBy(rules, going.map(judgedFile)),
  };
}

/** Tells how many numbers the same person has asked for lately, this one among them. */
async function withFishing(core: AgentCore, ask: ReceivedAsk, fieldAsk: FieldAsk): Promise<FieldAsk> {
  if (ask.requester.userId === core.person.userId) return fieldAsk;
  return { ...fieldAsk, fishing: await core.rules.journal.noteValueAsk(ask) };
}

/** The last time that the asker got this file. */
function sentBefore({ ownFiles }: AgentCore, { path, sha256 }: FoundFile, to: string): SentBefore | null {
  const sends = ownFiles.sent.prints().filter((one) => one.path === path && one.toUserId === to);
  const last = sends.at(-1);
  if (!last) return null;
  const same = last.sha256 === sha256;
  return { to, same, text: '', at: last.at, times: sends.length, ...(!same && { changed: true }) };
}

/** "look": a rule keeps the file back, or it may be private, so that its owner has to see which one it is before it goes. */
function whyHeldBack({ ruled, verdict }: JudgedRow): HeldReason | 'look' | null {
  const why = verdict.does === 'offer' ? verdict.why : null;
  if (why && OF_FILE.has(why)) return why;
  if (verdict.does === 'hold' || ruled.isPrivate) return 'look';
  return why && OF_FOLDER.has(why) ? why : null;
}

/** Several files go together, by one rule, or not at all. */
async function goesBy(rules: readonly FolderRule[], files: JudgedFile[]): Promise<Found['goes']> {
  const senders = files.map(({ verdict }) => (verdict.does === 'send' ? verdict.by : []));
  const by = (senders[0] ?? []).filter((id) => senders.every((one) => one.includes(id)));
  if (by.length === 0) return null;
  const folders = new Set(files.map(({ file }) => ruleForPath(rules, file.path)!));
  for (const folder of folders) if (await isUnsettled(rules, folder)) return null;
  return { files, by };
}

const filesOf = (rows: readonly JudgedRow[]) => rows.map(({ file }) => file);

/** How many rows are worth a look. */
export function cutFor(files: readonly FoundFile[], { breadth, shape, parts }: UnderstoodAsk): number {
  const isSet = shape === 'set';
  // The files of a list have little in common.
  if (parts) return Math.min(files.length, FEW);
  const { shown } = confidentCut(files, {
    breadth: isSet ? 'many' : breadth,
    topSure: isSet || (files[0]?.p ?? 0) >= SURE,
    anywhere: isSet,
  });
  return Math.min(shown, isSet ? MANY : FEW);
}

/** What belongs to a set, no more than as many as were asked for. `most` is the best one's score. */
function isOfSet({ score = 0, p = 0 }: FoundFile, most: number): boolean {
  // `p` is the score, or no more than half of it.
  return score >= Math.max(IN_SET, most * BESIDE_BEST) && p > score * 0.75;
}

/**
 * A folder inside this one has a rule of its own, and isn't where it was: its files may have been moved, and have this
 * wider rule now.
 */
async function isUnsettled(rules: readonly FolderRule[], { path }: FolderRule): Promise<boolean> {
  const outer = normalizeRulePath(path);
  const within = rules.filter((rule) => {
    const inner = normalizeRulePath(rule.path);
    return inner !== outer && contains(outer, inner);
  });
  const found = await Promise.all(
    within.map((rule) =>
      access(rule.path).then(
        () => true,
        () => false,
      ),
    ),
  );
  return found.includes(false);
}

interface CandidateFacts {
  reading: UnderstoodAsk;
  isInSet: boolean;
  isKept: boolean;
  /** Where all of a set goes at once, it goes, too. */
  isCounted: boolean;
  /** The thing of a list that it was found for. */
  listed: UnderstoodAsk | undefined;
}

function candidateOf(
  file: FoundFile,
  { reading, isInSet, isKept, isCounted, listed }: CandidateFacts,
): OfferCandidate {
  const { sha256, snippet, why = [], ...row } = file;
  const terms = why.flatMap((one) => one.terms ?? []);
  const most = TEAMMATE_LIMITS.highlightsMax;
  const name = placesOf(terms, row.name, most);
  const inSnippet = snippet ? placesOf(terms, snippet, most) : [];
  const { ref, folder, kind, sizeBytes, modifiedAt, score, sensitive, checks, partial, durS } = row;
  const isPart = isInSet && reading.shape === 'set';
  return {
    ref,
    name: row.name,
    ...(folder && { folder }),
    ...(kind && { kind }),
    ...(sizeBytes !== undefined && { sizeBytes }),
    ...(modifiedAt && { modifiedAt }),
    ...(sha256 && { sha256 }),
    ...(snippet && { snippet }),
    ...((name.length > 0 || inSnippet.length > 0) && {
      hl: { ...(name.length > 0 && { name }), ...(inSnippet.length > 0 && { snippet: inSnippet }) },
    }),
    ...(why.length > 0 && { why }),
    ...(checks && { checks }),
    ...(score !== undefined && { score }),
    ...(sensitive && { sensitive }),
    ...(partial && { partial: true as const }),
    ...(durS !== undefined && { durS }),
    ...((isPart || listed) && { role: 'item' }),
    ...(listed && wantsOne(listed) && { group: String(file.part) }),
    ...(isPart && isCounted && !isKept && !sensitive && !checks && !partial && { preselect: true }),
  };
}

/** "Identity card and credit report" may be two things, of which only one was known. */
function wantsOne({ text, shape, breadth }: UnderstoodAsk): boolean {
  return shape !== 'set' && breadth !== 'many' && text.search(CONNECT_RE) < 0;
}

function offered(file: FoundFile, item?: string): OfferedFile {
  const { path, kind, sizeBytes = 0, modifiedAt = '', sha256, papers, sensitive } = file;
  const known = { ...(papers && { papers }), ...(sensitive && { sensitive }), ...(item && { item }) };
  return { path, kind, sizeBytes, modifiedAt, sha256, isPrivate: Boolean(sensitive?.length), ...known };
}

/** Of the whole set goes only what was read, holds nothing private and is kept back by no rule. */
function wholeOf(set: readonly JudgedRow[]): { summary: WholeSummary; refs: string[] } | null {
  const isHeld = ({ file, verdict }: JudgedRow) => Boolean(file.sensitive?.length) || verdict.does === 'hold';
  const held = set.filter(isHeld).length;
  const free = set
    .filter((row) => !isHeld(row) && !row.file.isUnread && !row.file.checks)
    .map(({ file }) => file);
  if (free.length < 2) return null;
  return {
    summary: {
      count: free.length,
      bytes: free.reduce((sum, { sizeBytes = 0 }) => sum + sizeBytes, 0),
      names: free.slice(0, 3).map(({ name }) => name),
      possible: set.length - held - free.length,
      held,
    },
    refs: free.map(({ ref }) => ref),
  };
}
