// What the service has written, as people read it: without the ids that it cites and without its own words for things.
import { IDENTIFIERS, PHRASES, SPOKEN, STEP_PHRASES } from './say-tables.ts';

/** Parts are shown one after the other, with nothing between them. */
export interface DisplayPart {
  s: string;
  /** It is stressed. */
  em: boolean;
}

/** The same in one text, for places that can't stress a word. */
export function say(text: string | null | undefined): string {
  return sayParts(text)
    .map(({ s }) => s)
    .join('');
}

export function sayParts(text: string | null | undefined): DisplayPart[] {
  if (!text) return [];
  const clean = cleaned(text);
  const tokens = tokensOf(clean);
  if (tokens.length === 0) return [{ s: clean, em: false }];

  const isRun = (first: Token | undefined, second: Token | undefined): boolean =>
    first !== undefined &&
    second !== undefined &&
    SPOKEN.has(first.word) &&
    SPOKEN.has(second.word) &&
    RUN_GAP.test(clean.slice(first.at + first.word.length, second.at));
  const parts: DisplayPart[] = [];
  let end = 0;
  tokens.forEach((token, i) => {
    const { word, at, kind } = token;
    parts.push({ s: clean.slice(end, at), em: false });
    const small = word.toLowerCase().replaceAll('_', ' ');
    if (kind === 'phrase') parts.push({ s: PHRASES[word]!, em: false });
    else if (kind === 'enumeration') parts.push({ s: small, em: false });
    else if (isRun(tokens[i - 1], token) || isRun(token, tokens[i + 1])) {
      parts.push({ s: word.charAt(0) + small.slice(1), em: false });
    } else parts.push({ s: small, em: true });
    end = at + word.length;
  });
  parts.push({ s: clean.slice(end), em: false });
  return recase(merged(parts));
}

/** Sentences begin with a capital, also where one ends in a part and the next begins in another. */
export function recase(parts: readonly DisplayPart[]): DisplayPart[] {
  let startsSentence = true;
  let isStopped = false;
  const recased = (character: string): string => {
    if (/[a-z]/.test(character) && startsSentence) {
      startsSentence = false;
      return character.toUpperCase();
    }
    if (/[\n\r\u2028\u2029]/.test(character)) {
      startsSentence = true;
      isStopped = false;
    } else if (/\s/.test(character)) {
      startsSentence ||= isStopped;
      isStopped = false;
    } else if (/[.?!]/.test(character)) isStopped = true;
    else if (!/["'“‘(]/.test(character)) startsSentence = isStopped = false;
    return character;
  };
  return parts.map(({ s, em }) => ({ s: Array.from(s, recased).join(''), em }));
}

/** "(belief 3f2a90c1)", "(3f2a90c1-…)", "(see belief 3f2a90c1 — the price)", with the blanks before it. */
const CITATION =
  /(?<!\s)\s*\([ \t]*(?:[A-Za-z][\w-]*\s+){0,3}[0-9a-f]{8}(?:-[0-9a-f-]+)?(?:[ \t]*[—–-][^)]*)?[ \t]*\)/g;
const STEP = /\b(?:the )?(OUTPUT|EDITOR|PUBLISH)\s+(?:buckets?|steps?)\b/g;
/** Not in an address, nor in the name of a file. */
const IDENTIFIER = /(?<![\w./@-])[a-z][a-z0-9]*(?:_[a-z0-9]+)+(?!\.?\w|[/@-])/g;
const ADDRESS_OR_CAPITALS = /\b(?:https?:\/\/|www\.)\S+|\b[A-Z][A-Z0-9]+(?:_[A-Z0-9]+)*\b/g;
/** Values beside each other: "WEAK → STRONG", "WEAK to MODERATE". */
const RUN_GAP = /^(?:\s*(?:→|->|\/|,)\s*|\s+(?:to|and|or)\s+)$/;

function cleaned(text: string): string {
  return text
    .replace(CITATION, '')
    .replace(STEP, (_, step: keyof typeof STEP_PHRASES) => STEP_PHRASES[step])
    .replace(/\b[Tt]he model\b/g, 'Kelvora')
    .replace(IDENTIFIER, (word) =>
      Object.hasOwn(IDENTIFIERS, word) ? IDENTIFIERS[word]! : word.replaceAll('_', ' '),
    );
}

interface Token {
  word: string;
  at: number;
  kind: 'phrase' | 'enumeration' | 'loose';
}

/** Without those that stay as they are. */
function tokensOf(text: string): Token[] {
  return Array.from(text.matchAll(ADDRESS_OR_CAPITALS)).flatMap(({ 0: word, index: at }) => {
    const kind = kindOf(word);
    return kind ? [{ word, at, kind }] : [];
  });
}

function kindOf(word: string): Token['kind'] | null {
  if (Object.hasOwn(PHRASES, word)) return 'phrase';
  if (/^[A-Z0-9]+_[A-Z0-9_]+$/.test(word)) return 'enumeration';
  return SPOKEN.has(word) ? 'loose' : null;
}

/** Neighbours that aren't stressed are one part. */
function merged(parts: readonly DisplayPart[]): DisplayPart[] {
  const whole: DisplayPart[] = [];
  for (const part of parts) {
    const last = whole.at(-1);
    if (!part.s) continue;
    if (last && !last.em && !part.em) last.s += part.s;
    else whole.push({ ...part });
  }
  return whole;
}
