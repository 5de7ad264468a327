// Ranks the indexed files for an ask: by the words that it names them with, and by all else that it says of them.
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { extensionOf } from '#shared/files/file-kind.ts';
import type { FoundFile } from '../agent-core.ts';
import { inOrder, isFirst, measure, timeOf } from './asked-order.ts';
import { isMadeThen, isOfDays, OTHER_DAY, timeFacts } from './asked-time.ts';
import type { FileIndex, IndexedFile, Measured } from './file-index.ts';
import { type RowFacts, rowOf } from './found-row.ts';
import { placesOf, wordsOf } from './index-words.ts';
import { sharesOf } from './matching-words.ts';
import { fitOf, fromSource, isWithin, leftOutTest, MEDIA, wantedKinds } from './narrowed.ts';
import { byNames } from './spelled-names.ts';
import { plainTitle, type UnderstoodAsk } from './understood-ask.ts';
import { findInFolder } from './whole-folder.ts';
import { type AskPeople, wantedPerson } from './whose-paper.ts';

export interface FindOptions {
  /** The shared folders in which may be looked. */
  roots: readonly string[];
  limit: number;
  /** Who asks whom: "my payslip" is somebody's. */
  people?: AskPeople;
  /** They are still typing: the last word may go on. */
  isTyped?: boolean;
  /** The person looks for themself: nothing leaves. */
  isOwn?: boolean;
}

/** Up to it, a file has too little of what was asked for to be shown. */
const LEAST_SCORE = 0.2;
/** The same for people who look for one file of their own, where nothing better is there: it speaks of what they named. */
const LEAST_MENTION = 0.05;
/** Files that are nearly as good as the best one. */
const NEAR = 0.85;
/** Of a large set, most rows are only counted. */
export const MOST_EXPLAINED = 100;
/** Nothing but its format or its time is known of it. */
const UNNAMED = 0.6;
/** The same, and it is called what the ask calls its kind: "the notes from November" */
const CALLED_BY_KIND = 0.8;
/** What the ask says besides can't be told from it. */
const UNSEEN = 0.4;
/** "Report.docx" was typed, and it is "Report.pdf". */
const OTHER_ENDING = 0.6;
/** It lies in no folder of the name that the ask says: it may be looked at, and isn't chosen with those that do. */
const ELSEWHERE = 0.49;
const HEAD_CHARS = 600;
const LEAST_LOOKED_AT = 200;

export function findFiles(index: FileIndex, ask: UnderstoodAsk, options: FindOptions): FoundFile[] {
  const { parts, folder } = ask;
  const inFolder = folder ? findInFolder(index, folder, options) : null;
  if (inFolder) return inFolder;
  // What only speaks of a thing doesn't stand for it in a list.
  return parts ? findEach(index, parts, { ...options, isOwn: false }) : findOne(index, ask, options);
}

/** The things of a list, each with its own best files, the first of each first. */
function findEach(index: FileIndex, parts: readonly UnderstoodAsk[], options: FindOptions): FoundFile[] {
  const found = parts.map((ask, part) => findOne(index, ask, options).map((file) => ({ ...file, part })));
  const most = Math.max(...found.map(({ length }) => length));
  const rows = Array.from({ length: most }, (_, at) => found.flatMap((list) => list[at] ?? [])).flat();
  const seen = new Set<string>();
  return rows.filter(({ ref }) => !seen.has(ref) && seen.add(ref)).slice(0, options.limit);
}

function findOne(index: FileIndex, ask: UnderstoodAsk, options: FindOptions): FoundFile[] {
  const { limit, people } = options;
  const candidates = candidatesFor(index, ask, options);
  const measured = index.measured();
  const isLeftOut = leftOutTest(ask);
  const headOf = (file: IndexedFile) => () => index.textOf(file.id, HEAD_CHARS);
  const files = index
    .byId([...candidates.keys()])
    .filter((file) => !isLeftOut(file, measured.get(file.id)!.device, headOf(file)));
  const wanted = wantedPerson(
    ask,
    files.flatMap(({ paper }) => paper?.holders ?? []),
    people,
  );
  const kindWords = kindWordsOf(ask);
  const ofDays = isOfDays(ask.times);
  const isElsewhere = elsewhereTest(ask, files);
  const ranked = files
    .map((file): RowFacts => {
      const isCalledSo = kindWords.length > 0 && placesOf(kindWords, file.name, 1).length > 0;
      const share = isCalledSo ? CALLED_BY_KIND : candidates.get(file.id)!;
      const { factor, time, ...fits } = fitOf(ask, {
        file,
        measured: measured.get(file.id)!,
        wanted,
        head: headOf(file),
      });
      const isOther = ask.ending !== null && extensionOf(file.name) !== ask.ending;
      const named =
        (isCalled(file.name, ask) ? 1 : isOther ? share * OTHER_ENDING : share) *
        factor *
        (isElsewhere(file) ? ELSEWHERE : 1);
      const score = named * time;
      // The invoice of another day isn't meant, however well its words fit.
      const isOtherDay = ofDays && time <= OTHER_DAY;
      return { file, measured: measured.get(file.id)!, share: isOtherDay ? score : named, score, fits };
    })
    .filter(({ score }) => score > LEAST_MENTION)
    .sort((a, b) => b.score - a.score || timeOf(b.file, b.measured) - timeOf(a.file, a.measured));
  const good = ranked.filter(({ score }) => score > LEAST_SCORE);
  // Several may be sent together, and nobody looks at each.
  const isOne = !ask.wantsAll && ask.breadth !== 'many';
  const shown = good.length === 0 && options.isOwn && isOne ? ranked : good;
  const rows = inOrder(byNames(index, ask.text, withoutCopies(shown)), ask.asked.order, ask.wantsLatest);
  return rows.slice(0, limit).map((row, at) => ({
    ...(at < MOST_EXPLAINED ? rowOf(index, row, ask.words, ask.families) : rowOf(index, row, [])),
    p: surenessOf(rows, at, ask),
  }));
}

/** Its name is all that was typed. */
function isCalled(name: string, { title, ending }: UnderstoodAsk): boolean {
  if (title === '' || (ending && extensionOf(name) !== ending)) return false;
  return plainTitle(name.replace(/\.\w{1,8}$/, '')) === title;
}

/**
 * Of an ask for what lies in a folder, whether a file lies in another one: an exhibit that speaks of Weber isn't of Weber's
 * binder.
 */
function elsewhereTest(
  { words, inFolder, timeSaid }: UnderstoodAsk,
  files: readonly IndexedFile[],
): (file: IndexedFile) => boolean {
  if (!inFolder) return () => false;
  // "Taxes 2025" lies beside "Taxes 2024".
  const names = [...words, ...wordsOf(timeSaid ?? '')];
  const said = new Map<string, number>();
  for (const { folder } of files) {
    if (!said.has(folder))
      said.set(folder, names.filter((word) => placesOf([word], folder, 1).length > 0).length);
  }
  const most = Math.max(0, ...said.values());
  if (inFolder === 'maybe' && most < words.length) return () => false;
  return ({ folder }) => said.get(folder)! < Math.max(most, 1);
}

/** The files that may be meant, with their share of what the ask names. */
function candidatesFor(
  index: FileIndex,
  ask: UnderstoodAsk,
  { roots, limit, isTyped }: FindOptions,
): Map<number, number> {
  const { words, literals, times, asked } = ask;
  const all = index.measured();
  const kinds = wantedKinds(ask);
  const { filters, money } = asked.constraints;
  const isNamed = words.length > 0 || literals.length > 0 || ask.states.length > 0;
  const narrows = kinds.length > 0 || times.length > 0 || filters.length > 0 || money.length > 0;
  const source = fromSource(index, ask);
  // "About us" has nothing but small words, and is what a file is called.
  if (!isNamed && !narrows && !asked.order.sort && !source) return calledSo(index, ask, roots);
  // "The ones from WhatsApp"
  const isOnlySource = source !== null && !isNamed && !narrows;
  const shares = isNamed ? sharesOf(index, ask, isTyped ? wordsOf(ask.text).at(-1) : undefined) : null;
  // Nobody's photos say who is in them: those of the time, or from the device, are offered for a look.
  const isPicked = kinds.some((kind) => MEDIA.has(kind)) && (times.length > 0 || hasSource(ask));
  const isSeen = [...(shares?.keys() ?? [])].some((id) => kinds.includes(all.get(id)!.kind));
  const named = isSeen || !isPicked ? shares : null;
  const unnamed = shares || ask.ending ? UNSEEN : UNNAMED;
  // Nothing but small words: there may be many files of that kind, and only one of that name.
  const called = !shares && ask.ending ? index.placed((place) => isCalled(place.split('/').at(-1)!, ask)) : [];
  const inRoots = new Set(roots);
  // "The film script" has nothing but kinds, and is what a file is called.
  const isOfKinds = !isNamed && ask.kindWords.length > 1;
  const titled = isOfKinds
    ? havingAll(index, ask.kindWords).filter((id) => inRoots.has(all.get(id)!.root))
    : [];
  if (titled.length > 0) return new Map(titled.map((id) => [id, 1]));
  const fits = fitTest(index, ask, kinds, source);
  const place = placeTest(ask);
  const found: { id: number; share: number; rank: number; place: number }[] = [];
  for (const id of called.length > 0 ? called : (named?.keys() ?? all.keys())) {
    const file = all.get(id);
    if (!file || !inRoots.has(file.root) || (isOnlySource && !source.has(id))) continue;
    if (!named && kinds.length > 0 && !kinds.includes(file.kind)) continue;
    const fit = fits(file);
    const share = named?.get(id) ?? unnamed;
    if (fit > 0) found.push({ id, share, rank: share * fit, place: place(file) });
  }
  found.sort((a, b) => b.rank - a.rank || b.place - a.place);
  return new Map(found.slice(0, Math.max(limit * 2, LEAST_LOOKED_AT)).map(({ id, share }) => [id, share]));
}

/** The files whose names have all of these words. */
function havingAll(index: FileIndex, words: readonly string[]): number[] {
  const [first, ...others] = words.map((word) => new Set(index.havingJust([word], 'name')));
  return first ? [...others.reduce((left, ids) => left.intersection(ids), first)] : [];
}

function calledSo(index: FileIndex, ask: UnderstoodAsk, roots: readonly string[]): Map<number, number> {
  const files = index
    .byId(havingAll(index, wordsOf(ask.title)))
    .filter(({ name, root }) => roots.includes(root) && isCalled(name, ask));
  return new Map(files.map(({ id }) => [id, 1]));
}

/** How well a file has the time, the kind, the size and the source that were asked for; 0 for one that is surely too large, or the like. */
function fitTest(
  index: FileIndex,
  ask: UnderstoodAsk,
  kinds: readonly string[],
  source: ReadonlySet<number> | null,
): (file: Measured) => number {
  const { times } = ask;
  const ofTime = times.length > 0 ? new Set(index.stating(timeFacts(times))) : null;
  const ofDays = isOfDays(times);
  return (file) => {
    const within = isWithin(file, ask);
    if (within === false) return 0;
    const isThen = !ofTime || ofTime.has(file.id) || isMadeThen(file, times);
    const isKind = kinds.length === 0 || kinds.includes(file.kind);
    const isFrom = !source || source.has(file.id);
    // Of a whole month's papers, most are of other days.
    const then = ofDays && isThen && !isMadeThen(file, times, 0) ? 0.8 : isThen ? 1 : 0.6;
    return then * (isKind ? 1 : 0.6) * (within ? 1 : 0.8) * (isFrom ? 1 : 0.6);
  };
}

/** Of files that fit as well, those that the ask wants first have the higher place. */
function placeTest({ asked }: UnderstoodAsk): (file: Measured) => number {
  const { by, dir } = asked.order.sort ?? { by: 'date', dir: 'desc' };
  return (file) => {
    // What the clock on the wall says would take longer than the search, and only decides which ones are looked at.
    const place = by === 'date' ? (file.takenMs ?? file.mtimeMs) : (measure(file, by) ?? 0);
    return dir === 'desc' ? place : -place;
  };
}

/** Of an ask that says no more of papers than their kind and their time. */
function kindWordsOf(ask: UnderstoodAsk): string[] {
  const isOfPapers = ask.asked.constraints.kinds.some((kind) => kind === 'text' || kind === 'doc');
  if (ask.words.length > 0 || ask.ending || !isOfPapers) return [];
  const times = wordsOf(ask.timeSaid ?? '');
  const stops = genericStop(['en', ...askLocales(ask.text)]);
  return wordsOf(ask.title).filter(
    (word) => /\p{L}{3}/u.test(word) && !stops.has(stopFold(word)) && !times.includes(word),
  );
}

function hasSource({ device, asked: { constraints } }: UnderstoodAsk): boolean {
  return device !== null || (constraints.via !== null && constraints.via !== 'sent');
}

function withoutCopies(rows: readonly RowFacts[]): RowFacts[] {
  const seen = new Set<string>();
  return rows.filter(({ file: { sha256 } }) => !sha256 || (!seen.has(sha256) && seen.add(sha256)));
}

/** How sure it is that a row is the file that was asked for, or one of those. */
function surenessOf(
  rows: readonly RowFacts[],
  at: number,
  { asked, wantsLatest, shape }: UnderstoodAsk,
): number {
  const { score } = rows[at]!;
  const { count } = asked.constraints;
  if (shape === 'set') return at < (count ?? rows.length) ? score : score / 3;
  const next = rows[at + 1];
  const isAlone = !next || next.score < score * NEAR || isFirst(rows, asked.order, wantsLatest);
  return at === 0 && isAlone ? score : score / 2;
}
