// To whom a clause speaks of sending. A name counts where a receiver stands: of "the invoice from Ben to Anna" only Anna gets
// anything. Whoever can't be told for certain has a name without an id.
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';
import type { ClauseReader } from './clause-reader.ts';
import { UNASKED } from './cues.ts';
import { hasFolderLike } from './folders-in.ts';
import { isThing } from './kinds-in.ts';
import { findNamed, placeOf, unknownNameIn } from './names.ts';
import type { Named, RuleWho } from './rule-draft.ts';
import { originalWords, typedAsName } from './typed-words.ts';
import type { RuleLanguage } from './words/language.ts';

export interface Receivers {
  /** Null when nobody is named. */
  who: RuleWho | null;
  /** The clause, as long as it was, with `RECEIVER` in place of those who were found. */
  rest: string;
}

export const RECEIVER = '@';

interface Place {
  start: number;
  end: number;
}

interface Mention extends Place {
  who: RuleWho;
  /** Only the first word of a longer name. */
  isFirstName?: boolean;
  /** Counts only where nobody else is named. */
  isGuess?: boolean;
}

export function receiversIn(reader: ClauseReader): Receivers {
  const { clause, typed } = reader;
  const receivers = receiving(apart([...known(reader), ...described(reader), ...strangers(reader)]), reader);
  if (receivers.length > 0)
    return { who: together(receivers, reader), rest: receivers.reduce(covered, clause) };
  const name = unknownNameIn(clause, typed);
  if (name === null) return { who: null, rest: clause };
  const start = placeOf(clause, fold(name));
  const place = { start, end: start + name.length };
  return { who: stranger(name), rest: start < 0 ? clause : covered(clause, place) };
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

function namesIn(reader: ClauseReader, entries: readonly Named[], kind: 'people' | 'firm'): Mention[] {
  const { clause, typed } = reader;
  const found = findNamed(entries, clause).flatMap((entry) => {
    const whole = fold(entry.name).trim();
    const [first = ''] = whole.split(/\s+/);
    const byFirst = placesOf(clause, first).filter((place) =>
      isName(first, entry.name.trim().split(/\s+/)[0]!, place, reader),
    );
    const byWhole = whole === first ? [] : placesOf(clause, whole);
    return [
      ...byWhole.map((place) => ({ ...place, entry, isFirstName: false })),
      ...byFirst.map((place) => ({ ...place, entry, isFirstName: whole !== first })),
    ];
  });
  return found.map(({ entry, ...place }) => {
    const same = found.filter(({ start, end }) => start === place.start && end === place.end);
    const isOne = same.every((other) => other.entry.id === entry.id);
    const said = originalWords(typed, clause.slice(place.start, place.end));
    return { ...place, who: isOne ? { kind, ids: [entry.id], names: [entry.name] } : stranger(said) };
  });
}

function isWord(word: string, { plain }: RuleLanguage): boolean {
  return plain.has(word) || englishWord(word) || isThing(word);
}

/** "Will", "An" and "Bill" are words, too. */
function isName(word: string, spelled: string, place: Place, reader: ClauseReader): boolean {
  const { typed, clause, language } = reader;
  const said = originalWords(typed, word).toLowerCase();
  // Accents tell "thể" from "The".
  if (said !== spelled.toLowerCase() && said !== word) return false;
  if (!isWord(word, language)) return true;
  return typedAsName(typed, word) || (place.start === 0 && language.acts.has(wordAfter(clause, place.end)));
}

/** Those who are called by what they are: "my team", "anyone", "you", "he". */
function described({ clause, typed, context, language, previous, effect }: ClauseReader): Mention[] {
  const { team, anyone, firms, role, you, they } = language;
  const said = ({ start, end }: Place): RuleWho => stranger(originalWords(typed, clause.slice(start, end)));
  // "The design team" and "everyone in sales" are fewer than they all.
  const narrower = (mention: Mention, before: string, after = ''): Mention => {
    const isNarrowed = after !== '' || (before !== '' && !language.plain.has(before));
    if (!isNarrowed) return mention;
    const place = {
      start: mention.start - (after === '' ? before.length + 1 : 0),
      end: mention.end + after.length,
    };
    return { ...place, who: effect === 'auto' ? said(place) : { kind: 'anyone' } };
  };
  const all = (pattern: RegExp, whoOf: (place: Place) => RuleWho): Mention[] =>
    [...clause.matchAll(pattern)].map(({ index, 0: match }) => {
      const place = { start: index, end: index + match.length };
      return { ...place, who: whoOf(place) };
    });
  return [
    ...all(team, () => ({ kind: 'team' })).map((mention) =>
      narrower(mention, wordBefore(clause, mention.start)),
    ),
    ...all(anyone, () => ({ kind: 'anyone' })).map((mention) => {
      const some = language.narrows.exec(clause.slice(mention.end))?.[0] ?? '';
      return narrower(mention, '', some);
    }),
    ...all(firms, () => ({ kind: 'firm', ids: [], names: [] })),
    ...all(role, said),
    ...[
      ...all(you, (place) => context.you ?? said(place)),
      ...all(they, (place) => previous ?? said(place)),
    ].map((mention) => ({ ...mention, isGuess: true })),
  ];
}

/** Words that were typed like names, or stand where a sentence names somebody first. */
function strangers({ clause, typed, language, context }: ClauseReader): Mention[] {
  return [...clause.matchAll(/[a-z][\w'-]*/g)].flatMap(({ index, 0: match }) => {
    const word = match.replace(/'s$/, '');
    const isGuess = language.gives.has(wordBefore(clause, index));
    const isLikely = index === 0 || typedAsName(typed, word) || isGuess;
    if (!isLikely || isWord(word, language) || hasFolderLike(word, context)) return [];
    return { start: index, end: index + word.length, who: stranger(originalWords(typed, word)), isGuess };
  });
}

/** In their order, none overlapping: the longer one counts, and "Anna Miller" is no other Anna. */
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

/** Those who stand where a receiver does, and those whom "and" joins to them. */
function receiving(mentions: Mention[], { clause, language }: ClauseReader): Mention[] {
  const gets = mentions.map((mention) => {
    const before = wordBefore(clause, mention.start);
    const after = clause.slice(mention.end).trimStart();
    if (language.misleads.has(before) || after.startsWith("'s")) return false;
    return (
      language.leads.has(before) || language.acts.has(wordAfter(clause, mention.end)) || after[0] === UNASKED
    );
  });
  const isJoined = (at: number): boolean =>
    at > 0 && language.joins.test(clause.slice(mentions[at - 1]!.end, mentions[at]!.start));
  mentions.forEach((_, at) => {
    if (isJoined(at) && gets[at - 1]) gets[at] = true;
  });
  for (let at = mentions.length - 1; at > 0; at--) if (isJoined(at) && gets[at]) gets[at - 1] = true;
  const receivers = mentions.filter((_, at) => gets[at]);
  const certain = receivers.filter(({ isGuess }) => !isGuess);
  if (receivers.length > 0) return certain.length > 0 ? certain : receivers;
  return mentions.filter(({ start }) => language.maybeLeads.has(wordBefore(clause, start)));
}

function together(receivers: readonly Mention[], { effect }: ClauseReader): RuleWho {
  const whos = receivers.map(({ who }) => who);
  const wide = whos.find(({ kind }) => kind === 'anyone') ?? whos.find(({ kind }) => kind === 'team');
  if (wide) return wide;
  const named = whos.filter((who) => 'ids' in who);
  const isMixed = new Set(named.map(({ kind }) => kind)).size > 1;
  if (isMixed && effect !== 'auto') return { kind: 'anyone' };
  const each = named.flatMap(({ kind, ids, names }) =>
    names.map((name, at) => ({ name, id: isMixed && kind === 'firm' ? '' : ids[at]! })),
  );
  const once = each.filter(
    ({ id, name }, at) => each.findIndex((one) => one.id === id && one.name === name) === at,
  );
  return {
    kind: isMixed ? 'people' : named[0]!.kind,
    ids: once.map(({ id }) => id),
    names: once.map(({ name }) => name),
  };
}

function stranger(name: string): RuleWho {
  return { kind: 'people', ids: [''], names: [name] };
}

function isStranger({ who }: Mention): boolean {
  return 'ids' in who && who.ids.includes('');
}

function placesOf(text: string, words: string): Place[] {
  const places: Place[] = [];
  if (words === '') return places;
  for (let start = placeOf(text, words); start >= 0; start = placeOf(text, words, start + words.length)) {
    places.push({ start, end: start + words.length });
  }
  return places;
}

function covered(text: string, { start, end }: Place): string {
  return text.slice(0, start) + RECEIVER.repeat(end - start) + text.slice(end);
}

/** Empty where a sign stands between them. */
function wordBefore(text: string, place: number): string {
  const before = text.slice(Math.max(0, place - LONGEST_WORD), place).trimEnd();
  return before.split(/[^a-z0-9'-]/).at(-1)!;
}

function wordAfter(text: string, place: number): string {
  return /^\s+([a-z0-9'-]+)/.exec(text.slice(place, place + LONGEST_WORD))?.[1] ?? '';
}

const LONGEST_WORD = 30;
