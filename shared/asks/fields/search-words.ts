// Takes the words of asks apart: those that belong to asking, and those that say what is asked for.

import { fold, foldText } from '#shared/text/fold.ts';
import { allMatches } from '../text/all-matches.ts';
import { foldWithMap } from '../text/fold-map.ts';
import { askLocales } from '../words/ask-locales.ts';
import { alternativesOf, phrasePieces } from '../words/compile.ts';
import { lexFind, overlap } from '../words/lex-readers.ts';
import type { Lexicon, ValueSlot } from '../words/lexicon.ts';
import { EN, LEXICONS, lexes, VI } from '../words/lexicons.ts';
import { stopFold, stopSet } from '../words/stop-words.ts';
import { HEADS, plainPhrase, wordsIn } from '../words/vocabulary.ts';

/** The most that is read of an ask. */
export const MAX_TEXT = 2000;

const setOf = (words: string): ReadonlySet<string> => new Set(words.split(' '));

export const EN_PREP = setOf(
  'of for from on in at by with to about under per as since until before after into within',
);
/** Words that may follow the name of a value without changing what it is. */
export const EN_TAIL = setOf(
  'please pls thanks now today again exactly currently ago last this there here is was',
);
export const EN_FILEISH = setOf(
  'file files document documents doc docs pdf copy copies scan scans letter letters form forms paper papers photo photos picture pictures screenshot screenshots statement statements certificate certificates report reports',
);
/** The fields of a lexicon that belong to asking. */
export const OWN_FIELDS = [
  'frame',
  'filler',
  'value.ask',
  'value.askAmount',
  'value.askDate',
  'value.amount',
  'value.date',
  'value.number',
  'value.other',
] as const;

/** Words by which an ask for a value is known. */
export const TRIGGER_WORDS = setOf(
  'what whats which when whens how much many tell know remind give need want send find show get look check read out cual cuanto cuando dime gi nao bao nhieu khi may xem hoi biet',
);
/** Words for the form of a value. */
export const SHAPE_WORDS = setOf(
  'number numbers num no nr code codes id ids digit digits value amount total sum date exact full numero codigo importe fecha so ma ngay tong tien',
);
export const GENERIC: ReadonlySet<string> = new Set([
  ...stopSet(EN),
  ...EN.filler.flatMap((phrase) => wordsIn(fold(plainPhrase(phrase)).replace(/['’]/g, ''))),
  ...setOf(
    'de del la el los las le les du des un una une y et mi tu su por favor para cua cho toi minh em anh chi nhe voi cai la o va cac nhung duoc khong gium giup voi ban oi',
  ),
  ...setOf('file files document documents doc docs copy company companies firm cong ty empresa entreprise'),
]);

const enHeads = new Map<string, ValueSlot>(
  HEADS.toReversed().flatMap((head) =>
    EN.value[head].map((phrase): [string, ValueSlot] => [fold(phrase), head]),
  ),
);

/** What kind of value an English phrase names: "the amount due on the lease" an amount, "the lease" none. */
export function englishHead(phrase: string): ValueSlot | undefined {
  const words = phrase.split(/\s+/).filter(Boolean);
  const at = words.findIndex((word, index) => index > 0 && EN_PREP.has(word));
  const noun = withoutTail(at < 0 ? words : words.slice(0, at), /^(?:(?:19|20)\d\d|q[1-4])$/);
  const last = noun.at(-1);
  if (last === undefined || EN_FILEISH.has(last)) return undefined;
  if (last === 'due' && noun.length > 1 && headOf(noun.slice(0, -1)) === 'amount') return 'amount';
  const head = headOf(noun);
  if (head || at < 0) return head;
  const whole = withoutTail(words, /^(?:19|20)\d\d$/);
  const other = headOf(whole);
  return other === 'amount' || EN_PREP.has(whole.at(-2) ?? '') ? undefined : other;
}

function withoutTail(words: readonly string[], number: RegExp): string[] {
  const rest = [...words];
  while (rest.length > 1 && (EN_TAIL.has(rest.at(-1)!) || number.test(rest.at(-1)!))) rest.pop();
  return rest;
}

function headOf(words: readonly string[]): ValueSlot | undefined {
  const last = words.at(-1) ?? '';
  const pair = words.slice(-2).join(' ');
  const forms = [pair, pair.replace(/s$/, ''), last];
  if (last.length > 3 && last.endsWith('s')) forms.push(last.replace(/e?s$/, ''), last.slice(0, -1));
  return forms.map((form) => enHeads.get(form)).find((head) => head !== undefined);
}

/** The words of an ask that belong to asking, in the languages in which it is written. */
export function ownLanguageWords(text: string): Set<string> {
  const found = new Set<string>();
  try {
    const { folded } = foldWithMap(text.slice(0, 300).normalize('NFC'));
    const tokens = allMatches(/[\p{L}\p{N}\p{M}]+/gu, folded).map((match) => ({
      word: match[0],
      start: match.index,
      end: match.index + match[0].length,
    }));
    for (const lexicon of lexes(askLocales(text))) {
      const stops = stopSet(lexicon);
      for (const { word } of tokens) if (stops.has(stopFold(word))) found.add(word);
      for (const field of OWN_FIELDS) {
        const hits = lexFind(lexicon, field, phrasesOfField(lexicon, field), folded);
        for (const token of tokens) if (hits.some((hit) => overlap(hit, token))) found.add(token.word);
      }
    }
  } catch {
    // What was found until then still helps.
  }
  return found;
}

function phrasesOfField(lexicon: Lexicon, field: (typeof OWN_FIELDS)[number]): string[] {
  if (field === 'frame' || field === 'filler') return lexicon[field];
  return lexicon.value[field.slice('value.'.length) as ValueSlot];
}

/** The folded words of a text that say what it is about, each once. */
export function contentWords(
  text: string,
  { dropTriggers = false }: { dropTriggers?: boolean } = {},
): string[] {
  const words = (foldText(text.normalize('NFC')).match(/[\p{L}\p{N}\p{M}]+(?:['’]s(?![\p{L}\p{N}]))?/gu) ?? [])
    .map((word) => word.replace(/['’]s$/, ''))
    // "Ô tô" is one word that is written as two.
    .flatMap((word, at, all) => {
      if (word === 'o' && all[at + 1] === 'to') return ['oto'];
      return word === 'to' && all[at - 1] === 'o' ? [] : [word];
    });
  return [...new Set(words)].filter(
    (word) =>
      (word.length > 1 || /\p{N}/u.test(word)) &&
      !/^\p{N}{1,2}$/u.test(word) &&
      !GENERIC.has(word) &&
      !SHAPE_WORDS.has(word) &&
      !(dropTriggers && TRIGGER_WORDS.has(word)),
  );
}

/** What people say before the thing, in folded text: "can you send me", "me puedes mandar". */
export const LEAN_RE = new RegExp(
  `^(?:${[EN, VI, LEXICONS.es]
    .flatMap((lexicon) => (lexicon ? [...lexicon.frame, ...lexicon.filler] : []))
    .map(phraseSource)
    .toSorted((a, b) => b.length - a.length)
    .join('|')})(?![\\p{L}\\p{N}])`,
  'u',
);

/** What was typed, without the words of asking before it; as it was when nothing else was typed. */
export function fileSearchWords(typed: unknown): string {
  const text = (typeof typed === 'string' ? typed : '').slice(0, MAX_TEXT).replace(/\s+/g, ' ').trim();
  let rest = text.normalize('NFC');
  for (let round = 0; round < 3; round++) {
    const start = rest.replace(/^[¿¡\s]+/, '');
    const lean = LEAN_RE.exec(fold(start));
    if (!lean) break;
    rest = start.slice(lean[0].length).replace(/^[\s,;:]+/, '');
  }
  rest = rest.replace(/^[¿¡\s]+/, '');
  let end = rest.length;
  while (end > 0 && /[\s?？!.。,;:]/.test(rest[end - 1]!)) end--;
  return rest.slice(0, end) || text;
}

function phraseSource(phrase: string): string {
  const literal = (text: string): string =>
    fold(text)
      .replace(/[.*+?^${}()|[\]\\/]/g, '\\$&')
      .replace(/\s+/g, '\\s')
      .replace(/['’]/g, "['’]?");
  return phrasePieces(phrase)
    .map((piece) => {
      const alternatives = alternativesOf(piece);
      return alternatives ? `(?:${alternatives.map(literal).join('|')})` : literal(piece);
    })
    .join('');
}
