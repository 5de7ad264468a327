// How much of what an ask names each file has, from 0 to 1. A rare word tells more than a common one.
import { statesIn } from '#shared/asks/documents/literals/states.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { factWord } from './fact-words.ts';
import type { FileIndex } from './file-index.ts';
import { kindredOf } from './kindred-papers.ts';
import type { UnderstoodAsk } from './understood-ask.ts';

/** How much a word counts where it was found. */
const WEIGHT = { name: 1, title: 0.95, text: 0.7, folder: 0.6 } as const;
/** The same for the name of a kind of paper: what speaks of a passport is none. */
const MENTION = { name: 0.7, title: 0.2, text: 0.2, folder: 0.6 } as const;
/** Its title may say "lease" and be about the deposit: good enough to be offered, and not to go unasked. */
const CALLED_SO = 0.88;
const OTHERWISE_CALLED = 0.97;
const KINDRED = 0.55;
const PLACES = ['folder', 'text', 'title', 'name'] as const;
/** "CV Mehmeta" is Mehmet's in Polish; elsewhere, Martina is no Martin. */
const DECLINED = 0.85;
const DECLINING: ReadonlySet<string> = new Set('pl cs sk sl hr sr ru uk bg lt lv'.split(' '));
const LONGEST_ENDING = 3;
const SHORTEST_NAME = 4;
/** "The phone list" may be called "Phones", and "the payslip for the month" doesn't say "month". */
const LOOSE: ReadonlySet<string> = new Set(
  (
    'list lists papers paper details info information overview copy version liste lista danh sach unterlagen papiers papeles ' +
    'day week month quarter year monat monats mes mois mese maand'
  ).split(' '),
);
const LOOSE_WORTH = 0.4;

/** `typed` is the word that may go on, where somebody searches as they type. */
export function sharesOf(
  index: FileIndex,
  { words, literals, families, states, text, people }: UnderstoodAsk,
  typed?: string,
): Map<number, number> {
  const declinesNames = askLocales(text).some((locale) => DECLINING.has(locale));
  const all = index.measured().size;
  const digits = new Set(literals.flatMap((literal) => literal.match(/\d+/g) ?? []));
  // "1,234.50" is looked for as one number.
  const looked = words.filter((word) => !digits.has(word));
  const titled = new Map(families.map((one) => [one.family, titledWith(index, one.words, looked)]));
  const found = looked.map((word) => {
    const at = new Map<number, number>();
    const note = (ids: Iterable<number>, weight: number) => {
      for (const id of ids) at.set(id, Math.max(at.get(id) ?? 0, weight));
    };
    const papers = families.filter((one) => one.words.includes(word)).map(({ family }) => family);
    const weight = papers.length > 0 ? MENTION : WEIGHT;
    for (const where of PLACES) note(index.having(word, word === typed, where), weight[where]);
    // A plural that isn't known as one: "Preislisten"
    const singular = people.includes(word) ? [] : singularsOf(word);
    for (const where of at.size === 0 ? PLACES : (['name'] as const))
      if (singular.length > 0) note(index.havingJust(singular, where), weight[where]);
    if (at.size === 0 && declinesNames) note(withoutEnding(index, word), DECLINED);
    const calledSo = new Set(at.keys());
    // The paper may be called so in another language, and "signed" be said by a signature.
    note(index.stating(papers.flatMap(kindredOf).map((family) => factWord('paper', family))), KINDRED);
    note(index.stating(papers.map((family) => factWord('paper', family))), CALLED_SO);
    for (const family of papers) note(titled.get(family)!, CALLED_SO);
    // An "Offerte" is an "Angebot", and whoever asks for one gets those first that are called so.
    for (const id of index.stating(papers.map((family) => factWord('surely', family))))
      note([id], calledSo.has(id) ? 1 : OTHERWISE_CALLED);
    // Whoever asks for a "Mahnung" gets the one that is called so before all other unpaid bills.
    note(index.stating([...statesIn(word)].map((state) => factWord('state', state))), OTHERWISE_CALLED);
    return at;
  });
  // "Đã ký" is a state as a whole.
  const whole = states.filter((state) => !words.some((word) => statesIn(word).has(state)));
  for (const fact of [
    ...whole.map((state) => factWord('state', state)),
    ...literals.map((literal) => factWord('says', literal)),
  ])
    found.push(new Map(index.stating([fact]).map((id) => [id, 1])));

  const worthOf = (count: number) => Math.log(1 + all / (count + 0.5));
  const rarest = Math.max(...found.filter(({ size }) => size > 0).map(({ size }) => worthOf(size)));
  // A word that no file has says nothing of which one is meant: it weighs no more than the others.
  const worths = found.map(
    ({ size }, place) =>
      (size > 0 ? worthOf(size) : rarest) * (LOOSE.has(looked[place] ?? '') ? LOOSE_WORTH : 1),
  );
  noteUntold(index, found, [...looked.map((word) => [...statesIn(word)][0]), ...whole]);
  const total = worths.reduce((sum, worth) => sum + worth, 0);
  const shares = new Map<number, number>();
  found.forEach((at, place) => {
    for (const [id, weight] of at) shares.set(id, (shares.get(id) ?? 0) + (worths[place]! * weight) / total);
  });
  return shares;
}

const PLURAL_ENDINGS = ['e', 'n', 'en', 'er', 's'];
const SHORTEST_PLURAL = 6;

function singularsOf(word: string): string[] {
  if (word.length < SHORTEST_PLURAL || !/^[\p{Script=Latin}]+$/u.test(word)) return [];
  return PLURAL_ENDINGS.flatMap((ending) => (word.endsWith(ending) ? word.slice(0, -ending.length) : []));
}

/** Most unpaid invoices don't say that they are. */
const UNTOLD_STATE = 0.35;
const STATES: readonly string[] = ['payment:paid', 'payment:unpaid', 'signature:signed', 'signature:unsigned'];
/** Nobody calls a bill paid that doesn't say so. */
const IS_TOLD = 'payment:paid';

/** `states` are those that the finds are of. A paper that says nothing of it may be in that state, and one in another isn't. */
function noteUntold(
  index: FileIndex,
  found: readonly Map<number, number>[],
  states: readonly (string | undefined)[],
): void {
  const isOfState = (place: number) => STATES.includes(states[place] ?? '') && states[place] !== IS_TOLD;
  const named = new Set(found.flatMap((at, place) => (isOfState(place) ? [] : [...at.keys()])));
  found.forEach((at, place) => {
    if (!isOfState(place)) return;
    const [axis] = states[place]!.split(':');
    const ofAxis = STATES.filter((state) => state.startsWith(axis!));
    const told = new Set(index.stating(ofAxis.map((state) => factWord('state', state))));
    for (const id of named) if (!told.has(id) && !at.has(id)) at.set(id, UNTOLD_STATE);
  });
}

/** Those that have the word without its last letters: as few as need to go. */
function withoutEnding(index: FileIndex, word: string): readonly number[] {
  for (let cut = 1; cut <= LONGEST_ENDING && word.length - cut >= SHORTEST_NAME; cut++) {
    const found = index.having(word.slice(0, -cut), false, 'name');
    if (found.length > 0) return found;
  }
  return [];
}

/** The files whose titles have all words of a paper's name, if not side by side: "Minutes of the spring meeting". */
function titledWith(index: FileIndex, name: readonly string[], looked: readonly string[]): number[] {
  const [first, ...others] = name.filter((word) => looked.includes(word));
  if (!first || others.length === 0) return [];
  const having = (word: string) => index.having(word, false, 'title');
  return others.reduce((ids, word) => {
    const also = new Set(having(word));
    return ids.filter((id) => also.has(id));
  }, having(first));
}
