// Of which files a clause speaks. Each word that nothing here knows narrows: it becomes a word of the files' titles, or leaves
// the question open. So a rule that sends never covers more than was said.
import { matchFamilies } from '#shared/asks/families/match-families.ts';
import type { FamilyHit } from '#shared/asks/records/family-hit.ts';
import { allMatches } from '#shared/asks/text/all-matches.ts';
import { grantFamilyAllowed } from '#shared/teammate/rules/reliable-family.ts';
import { SENSITIVE_TOPICS, SENT_FAMILIES } from '#shared/teammate/standing/topics.ts';
import { barred } from '../cues.ts';
import { KIND_WORDS, kindsIn } from '../kinds-in.ts';
import { namesNothing } from '../open-question.ts';
import type { RuleWhat } from '../rule-draft.ts';
import { TOPIC_RES, topicsIn } from '../topics-in.ts';
import type { ClauseReader } from './clause-reader.ts';
import { type FolderPlace, foldersCalled, foldersIn, sharedFolders } from './folders-in.ts';
import { joinedThings, leans, type Thing, united } from './joined-things.ts';
import { covered } from './places.ts';
import { type Segment, SOLID, titleIn, titlesIn } from './titles-in.ts';

const NOTHING: RuleWhat = { topics: [], folders: [], kinds: [], keywords: [] };
const QUOTED = /["“][^"“”]{2,80}["”]/g;
const PATTERNS: Readonly<Record<string, RegExp>> = { ...TOPIC_RES, ...KIND_WORDS };

/** A rule that keeps has one, of which any list does. Of one that sends all lists must agree: one for each kind of thing. */
export function thingsIn(clause: string, reader: ClauseReader): RuleWhat[] {
  const { text, folders, isOpen } = foldersIn(barred(clause, QUOTED, SOLID), reader);
  const said = barred(text, reader.language.harmless);
  if (reader.effect !== 'auto') return [keptThings(said, folders, reader)];
  return isOpen ? [NOTHING] : sentThings(said, folders, reader);
}

function sentThings(said: string, folders: readonly FolderPlace[], reader: ClauseReader): RuleWhat[] {
  const { language, context } = reader;
  const text = barred(said, language.narrowing);
  if (text.search(language.oneThing) >= 0) return [NOTHING];
  // Both are one thing, though "and" stands between them.
  const bankTax = TOPIC_RES['bank-tax'].exec(text)?.[0];
  if (bankTax) {
    const others = sentThings(barred(text, TOPIC_RES['bank-tax']), folders, reader);
    const both = { ...NOTHING, topics: topicsIn(bankTax, 'auto') };
    return merged([both, ...others.filter((what) => !namesNothing(what))]);
  }
  const segments = segmentsOf(barred(text, language.limits), language.joint);
  const things = segments.map((segment) => sentThing(segment, reader));
  if (things.includes('open')) return [NOTHING];
  const found = things.filter((thing): thing is Thing => thing !== null && thing !== 'open');
  const named = joinedThings(found, (from, to) => text.slice(from, to).match(language.joint) ?? []);
  if (named === 'open') return [NOTHING];
  const isWhole = ({ isSource, group }: FolderPlace): boolean =>
    !isSource ||
    named.length === 0 ||
    language.everything.test(segments.findLast(({ at }) => at < group)?.text ?? '');
  const sources = folders.filter((folder) => !isWhole(folder));
  const whole = folders.filter(isWhole).map(({ name }) => name);
  // "Everything in Taxes for the audit" and "subfolders of Taxes" aren't all of it.
  const isPart = folders.some(
    (folder) =>
      isWhole(folder) &&
      named.some(({ at, end }) => {
        const between = at > folder.at ? text.slice(folder.at, at) : text.slice(end, folder.at);
        return leans(between.match(language.joint) ?? []);
      }),
  );
  if (isPart) return [NOTHING];
  const whats = named.map(({ at, what }) => ({ ...what, folders: sourcesOf(at, sources) }));
  if (whole.length > 0) whats.push({ ...NOTHING, folders: whole });
  if (whats.length > 0) return merged(whats);
  return [language.everything.test(text) ? { ...NOTHING, folders: sharedFolders(context) } : NOTHING];
}

/** Null when nothing is named, and "open" when no list can hold it. */
function sentThing({ at, text }: Segment, reader: ClauseReader): Thing | 'open' | null {
  const said = topicsIn(text, 'auto');
  const hidden = said.filter((topic) => SENSITIVE_TOPICS.has(topic));
  // "Medical bills" are no other bills.
  if (hidden.length > 0) return { at, end: at + text.length, what: { ...NOTHING, topics: hidden } };
  const others = matchFamilies(text).filter(
    ({ family }) => !said.some((topic) => SENT_FAMILIES[topic]?.includes(family)),
  );
  if (others.some(isPrivate)) return 'open';
  // A rental contract is a paper of its own: only titles tell it.
  const papers = others.filter(({ family }) => grantFamilyAllowed(family));
  const [topics, kinds] = [papers.length > 0 ? [] : said, kindsIn(text)];
  if (topics.length > 1 || kinds.length > 1) return 'open';
  const rest = [...topics, ...kinds].reduce((left, name) => barred(left, PATTERNS[name]!), text);
  const title = titleIn(
    { at, text: papers.reduce((left, paper) => covered(left, paper, SOLID), rest) },
    reader,
  );
  if (title === 'open') return 'open';
  if (topics.length + kinds.length === 0 && title === null) return null;
  const what = { ...NOTHING, topics, kinds, keywords: title === null ? [] : [title] };
  const isNamed = topics.length + kinds.length > 0;
  const endsInTitle = isNamed && title !== null && /[\p{L}\p{N}^]\s*$/u.test(rest);
  return { at, end: at + text.length, what, endsInTitle };
}

function isPrivate({ family, text }: FamilyHit): boolean {
  // Tax papers are no tax return, though they may hold one.
  return !grantFamilyAllowed(family) && !(family === 'tax-return' && /papers?$/.test(text));
}

/** The folders that were named behind it, or else the last ones before. */
function sourcesOf(at: number, sources: readonly FolderPlace[]): string[] {
  const next = sources.find((source) => source.at > at) ?? sources.at(-1);
  return sources.filter(({ group }) => group === next?.group).map(({ name }) => name);
}

/** Things that differ in one list only are one rule. */
function merged(whats: readonly RuleWhat[]): RuleWhat[] {
  const byShape = new Map<string, RuleWhat>();
  for (const what of whats) {
    const { topics, kinds, keywords, folders } = what;
    const isMixed = [topics, kinds, keywords].filter((list) => list.length > 0).length > 1;
    const shape = isMixed ? [topics, kinds] : [topics, kinds, keywords].map((list) => list.length > 0);
    const key = JSON.stringify([shape, folders]);
    byShape.set(key, united([byShape.get(key) ?? NOTHING, what]));
  }
  return [...byShape.values()];
}

function keptThings(text: string, folders: readonly FolderPlace[], reader: ClauseReader): RuleWhat {
  const { asks, joint, limits, team } = reader.language;
  const things = segmentsOf(barred(text, TOPIC_RES['bank-tax']), joint).map((segment): RuleWhat => {
    const topics = topicsIn(segment.text, 'hold');
    return { ...NOTHING, topics, kinds: topics.length > 0 ? [] : kindsIn(segment.text) };
  });
  const bankTax = TOPIC_RES['bank-tax'].exec(text)?.[0] ?? '';
  const named = { ...NOTHING, topics: topicsIn(bankTax, 'hold'), folders: folders.map(({ name }) => name) };
  const what = united([named, ...things]);
  const isNamed = what.topics.length + what.kinds.length > 0;
  const said = [TOPIC_RES['bank-tax'], asks, limits, team]
    .reduce((left, pattern) => barred(left, pattern), text)
    // "New rule: always ask me".
    .replace(/:(?= )/g, ';');
  const segments = segmentsOf(said, joint).filter((segment) => !isAside(segment, said, reader));
  const isOfAll = said.search(reader.language.everything) >= 0;
  const unknown = isNamed || isOfAll ? besideThings(segments, said, reader) : segments;
  const keywords = unknown.flatMap((segment) => titlesIn(segment, reader));
  // What never goes is only what was said.
  const called = reader.effect === 'hold' ? keywords.flatMap((word) => foldersCalled(word, reader)) : [];
  return united([what, { ...NOTHING, keywords, folders: called }]);
}

/** "I want to keep control, so always ask me" says why, and names no files. */
function isAside({ at, text: said }: Segment, text: string, { language }: ClauseReader): boolean {
  if (said.search(language.remarks) !== 0 || said.search(language.refuses) >= 0) return false;
  const behind = text.slice(at + said.length);
  const isBeforeAll =
    /^[,;]/.test(behind) &&
    (behind.slice(0, behind.indexOf('|')).match(/[a-z']+/g) ?? []).every((word) => language.plain.has(word));
  return /[,;]/.test(text[at - 1] ?? '') || (isBeforeAll && behind.includes('|'));
}

/** "Payslips, offers or the budget": what nothing here knows, in one list with what is known. */
function besideThings(segments: readonly Segment[], text: string, { language }: ClauseReader): Segment[] {
  const lists: Segment[][] = [];
  let end = 0;
  for (const segment of segments) {
    const isJoined = lists.length > 0 && language.joins.test(text.slice(end, segment.at));
    if (isJoined) lists.at(-1)!.push(segment);
    else lists.push([segment]);
    end = segment.at + segment.text.length;
  }
  const isNamed = (segment: Segment): boolean =>
    topicsIn(segment.text, 'hold').length + kindsIn(segment.text).length > 0;
  const isOfAll = (segment: Segment): boolean => segment.text.search(language.everything) >= 0;
  // "Payslips, they're confidential" and "payslips or anything like that" name nothing more.
  const isMore = ({ at, text: said }: Segment): boolean => {
    const first = said.match(/[a-z']+/)?.[0] ?? '';
    const isRemark = text[at - 1] === ',' && language.plain.has(first) && !language.articles.has(first);
    return !isRemark && said.search(language.oneThing) < 0;
  };
  return lists.flatMap((list) => {
    const first = list.findIndex((one) => isNamed(one) || isOfAll(one));
    return first < 0
      ? []
      : list.filter((one, at) => !isNamed(one) && (at < first || isOfAll(one) || isMore(one)));
  });
}

function segmentsOf(text: string, joint: RegExp): Segment[] {
  const segments: Segment[] = [];
  let at = 0;
  for (const { index, 0: match } of [...allMatches(joint, text), { index: text.length, 0: '' }]) {
    if (text.slice(at, index).trim()) segments.push({ at, text: text.slice(at, index) });
    at = index + match.length;
  }
  return segments;
}
