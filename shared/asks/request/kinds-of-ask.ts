// The kinds of file that an ask names, and the formats that it insists on: "the spreadsheet" may be of any format, "the
// xlsx" may not.

import { foldText } from '#shared/text/fold.ts';
import { allMatches, firstMatch } from '../text/all-matches.ts';
import { EN, VI } from '../words/lexicons.ts';
import { wordsIn } from '../words/vocabulary.ts';
import { genericKindHits, notKindSpans } from './generic-words.ts';
import {
  CODE_LANG_RE,
  extensionsOfProgram,
  IN_WORD_RE,
  KIND_EXTS_OF,
  KIND_RES,
  KIND_WORDS,
  namesFormat,
  type ParserKind,
  plainMatch,
} from './kind-tables.ts';

export interface AskKinds {
  kinds: ParserKind[];
  /** The kinds that the file must have. */
  held: ParserKind[];
  /** Words of held kinds that name a format, and the programming languages that were named. */
  heldWords: string[];
  heldExts: string[];
}

const MAX_INPUT = 2000;
/** A letter or a note may be a file of any kind. */
const LOOSE: readonly ParserKind[] = ['doc', 'text', 'email'];

/** "Màn hình" is a screen, whatever kind is named before it. */
const SCREEN_BEFORE = /m[àa]n\s$/iu;

const linkWords = (phrases: readonly string[]): string[][] =>
  phrases.map((phrase) => wordsIn(foldText(phrase))).filter((words) => words.length > 0);
const linksOf = (name: 'join' | 'fill' | 'with'): string[][] =>
  linkWords([EN, VI].flatMap(({ kindLinks }) => kindLinks?.[name] ?? []));

/** The words that stand between two kinds. */
const LINKS = {
  join: new Set(linksOf('join').flat()),
  fill: new Set(linksOf('fill').flat()),
  with: linksOf('with'),
};

/** The kinds that an ask names, in English, Vietnamese and the given languages. */
export function kindsOfAsk(text: unknown, locales: readonly string[] = []): AskKinds {
  if (typeof text !== 'string' || text.trim() === '')
    return { kinds: [], held: [], heldWords: [], heldExts: [] };
  try {
    const ask = text.slice(0, MAX_INPUT).normalize('NFC');
    const { kinds, held, words, extensions } = detectKinds(ask, locales);
    return {
      kinds,
      held,
      heldWords: [...new Set([...heldKindWords(ask, held), ...words])],
      heldExts: [...new Set([...heldKindExts(ask, held), ...extensions])],
    };
  } catch {
    return { kinds: [], held: [], heldWords: [], heldExts: [] };
  }
}

/** The kinds in the order in which they are named, those that the file must have, programming languages, and the extensions of named programs. */
export function detectKinds(
  text: string,
  locales: readonly string[] = [],
): { kinds: ParserKind[]; held: ParserKind[]; words: string[]; extensions: string[] } {
  const prepared = kindText(text);
  const isForeign = locales.length > 0 && !locales.includes('en') && !locales.includes('nl');
  const hits = [
    ...KIND_RES.flatMap(({ kind, re }) =>
      allMatches(re, prepared)
        .filter(({ index }) => !SCREEN_BEFORE.test(prepared.slice(Math.max(0, index - 4), index)))
        .map((match) => ({
          kind,
          start: match.index,
          end: match.index + match[0].length,
          firm: namesFormat(match[0]) || extensionsOfProgram(match[0], isForeign).length > 0,
        })),
    ),
    ...genericKindHits(
      prepared,
      locales.filter((locale) => locale !== 'en' && locale !== 'vi'),
    ).map(({ slot, at, end, firm }) => ({ kind: slot, start: at, end, firm })),
    ...allMatches(IN_WORD_RE, prepared).map(({ index, 0: { length } }) => ({
      kind: 'doc' as const,
      start: index,
      end: index + length,
      firm: true,
    })),
  ];
  const longest: typeof hits = [];
  for (const hit of hits.toSorted((a, b) => b.end - b.start - (a.end - a.start))) {
    if (!longest.some((other) => hit.start < other.end && other.start < hit.end)) longest.push(hit);
  }
  longest.sort((a, b) => a.start - b.start);
  const asked = longest.filter(
    (hit, at) => at === 0 || !isCarried(prepared.slice(longest[at - 1]!.end, hit.start)),
  );
  const languages = allMatches(CODE_LANG_RE, prepared).map(([name]) => plainMatch(name));
  const kinds = asked.map(({ kind }) => kind);
  const held = asked.filter(({ kind, firm }) => firm || !LOOSE.includes(kind)).map(({ kind }) => kind);
  if (languages.length > 0) {
    kinds.push('code');
    held.push('code');
  }
  const extensions = asked.flatMap(({ start, end }) =>
    extensionsOfProgram(prepared.slice(start, end), isForeign),
  );
  return { kinds: heard(kinds), held: heard(held), words: [...new Set(languages)], extensions };
}

/** The words by which held kinds name a format. */
export function heldKindWords(text: string, held: readonly ParserKind[]): string[] {
  const prepared = kindText(text);
  const words = KIND_RES.filter(({ kind }) => isHeld(kind, held))
    .flatMap(({ re }) => allMatches(re, prepared).map(([match]) => match))
    .filter(namesFormat)
    .flatMap((match) => plainMatch(match).split(' '));
  return [...new Set(words)];
}

/** The file extensions that the words of held kinds mean. */
export function heldKindExts(text: string, held: readonly ParserKind[]): string[] {
  const prepared = kindText(text);
  const found = new Set<string>();
  for (const { kind, re } of KIND_RES) {
    if (!held.includes(kind)) continue;
    const { ext } = KIND_WORDS[kind];
    const isPlural = (word: string): boolean => word.endsWith('s') && ext.includes(word.slice(0, -1));
    for (const match of allMatches(re, prepared)) {
      const name = plainMatch(match[0]);
      if (ext.includes(name)) {
        const singular = isPlural(name) ? name.slice(0, -1) : name;
        const meant =
          prepared[match.index - 1] === '.'
            ? [singular]
            : ext.filter((word) => word.startsWith(singular) && !isPlural(word));
        for (const extension of meant) found.add(extension);
      }
      for (const extension of extensionsNamed(name)) found.add(extension);
    }
  }
  return [...found];
}

/** The kinds named at the very start of a text. */
export function kindsAt(text: string): ParserKind[] {
  const start = text.normalize('NFC').trimStart();
  const begins = (re: RegExp): boolean => firstMatch(re, start)?.index === 0;
  const kinds = KIND_RES.filter(({ re }) => begins(re)).map(({ kind }) => kind);
  return heard(begins(CODE_LANG_RE) ? [...kinds, 'code'] : kinds);
}

/** Whether a single word names a kind of file. */
export function namesFileKind(word: string): boolean {
  return kindsAt(word).length > 0;
}

/** The text over which patterns of kinds run: what only sounds like one is blank, and all offsets stay. */
export function kindText(text: string): string {
  let prepared = text;
  for (const [start, end] of notKindSpans(text)) {
    prepared = prepared.slice(0, start) + ' '.repeat(end - start) + prepared.slice(end);
  }
  return prepared;
}

function extensionsNamed(name: string): readonly string[] {
  const known = KIND_EXTS_OF.get(name);
  if (known) return known;
  const ending = EN.plural.endings.find(
    (plural) => name.endsWith(plural) && KIND_EXTS_OF.has(name.slice(0, -plural.length)),
  );
  return ending === undefined ? [] : KIND_EXTS_OF.get(name.slice(0, -ending.length))!;
}

/** "The email with the invoice as a pdf": what stands after "with" comes along, it isn't asked for. */
function isCarried(between: string): boolean {
  const words = wordsIn(foldText(between));
  const at = words.findIndex((_, index) =>
    LINKS.with.some((phrase) => phrase.every((word, offset) => words[index + offset] === word)),
  );
  return at >= 0 && words.slice(at + 1).every((word) => LINKS.fill.has(word) || LINKS.join.has(word));
}

function isHeld(kind: ParserKind, held: readonly ParserKind[]): boolean {
  return held.includes(kind) || (kind === 'recording' && (held.includes('audio') || held.includes('video')));
}

/** Each kind once; a recording can be heard or seen. */
function heard(kinds: readonly ParserKind[]): ParserKind[] {
  return [
    ...new Set(kinds.flatMap((kind): ParserKind[] => (kind === 'recording' ? ['audio', 'video'] : [kind]))),
  ];
}
