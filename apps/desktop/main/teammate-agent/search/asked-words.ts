// The words by which files are looked up for an ask: what names the thing, without all that narrows it or only frames it.
// "The video of the harbour longer than 2 minutes" is "harbour".
import { contentWords, fileSearchWords } from '#shared/asks/fields/search-words.ts';
import { singularWords } from '#shared/asks/reader/kinds/singulars.ts';
import { readAddress, TYPES } from '#shared/asks/reader/kinds/street-address.ts';
import { withoutNegated } from '#shared/asks/reader/negation/neg-words.ts';
import { addresseesOf, greetingsIn } from '#shared/asks/reader/people/addressees.ts';
import { kinFrame, readKin } from '#shared/asks/reader/people/kin.ts';
import { withoutConsumed } from '#shared/asks/reader/without-consumed.ts';
import type { ConstraintReading } from '#shared/asks/records/ask-reading.ts';
import type { RequestReading } from '#shared/asks/records/request-reading.ts';
import { genericUnparticle } from '#shared/asks/request/particles.ts';
import { askTokens } from '#shared/asks/time/tokens.ts';
import { askLocales } from '#shared/asks/words/ask-locales.ts';
import { lexes } from '#shared/asks/words/lexicons.ts';
import { genericStop, stopFold } from '#shared/asks/words/stop-words.ts';
import { fold } from '#shared/text/fold.ts';
import { folderWords } from './folder-words.ts';
import { wordsOf } from './index-words.ts';
import { withoutTitles } from './named-people.ts';

/** "L'última nòmina", "May's payslip" */
const ELIDED = /(?<!\p{L})\p{L}(?=['’]\p{L}{2})|(?<=[\p{L}\p{N}]['’])s(?![\p{L}\p{N}])/gu;

/** Folded, each once. */
export function askedWords(
  typed: string,
  { query, names, kinds }: RequestReading,
  constraints: ConstraintReading,
): string[] {
  const text = typed.normalize('NFC');
  const locales = askLocales(text);
  const words = wordsOf(inSingular(leftOf([query, ...names].join(' '), constraints), locales));
  const framing = new Set([
    ...addresseesOf(text),
    ...greetingsIn(text),
    ...kinFrame(text, readKin(text)),
    ...streetWords(text),
    // "2024年度"
    ...(text.includes('年度') ? ['度', '年度'] : []),
  ]);
  const named = withoutFolder(
    words.filter((word) => !framing.has(word) && !CALLED.has(word)),
    text,
  );
  // Files called "Notes" may be of any format. "The papers from 2024" are all of that year, whatever they are called.
  const isKindOnly =
    kinds.length === 0 &&
    constraints.consumed.length === 0 &&
    constraints.kinds.some((kind) => kind === 'text' || kind === 'doc');
  if (named.length === 0 && (!constraints.any || isKindOnly)) {
    const rest = constraints.any ? withoutNegated(constraints.keywords, constraints) : text;
    return withoutGlue(contentWords(fileSearchWords(rest), { dropTriggers: true }), text, locales);
  }
  const elided = new Set(fold(text).match(ELIDED));
  return withoutTitles(withoutGlue(named, text, locales), text).filter((word) => !elided.has(word));
}

/** Whoever says nothing but "the folder" may mean one that is called so. */
function withoutFolder(words: string[], text: string): string[] {
  const folder = new Set(folderWords(text));
  const rest = words.filter((word) => !folder.has(word));
  return rest.length > 0 ? rest : words;
}

/** In the form in which the words of an ask are looked for: "Mietverträge" is "Mietvertrag", and "Marcos" somebody's name. */
export function inSingular(text: string, locales: readonly string[]): string {
  const words = text.split(/\s+/).filter(Boolean);
  const [, ...singular] = singularWords([NO_WORD, ...words], locales[0]);
  // A language may have another name for one of them.
  return (singular.length === words.length ? singular : words).join(' ');
}

/** Only the first word of an ask has its capital for nothing. */
const NO_WORD = '·';

/** Without what the ask's other words are understood by. */
function leftOf(named: string, constraints: ConstraintReading): string {
  const { any, consumed, keywords } = constraints;
  if (!any) return named;
  const kept = askTokens(withoutNegated(keywords, constraints)).map(({ f }) => f);
  return withoutConsumed(withoutNegated(named, constraints), { consumed, kept });
}

const DIRECTIONS = ['n', 's', 'e', 'w', 'north', 'south', 'east', 'west'];
const UNITS = ['unit', 'apt', 'apartment', 'suite', 'ste', 'can', 'ho', 'phong'];

/** In an address, what people write in many ways: "123 N Main St" is "123 Main". */
function streetWords(text: string): string[] {
  const address = readAddress(text);
  if (!address) return [];
  const types = [...TYPES].flatMap(([word, type]) => (type === address.type ? [word] : []));
  return [...types, ...(address.unit ? UNITS : DIRECTIONS)];
}

/** Whatever has a capital, or owns something. */
const NAMES = /\p{Lu}[\p{L}\p{M}]*|[\p{L}\p{M}]+(?=['’]s(?!\p{L}))/gu;

/** "계약서를" is "계약서"; "の" and "de" are nothing. Folded, a Vietnamese stop word is many others: "họ" and "hồ". */
function withoutGlue(words: readonly string[], text: string, locales: readonly string[]): string[] {
  const particles = new Set(
    lexes(locales).flatMap(({ boundary, particles }) => (boundary === 'none' ? particles : [])),
  );
  // What stands alone is what is wanted: "pas" is a passport, too.
  const isAlone = words.length === 1 && askTokens(text).length === 1;
  const stops = genericStop(locales.includes('vi') || isAlone ? [] : locales);
  // Ben is a stop word of other languages.
  const names = new Set((text.match(NAMES) ?? []).map(fold));
  const links = locales.includes('vi') ? new Set<string>() : LINKS;
  const isGlue = (word: string) =>
    particles.has(word) ||
    CALLED.has(word) ||
    ((stops.has(stopFold(word)) || links.has(word)) && !names.has(word));
  return words.map((word) => genericUnparticle(word, locales)).filter((word) => !isGlue(word));
}

/** Before the name of a file. */
const CALLED: ReadonlySet<string> = new Set(['called', 'named', 'titled']);

/** "Fotos von Anna" is too little to tell the language by, and these name nothing in those that have them. */
const LINKS: ReadonlySet<string> = new Set(['von', 'vom', 'zum', 'des', 'de', 'du', 'di', 'della']);
