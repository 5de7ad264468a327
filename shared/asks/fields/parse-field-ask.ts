// Whether an ask is after a value instead of a file: "what's our EIN", "số tài khoản của Hoa". "The EIN letter" and "the
// invoice with the account number" are files.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import { matchFamilies } from '../families/match-families.ts';
import { strippedSpans } from '../request/generic-words.ts';
import { KIND_RES } from '../request/kind-tables.ts';
import { allMatches } from '../text/all-matches.ts';
import { lexFind } from '../words/lex-readers.ts';
import { EN, VI } from '../words/lexicons.ts';
import { fieldDefs } from './field-table.ts';

/** A field of the table that an ask wants, and the words that name it. */
export interface FieldAsk {
  field: string;
  start: number;
  end: number;
}

interface FieldPhrase {
  field: string;
  isVietnamese: boolean;
}

const MAX_INPUT = 2000;

const PHRASES = fieldPhrases();
const FIELD_RE = phraseRe([...PHRASES.keys()]);

/** What may follow the English name of a value without making it a part of something else: "account number of". */
const VALUE_ENDS_RE =
  /^(?:['’]s)?\s*(?:$|[.,;:!?)/&]|(?:19|20)\d\d(?!\d)|(?:of|for|from|on|in|at|to|with|by|and|or|as|is|are|was|were|we|i|you|they|he|she|it|that|which|please|pls|plz|thanks|thank|asap|again|now|today|here|cua|cho|la|nhe|a|voi|ben|cong)(?!\p{L}))/u;
/** The value stands on a file, and the file is asked for: "the photo of", "an invoice with". */
const FILE_JOIN_RE =
  /(?<!\p{L})(?:with|of|that|containing|showing|including|where|without|from|for|on|at|has|having|co|kem|chua|voi)(?!\p{L})/u;
/** "Proof of address" is a paper, too. */
const PAPER_OF_RE = /(?<!\p{L})(?:proof|evidence|confirmation|change|list|copy|photo|picture|scan)\s+of\s+$/u;
/** Vietnamese papers that hold a value: "giấy xác nhận số tài khoản". */
const VI_PAPER_RE = /(?<!\p{L})(?:giay|ban\s(?:sao|scan|chup)|mau|thu|to\skhai|danh\ssach)(?!\p{L})/u;
/** A time or a circumstance of something else: "on my birthday". */
const ASIDE_RE =
  /(?<!\p{L})(?:on|from|at|since|before|after|during|with|without|by|about|via|near)\s+(?:\p{L}+['’]?s?\s+){0,2}$/u;
/** "Chụp bằng điện thoại", "trong điện thoại" */
const VI_ASIDE_RE = /(?<!\p{L})(?:bang|tren|trong|qua|(?:chup|quay)\s+tu)\s+(?:(?:cai|chiec)\s+)?$/u;
/** "How much was the electricity", "when is the rent due"; "hết hạn" is said of passports. */
const OWED_RE =
  /(?<!\p{L})(?:due|pay|payable)(?!\p{L})|(?<!\p{L}|(?:het|con)\s)(?:han|dong tien|thanh toan|nop tien)(?!\p{L})/u;

/** The patterns of this reader, to be made ready before the first ask. */
export function _fieldParseRegexes(): RegExp[] {
  return [FIELD_RE, VALUE_ENDS_RE, FILE_JOIN_RE, PAPER_OF_RE, VI_PAPER_RE, ASIDE_RE, VI_ASIDE_RE, OWED_RE];
}

/** The fields whose values an ask wants, each once, in its order; none when it wants a file. */
export function parseFieldAsk(text: unknown): FieldAsk[] {
  if (typeof text !== 'string' || text.trim() === '') return [];
  const ask = text.slice(0, MAX_INPUT).normalize('NFC');
  const folded = fold(ask);
  const asks: FieldAsk[] = [];
  let files: { start: number; end: number }[] | undefined;
  let request: string | undefined;
  for (const match of allMatches(FIELD_RE, folded)) {
    const known = PHRASES.get(match[0].replace(/[\s\-_.]+/g, ' '));
    if (!known || asks.some(({ field }) => field === known.field)) continue;
    const start = match.index;
    const end = start + match[0].length;
    files ??= namedFiles(ask);
    request ??= withoutFrames(ask, folded);
    if (isAsked(request, files, start, end, known.isVietnamese)) asks.push({ field: known.field, start, end });
  }
  return asks.length > 0 ? asks : questionOf(folded);
}

function isAsked(
  request: string,
  files: readonly { start: number; end: number }[],
  start: number,
  end: number,
  isVietnamese: boolean,
): boolean {
  // "Phone bill"
  if (files.some((file) => file.start <= start && file.end > end)) return false;
  const after = request.slice(end);
  if (/^\s*[.:#]?\s*\p{N}{3,}/u.test(after) && !/^\s*(?:19|20)\d\d(?!\d|[-/]\d)/.test(after)) return false;
  if (!isVietnamese && !VALUE_ENDS_RE.test(after)) return false;
  const before = request.slice(0, start);
  if (ASIDE_RE.test(before.slice(-40)) || PAPER_OF_RE.test(before.slice(-40))) return false;
  if (isVietnamese && (VI_PAPER_RE.test(before) || VI_ASIDE_RE.test(before.slice(-40)))) return false;
  const file = files.findLast((other) => other.end <= start);
  if (!file) return true;
  // In Vietnamese the first noun is what is asked for.
  return !isVietnamese && !FILE_JOIN_RE.test(request.slice(file.end, start));
}

/** "How much" and "when" ask for a total and its day without naming them. */
function questionOf(folded: string): FieldAsk[] {
  for (const lexicon of [EN, VI]) {
    const [amount] = lexFind(lexicon, 'value.askAmount', lexicon.value.askAmount, folded);
    if (amount) return [{ field: 'total', start: amount.start, end: amount.end }];
    const [date] = lexFind(lexicon, 'value.askDate', lexicon.value.askDate, folded);
    if (date && OWED_RE.test(folded)) return [{ field: 'due.date', start: date.start, end: date.end }];
  }
  return [];
}

function namedFiles(ask: string): { start: number; end: number }[] {
  const kinds = KIND_RES.flatMap(({ re }) =>
    allMatches(re, ask).map((match) => ({ start: match.index, end: match.index + match[0].length })),
  );
  return [...matchFamilies(ask), ...kinds].sort((a, b) => a.start - b.start);
}

/** The folded ask with its polite words and questions blanked, so that "looking for" joins nothing. */
function withoutFrames(ask: string, folded: string): string {
  const spans = strippedSpans(ask, ['en', 'vi'], ['filler', 'frame']).concat(
    [EN, VI].flatMap((lexicon) =>
      lexFind(lexicon, 'value.ask', lexicon.value.ask, folded).map(({ start, end }): [number, number] => [
        start,
        end,
      ]),
    ),
  );
  let out = folded;
  for (const [start, end] of spans) out = out.slice(0, start) + ' '.repeat(end - start) + out.slice(end);
  return out;
}

function fieldPhrases(): Map<string, FieldPhrase> {
  const phrases = new Map<string, FieldPhrase>();
  for (const { id, ask } of fieldDefs()) {
    for (const [list, isVietnamese] of [
      [ask.en, false],
      [ask.vi, true],
    ] as const) {
      for (const phrase of list) {
        const key = fold(phrase)
          .replace(/[\s\-_.]+/g, ' ')
          .trim();
        if (!phrases.has(key)) phrases.set(key, { field: id, isVietnamese });
      }
    }
  }
  return phrases;
}
