// Whether the typed words ask one of the teammates, or all of them, without an "@": "lease from Ben", "does anyone have the keys".
import { fold } from '#shared/text/fold.ts';
import { firstOf } from '../../thread/people/names.ts';

export interface TypedWord {
  /** Folded. */
  key: string;
  /**
   * Offsets into the text as typed, not into the folded key. The end is exclusive, as slice wants
   * it.
   */
  from: number;
  to: number;
}

export interface NameSpan<Person> {
  person: Person;
  from: number;
  to: number;
}

const set = (words: string): ReadonlySet<string> => new Set(words.split(' '));
/**
 * These lists are looked up with folded keys, so their words have to be written in folded form.
 */
const NAME_BEFORE = set('from by ask tu cua hoi');
const NAME_BRIDGE = set('my our the dear anh chi em ban');
const NAME_AFTER = set('has have had sent made wrote shared signed co gui viet');
/** Names that are also days, months or seasons, in their short forms, too. */
const DATE_WORDS = set(
  'jan january feb february mar march apr april may jun june jul july aug august sep september oct october nov november dec ' +
    'december sun sunday sat saturday fri friday summer autumn mai nay qua',
);

const TEAM_ALONE: readonly string[] = [
  'everyone',
  'everybody',
  'team',
  'the team',
  'the whole team',
  'all of us',
  'moi nguoi',
  'ca nhom',
];
/**
 * The spaces around each phrase make it match whole words only: “who has” isn't found in “who
 * hasn't”.
 */
const TEAM_ASKS = [
  'ask everyone',
  'ask everybody',
  'ask the team',
  'ask the whole team',
  'does anyone have',
  'does anybody have',
  'has anyone got',
  'anyone have',
  'anybody have',
  'who has',
  'hoi moi nguoi',
  'hoi ca nhom',
  'ai co',
].map((phrase) => ` ${phrase} `);
/**
 * These are written without spaces between words, so they are looked for anywhere in the folded
 * text.
 */
const TEAM_ASKS_GLUED = ['谁有', '誰有', '问大家', '問大家', '誰か持って', 'みんなに聞'].map(fold);

export function typedWords(text: string): TypedWord[] {
  // An “@” or a quotation mark isn't part of a word, but an apostrophe or a hyphen inside it is.
  // The length is taken from the word before it is normalised and folded, which keeps the offsets
  // true to the text.
  return [...text.matchAll(/[\p{L}\p{N}][\p{L}\p{M}\p{N}'’-]*/gu)].map(({ 0: word, index }) => ({
    key: fold(word.normalize('NFC')).replaceAll('’', "'"),
    from: index,
    to: index + word.length,
  }));
}

const keysOf = (text: string) => typedWords(text).map(({ key }) => key);

/** A first name alone may be anybody's, or part of a file's name: the words around it say that a person is meant. */
export function spanOf<Person extends { name: string }>(
  words: readonly TypedWord[],
  person: Person,
): NameSpan<Person> | null {
  const name = keysOf(person.name);
  if (name.length === 0) return null;
  const first = keysOf(firstOf(person.name))[0] ?? name[0]!;
  const span = (from: number, to: number) => ({ person, from: words[from]!.from, to: words[to]!.to });
  const isBefore = (at: number) => NAME_BEFORE.has(words[at]?.key ?? '');

  if (name.length > 1) {
    // The full name needs no other word to prove it. In “photos from May Lindqvist” it begins at
    // word 2, and “from” before it is taken into the span.
    const at = words.findIndex((_, from) => name.every((key, next) => words[from + next]?.key === key));
    if (at >= 0) return span(isBefore(at - 1) ? at - 1 : at, at + name.length - 1);
  }
  // Has to come before the check for dates, or “May” typed alone would not find May.
  if (words.length === 1 && (words[0]!.key === first || words[0]!.key === `${first}'s`)) return span(0, 0);
  if (DATE_WORDS.has(first)) return null;
  // A bare first name is passed over, and the search goes on to a later one with better words
  // around it.
  for (const [at, { key }] of words.entries()) {
    if (key === `${first}'s`) return span(at, at);
    if (key !== first) continue;
    if (isBefore(at - 1)) return span(at - 1, at);
    // In “lease from our Ben” the name is word 3, “our” word 2 and “from” word 1, so the span runs
    // from 1 to 3.
    if (NAME_BRIDGE.has(words[at - 1]?.key ?? '') && isBefore(at - 2)) return span(at - 2, at);
    if (NAME_AFTER.has(words[at + 1]?.key ?? '')) return span(at, at + 1);
  }
  return null;
}

export function saysEveryone(text: string, team: { name: string } | null): boolean {
  if (!team || text.includes('@')) return false;
  const said = keysOf(text).join(' ');
  if (TEAM_ALONE.includes(said)) return true;
  // Padded like the phrases, so that one at the very start or end is found, too.
  const around = ` ${said} `;
  const name = keysOf(team.name).join(' ');
  if (TEAM_ASKS.some((phrase) => around.includes(phrase))) return true;
  if (name && around.includes(` ask ${name} `)) return true;
  const folded = fold(text.normalize('NFC'));
  return TEAM_ASKS_GLUED.some((phrase) => folded.includes(phrase));
}
