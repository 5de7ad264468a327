// To whom a clause speaks of sending. A name counts where a receiver stands: of "the invoice from Ben to Anna" only Anna gets
// anything.
import { englishWord } from '#shared/asks/words/vocabulary.ts';
import { fold } from '#shared/text/fold.ts';
import { UNASKED } from '../cues.ts';
import { isThing } from '../kinds-in.ts';
import { findNamed, placeOf, unknownNameIn } from '../names.ts';
import type { RuleWho } from '../rule-draft.ts';
import { originalWords } from '../typed-words.ts';
import type { ClauseReader } from './clause-reader.ts';
import { endsInFolder } from './folders-in.ts';
import { isAsked, type Mention, mentionsIn, stranger } from './mentions.ts';
import { covered, LEAD_MAX, wordAfter, wordBefore } from './places.ts';
import { SOLID } from './titles-in.ts';

export interface Receivers {
  /** Null when nobody is named. */
  who: RuleWho | null;
  /** The clause, as long as it was, with signs in place of those who were found. */
  rest: string;
}

const RECEIVER = '@';
/** "Ben's requests" are what he asks for, and "Ben's always allowed to" is said of him. */
const OF_HIM = /^'s (?:asks|requests?|always|allowed|welcome)(?![a-z])/;

function isOfFiles({ who, start, end }: Mention, { clause, language }: ClauseReader): boolean {
  const isKnown = 'ids' in who && who.ids.some((id) => id !== '');
  return isKnown && clause.slice(start, end).search(language.limits) < 0;
}

export function receiversIn(reader: ClauseReader): Receivers {
  const { clause } = reader;
  const all = mentionsIn(reader);
  const asked = askedAmong(all, reader);
  const mentions = all.filter((mention) => !asked.includes(mention));
  const receivers = receiving(mentions, reader);
  const rest = all.reduce((text, mention) => {
    if (asked.includes(mention)) return covered(text, mention, '|');
    if (receivers.includes(mention)) {
      const end = text.startsWith("'s", mention.end) ? mention.end + 2 : mention.end;
      return covered(text, { start: mention.start, end }, RECEIVER);
    }
    // Whoever else is named belongs to the files: "invoices from The Paper Shop".
    return isOfFiles(mention, reader) ? covered(text, mention, SOLID) : text;
  }, clause);
  if (receivers.length > 0) {
    const who = together(receivers, reader);
    return { who: isCrossed(rest, who, reader) ? { ...who, ids: who.ids.map(() => '') } : who, rest };
  }
  const name = strangerIn(reader) ?? loneName(mentions, reader);
  if (name === null) return { who: null, rest };
  const start = placeOf(clause, fold(name));
  const place = { start, end: start + name.length };
  return { who: stranger(name), rest: start < 0 ? rest : covered(rest, place, RECEIVER) };
}

/** "Without asking Ben and Chiara" speaks of neither as of somebody who gets anything. */
function askedAmong(mentions: readonly Mention[], reader: ClauseReader): Mention[] {
  const { clause, language } = reader;
  const asked: Mention[] = [];
  for (const mention of mentions) {
    const last = asked.at(-1);
    const isJoined = last !== undefined && language.joins.test(clause.slice(last.end, mention.start));
    if (isJoined || isAsked(mention, reader)) asked.push(mention);
  }
  return asked;
}

/** "Invoices to Ben, contracts to Will", "Ben can have invoices to Will": nobody gets the other's files. */
function isCrossed(rest: string, who: RuleWho, { effect, language }: ClauseReader): who is Listed {
  if (effect !== 'auto' || !('ids' in who) || who.ids.length < 2) return false;
  const tells = (part: string): boolean => {
    const words = part.replace(language.joint, ' ').match(/[\p{L}\p{N}^'-]+/gu) ?? [];
    return words.some((word) => !language.plain.has(word));
  };
  const parts = rest.split(/@+/);
  const between = parts.slice(1, -1).filter(tells);
  const isLed = between.some(
    (part) => language.leads.has(wordBefore(part, part.length)) || language.leadsUpTo.test(part.trimEnd()),
  );
  return between.length > 0 && (isLed || tells(parts[0]!) || tells(parts.at(-1)!));
}

type Listed = Extract<RuleWho, { ids: string[] }>;

/** "Leases need my approval" speaks of files: where nothing is sent, a name is no word of the language. */
function strangerIn({ clause, typed, effect, language }: ClauseReader): string | null {
  const name = unknownNameIn(clause, typed);
  const isWord = (word: string): boolean => language.plain.has(word) || englishWord(language.singular(word));
  return name !== null && effect !== 'auto' && fold(name).split(' ').every(isWord) ? null : name;
}

/** Files go to everybody only where nobody at all is named, and no word is like somebody's name. */
function loneName(mentions: readonly Mention[], reader: ClauseReader): string | null {
  const { clause, typed, effect, language, context } = reader;
  if (effect !== 'auto') return null;
  const person = mentions.find(({ who }) => who.kind === 'people');
  if (person) return originalWords(typed, clause.slice(person.start, person.end));
  if (clause.search(language.toMe) >= 0) return null;
  const isLike = (first: string): boolean =>
    !language.articles.has(first) &&
    !isThing(`${first} ${wordAfter(clause, placeOf(clause, first) + first.length)}`);
  const names = findNamed(context.people ?? [], clause).map(({ name }) => fold(name).trim().split(/\s/, 1)[0]!);
  const name = names.find(isLike);
  return name === undefined ? null : originalWords(typed, name);
}

/** Right behind "everything" or "whatever". */
function isOfAll({ start }: Mention, { clause, language }: ClauseReader): boolean {
  const before = clause.slice(0, start).replace(/ that $/, ' ');
  const all = language.everything.exec(before);
  return (
    /(?:^| )what(?:ever)? $/.test(before) ||
    (all !== null && all.index + all[0].length === before.trimEnd().length)
  );
}

/** Those who stand where a receiver does, and those whom "and" joins to them. */
function receiving(mentions: Mention[], reader: ClauseReader): Mention[] {
  const { clause, language } = reader;
  const leadTo = (place: number): string => {
    const word = wordBefore(clause, place);
    return language.articles.has(word) ? leadTo(clause.lastIndexOf(word, place - 1)) : word;
  };
  const gets = mentions.map((mention) => {
    const before = leadTo(mention.start);
    const after = clause.slice(mention.end).trimStart();
    if (language.leadsUpTo.test(clause.slice(Math.max(0, mention.start - LEAD_MAX), mention.start).trimEnd()))
      return true;
    if (after.startsWith("'s")) return OF_HIM.test(after);
    // "The Clients folder" is no client.
    if (language.folder.test(clause.slice(mention.end))) return false;
    if (language.misleads.has(before)) return false;
    if (language.leads.has(before)) return true;
    // "The invoices Ben needs" are for somebody else.
    // "Tom: always ask".
    if (mention.isPerson && before === '' && after[0] === ':') return true;
    // "Whatever Tom wants" and "anything that Tom asks for" are all that he gets.
    const isAsker = language.wants.has(wordAfter(clause, mention.end));
    if (reader.effect !== 'auto' && isAsker && mention.isPerson && isOfAll(mention, reader)) return true;
    const isSubject =
      before === '' || language.openers.has(before) || endsInFolder(clause.slice(0, mention.start), reader);
    return isSubject && (language.acts.has(wordAfter(clause, mention.end)) || after[0] === UNASKED);
  });
  mentions.forEach((mention, at) => {
    // "Give Ben invoices, Will contracts".
    const before = wordBefore(clause, mention.start);
    const isNext = gets.slice(0, at).includes(true) && (before === '' || language.openers.has(before));
    if (isNext && mention.isPerson && isThing(wordAfter(clause, mention.end))) gets[at] = true;
  });
  const isJoined = (at: number): boolean =>
    at > 0 && language.joins.test(clause.slice(mentions[at - 1]!.end, mentions[at]!.start));
  mentions.forEach((_, at) => {
    if (isJoined(at) && gets[at - 1]) gets[at] = true;
  });
  // "In my team, Ben can have …" is said of Ben alone.
  const isMisled = (at: number): boolean => language.misleads.has(leadTo(mentions[at]!.start));
  for (let at = mentions.length - 1; at > 0; at--) {
    if (isJoined(at) && gets[at] && !isMisled(at - 1)) gets[at - 1] = true;
  }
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
