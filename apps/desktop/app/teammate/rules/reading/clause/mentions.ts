// Everybody whom a clause mentions, wherever they stand in it. Whoever can't be told for certain has a name without an id.
import { allMatches } from '#shared/asks/text/all-matches.ts';
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';
import { UNASKED } from '../cues.ts';
import { isThing } from '../kinds-in.ts';
import { findNamed } from '../names.ts';
import type { Named, RuleWho } from '../rule-draft.ts';
import { isTyped, originalWords, typedAsName } from '../typed-words.ts';
import type { RuleLanguage } from '../words/language.ts';
import type { ClauseReader } from './clause-reader.ts';
import { beginsFolder, hasFolderLike } from './folders-in.ts';
import { LEAD_MAX, type Place, placesOf, wordAfter, wordBefore } from './places.ts';

export interface Mention extends Place {
  who: RuleWho;
  /** Somebody of the person's teams is called so. */
  isPerson?: boolean;
  /** Only the first word of a longer name. */
  isFirstName?: boolean;
  /** Counts only where nobody else is named. */
  isGuess?: boolean;
}

/** In their order, none overlapping. */
export function mentionsIn(reader: ClauseReader): Mention[] {
  return apart([...known(reader), ...described(reader), ...strangers(reader)]);
}

/** "Without asking Ben": it is he who isn't asked. */
export function isAsked({ start, end }: Place, { clause, language }: ClauseReader): boolean {
  return /\|\s*$/.test(clause.slice(0, start)) && !language.acts.has(wordAfter(clause, end));
}

/** Somebody of whom only the name is known. */
export function stranger(name: string): RuleWho {
  return { kind: 'people', ids: [''], names: [name] };
}

/** People, firms and teams by their names. A first name that several bear is nobody's. */
function known(reader: ClauseReader): Mention[] {
  const { people = [], firms = [], teams = [] } = reader.context;
  // A rule for the team is for all of them.
  const team = (name: string): RuleWho => (teams.length > 1 ? stranger(name) : { kind: 'team' });
  return [
    ...namesIn(reader, people, 'people'),
    ...namesIn(reader, firms, 'firm'),
    ...teams.flatMap((name) =>
      placesOf(reader.clause, fold(name).trim()).map((place) => ({ ...place, who: team(name) })),
    ),
  ];
}

interface Found extends Place {
  entry: Named;
  isFirstName: boolean;
}

function namesIn(reader: ClauseReader, entries: readonly Named[], kind: 'people' | 'firm'): Mention[] {
  const { clause, typed } = reader;
  const byPlace = Map.groupBy(
    findNamed(entries, clause).flatMap((entry) => placesOfName(entry, reader)),
    ({ start, end }) => `${start} ${end}`,
  );
  return [...byPlace.values()].map((found) => {
    const [{ entry, start, end, isFirstName }] = found as [Found];
    const isOne = found.every((other) => other.entry.id === entry.id);
    const who: RuleWho = { kind, ids: [entry.id], names: [entry.name] };
    return {
      start,
      end,
      isPerson: kind === 'people',
      isFirstName,
      who: isOne ? who : stranger(originalWords(typed, clause.slice(start, end))),
    };
  });
}

function placesOfName(entry: Named, reader: ClauseReader): Found[] {
  const { clause, typed } = reader;
  const [spelled = ''] = entry.name.trim().split(/\s/, 1);
  const [whole, first] = [fold(entry.name).trim(), fold(spelled)];
  const byFirst = isTyped(typed, spelled)
    ? placesOf(clause, first).filter((place) => isName(first, place, reader))
    : [];
  const byWhole = whole === first ? [] : placesOf(clause, whole);
  return [
    ...byWhole.map((place) => ({ ...place, entry, isFirstName: false })),
    ...byFirst.map((place) => ({ ...place, entry, isFirstName: whole !== first })),
  ];
}

/** "Will", "An" and "Bill" are words, too. */
function isName(word: string, { start, end }: Place, { typed, clause, language }: ClauseReader): boolean {
  const next = wordAfter(clause, end);
  if (language.times.test(`${wordBefore(clause, start)} ${word}`)) return false;
  // The first half of "hoa don" is nobody.
  if (next && isThing(`${word} ${next}`) && !isThing(word) && !isThing(next)) return false;
  if (!isWord(word, language)) return true;
  // Every sentence begins with a capital letter.
  if (start === 0) {
    return language.acts.has(next) || language.joins.test(next) || clause.slice(end).trimStart()[0] === UNASKED;
  }
  return typedAsName(typed, word);
}

function isWord(word: string, { plain, singular, namesAreWords }: RuleLanguage): boolean {
  return plain.has(word) || (!namesAreWords && englishWord(singular(word))) || isThing(word);
}

/** Those who are called by what they are: "my team", "anyone", "you", "he". */
function described(reader: ClauseReader): Mention[] {
  const { clause, typed, context, language, previous, effect } = reader;
  const { team, anyone, someone, firms, role, you, they } = language;
  const said = ({ start, end }: Place): RuleWho => stranger(originalWords(typed, clause.slice(start, end)));
  // "The design team" and "everyone in sales" are fewer than they all.
  const narrower = (mention: Mention, before: string, after = ''): Mention => {
    const isNarrowed = after !== '' || (before !== '' && !language.plain.has(before));
    if (!isNarrowed) return mention;
    const place = {
      start: mention.start - (after === '' ? before.length + 1 : 0),
      end: mention.end + after.length,
    };
    if (effect === 'auto') return { ...place, who: said(place) };
    // "Anyone who wants receipts" says of which files, too.
    return { ...(isThing(after) ? mention : place), who: { kind: 'anyone' } };
  };
  const all = (pattern: RegExp, whoOf: (place: Place) => RuleWho): Mention[] =>
    allMatches(pattern, clause).map(({ index, 0: match }) => {
      const place = { start: index, end: index + match.length };
      return { ...place, who: whoOf(place) };
    });
  /** "Never send Clients or Payroll": a folder that is called so stays here, whoever it could be besides. */
  const isFolder = ({ start, end }: Place): boolean => {
    const words = clause.slice(start, end);
    const isGiven = effect !== 'auto' && language.gives.has(wordBefore(clause, start));
    return (
      beginsFolder(start, reader) || (isGiven && typedAsName(typed, words) && hasFolderLike(words, context))
    );
  };
  return [
    ...all(team, () => ({ kind: 'team' }))
      .filter((mention) => !isFolder(mention))
      .map((mention) => narrower(mention, wordBefore(clause, mention.start))),
    ...all(anyone, () => ({ kind: 'anyone' })).map((mention) => {
      const some = language.narrows.exec(clause.slice(mention.end))?.[0] ?? '';
      return narrower(mention, '', some);
    }),
    ...all(someone, (place) => (effect === 'auto' ? said(place) : { kind: 'anyone' })),
    ...all(firms, () => ({ kind: 'firm', ids: [], names: [] })).filter((mention) => !isFolder(mention)),
    ...all(role, said),
    ...[
      // In one's own thread, "you must ask me" is said to the program.
      ...all(you, (place) => context.you ?? (effect === 'auto' ? said(place) : { kind: 'anyone' })),
      ...all(they, (place) => previous ?? said(place)),
    ].map((mention) => ({ ...mention, isGuess: !language.joins.test(wordAfter(clause, mention.end)) })),
  ];
}

const WORDS = /[a-z][\w'-]*/g;

/** Words that were typed like names, or stand where a sentence names somebody first. */
function strangers(reader: ClauseReader): Mention[] {
  const { clause, typed, effect, language, context } = reader;
  return allMatches(WORDS, clause).flatMap(({ index, 0: match }) => {
    const word = match.replace(/'s$/, '');
    const before = wordBefore(clause, index);
    if (/^(?:the|an?|my|our)$/.test(before)) return [];
    // "Never send blueprints" speaks of files.
    const isGuess = effect === 'auto' && language.gives.has(before);
    const isTypedSo = typedAsName(typed, word);
    if (!(index === 0 || isTypedSo || isGuess) || hasFolderLike(word, context)) return [];
    const isSure =
      index === 0 ? isSubject(word, reader) : isTypedSo && isLedTo(word, clause.slice(0, index), language);
    if (!isSure && isWord(word, language)) return [];
    return { start: index, end: index + word.length, who: stranger(originalWords(typed, word)), isGuess };
  });
}

/** "Joy doesn't need to ask", "Nhân được lấy …": whoever isn't known is somebody all the same, whatever else the word means. */
function isSubject(word: string, { clause, typed, language }: ClauseReader): boolean {
  const { subjects, nobody, joins, plain, namesAreWords } = language;
  if (nobody.has(word) || (word.endsWith('s') && isThing(word))) return false;
  const after = clause.slice(word.length).trimStart();
  // "Joy and Ben can have …".
  const isJoined = joins.test(after.split(' ', 1)[0]!) && (namesAreWords || !plain.has(word));
  if (isJoined || after[0] === UNASKED) {
    // "Miles doesn't need to ask", and "leases don't need my approval".
    return namesAreWords || !word.endsWith('s') || fold(typed).includes(`${word} does`);
  }
  return subjects.test(after);
}

/** The same of "send invoices to Joy", where nothing but a name has a capital letter. */
function isLedTo(word: string, before: string, language: RuleLanguage): boolean {
  const { leads, maybeLeads, leadsUpTo, nobody, plain, namesAreWords } = language;
  if (namesAreWords) return true;
  if (nobody.has(word) || (word.endsWith('s') && (plain.has(word) || isThing(word)))) return false;
  const text = before.slice(-LEAD_MAX).trimEnd();
  const last = wordBefore(text, text.length);
  return leads.has(last) || maybeLeads.has(last) || leadsUpTo.test(text) || text.endsWith(UNASKED);
}

/** The longer one counts, and "Anna Miller" is no other Anna. */
function apart(mentions: Mention[]): Mention[] {
  const kept: Mention[] = [];
  for (const mention of mentions.sort((a, b) => a.start - b.start || b.end - a.end)) {
    const before = kept.at(-1);
    if (!before || mention.start > before.end + 1) kept.push(mention);
    else if (mention.start === before.end + 1) {
      const isSurname = (before.isFirstName || isStranger(before)) && isStranger(mention);
      if (isSurname) kept[kept.length - 1] = joinedName(before, mention);
      else kept.push(mention);
    }
  }
  return kept;
}

function joinedName(first: Mention, second: Mention): Mention {
  const names = [first, second].flatMap(({ who }) => ('names' in who ? who.names[0]!.split(' ')[0]! : []));
  return { start: first.start, end: second.end, who: stranger(names.join(' ')) };
}

function isStranger({ who }: Mention): boolean {
  return 'ids' in who && who.ids.includes('');
}
