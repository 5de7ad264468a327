// The whole reading of a request: whether it wants one file, several or a value, the things that it lists, and its days.

import { matchFamilies } from '../families/match-families.ts';
import { parseFieldAsk } from '../fields/parse-field-ask.ts';
import type { FamilyHit } from '../records/family-hit.ts';
import type { RequestReading, RequestReadingV2, RequestShape } from '../records/request-reading.ts';
import { EN, VI } from '../words/lexicons.ts';
import { detectDateRange } from './date-range.ts';
import { CONNECT_RE, splitItems } from './items.ts';
import { parseRequest } from './parse-request.ts';
import { PERIOD_RANGE_RES } from './period-range.ts';
import { withoutLeftOutTimes } from './without-left-out.ts';

export interface RequestOptions {
  now?: Date;
  /** The month in which a fiscal year starts. */
  fyStartMonth?: number;
}

/** The most that is read of an ask. */
export const MAX_INPUT = 2000;

export const ALL_RE =
  /(?<!\p{L})(?:all|every|everything|whole\s{1,3}(?:set|lot)|full\s{1,3}set|tất\s{1,3}cả|tat\s{1,3}ca|toàn\s{1,3}bộ|toan\s{1,3}bo|mọi|(?:gửi|lấy|cho|xem|tải)\s{1,3}hết|alle|sämtliche|todos|todas|tous|toutes|tutti|tutte|wszystkie|все|tüm|bütün|semua|كل|جميع|सभी|सारे|सारी|सारा)(?![\p{L}\p{M}])|すべて|全て|全部|所有|모든|모두|전부/iu;
export const NOT_ALL_RE =
  /(?<!\p{L})(?:not\s{1,3}(?:all|every)|(?:after|above|at|in|first\s{1,3}of|over|that['’]?s|that\s{1,3}is)\s{1,3}all|all\s{1,3}(?:right|about|day|night|set|good|in\s{1,3}one|of\s{1,3}a\s{1,3}sudden)|every\s{1,3}(?:day|week|month|year|time|other)|không\s{1,3}phải\s{1,3}tất\s{1,3}cả)(?!\p{L})/iu;
/** A plural within a few words after "all"; "everything" is one by itself. */
export const ALL_PLURAL_RE =
  /(?<!\p{L})(?:all|every)(?:\s{1,3}[\p{L}'’]{1,20}){0,3}?\s{1,3}(?!(?:this|his|hers|its|ours|yours|theirs|was|is|does|has|always|less|plus|thanks|as|us|yes|days|weeks|months|years)(?!\p{L}))(\p{L}{2,20}(?<![suiá])s)(?!\p{L})|(?<!\p{L})everything(?!\p{L})/iu;

const prep = (words: string): string => `(?:${words})(?!\\p{L})`;
/** The same in other languages: all papers, or everything about something. "Tout de suite" is nothing to send. */
const ALL_PAPERS_RE = new RegExp(
  `(?<!\\p{L})(?:${[
    '(?:alle|sämtliche)\\s{1,3}(?:\\p{L}{2,20}\\s{1,3})?(?:unterlagen|dateien|dokumente|papiere|akten|schreiben|bestanden|documenten|stukken|papieren)',
    'tou(?:s|tes)\\s{1,3}les\\s{1,3}(?:fichiers|documents|papiers|pièces)',
    'tod[oa]s\\s{1,3}(?:l[oa]s|[oa]s)\\s{1,3}(?:archivos|documentos|papeles|ficheros|arquivos|ficheiros|papéis)',
    'tutt[ie]\\s{1,3}(?:i|gli|le)\\s{1,3}(?:file|documenti|carte)',
    'wszystkie\\s{1,3}(?:pliki|dokumenty|papiery)',
    'все\\s{1,3}(?:файлы|документы|бумаги)',
    `alles\\s{1,3}${prep('zu|zum|zur|über|von|vom|für|over|voor|van')}`,
    `tout\\s{1,3}${prep('sur|concernant|pour|ce\\s{1,3}qu[ie]|à\\s{1,3}propos')}`,
    `todo\\s{1,3}${prep('sobre|lo\\s{1,3}(?:de|que)|acerca')}`,
    `tudo\\s{1,3}${prep('sobre|o\\s{1,3}que|acerca')}`,
    `tutto\\s{1,3}${prep('su|sul|sulla|sullo|sui|quello|riguardo')}`,
    `wszystko\\s{1,3}${prep('o|na\\s{1,3}temat|dla')}`,
    `вс[её]\\s{1,3}${prep('о|об|по|про|для')}`,
  ].join('|')})(?!\\p{L})`,
  'iu',
);

const NUMERALS = [...EN.numerals.slice(1).flat(), ...VI.numerals.flat()]
  .filter((word) => word !== 'năm' && word !== 'một')
  .map((word) => word.replace(/\s+/g, '\\s'))
  .toSorted((a, b) => b.length - a.length)
  .join('|');
/** A count, at most two words before a thing: "the last 3 signed". A day or month isn't one. */
export const COUNT_BEFORE_RE = new RegExp(
  `(?<![\\p{L}\\p{N}.,/-]|(?<!\\p{L})(?:tháng|thang|ngày|ngay|quý|quy)\\s)(?:\\d{1,3}|${NUMERALS}|năm(?=\\s$)|(?:a\\s)?(?:few|couple(?:\\sof)?)|several|some|vài|mấy|một\\ssố)\\s(?:\\p{L}{1,12}\\s){0,2}$`,
  'iu',
);
const VI_PLURAL_BEFORE = /(?:^|\s)(?:các|những|cac|nhung)\s+(?:\S+\s+)?$/iu;
const COUNT_REACH = 30;
const PLURAL_REACH = 20;

export function parseRequestV2(
  text: unknown,
  { now = new Date(), fyStartMonth = 1 }: RequestOptions = {},
): RequestReadingV2 {
  const reading = parseRequest(text, now);
  try {
    return { ...reading, ...shapeOf(text, reading, now, fyStartMonth) };
  } catch {
    return { ...reading, shape: 'file' };
  }
}

/** The patterns of this reading and of periods, to be made ready before the first ask. */
export function _parseV2Regexes(): RegExp[] {
  return [ALL_RE, NOT_ALL_RE, ALL_PLURAL_RE, ALL_PAPERS_RE, COUNT_BEFORE_RE, CONNECT_RE, ...PERIOD_RANGE_RES];
}

function shapeOf(
  text: unknown,
  { kinds }: RequestReading,
  now: Date,
  fyStartMonth: number,
): Omit<RequestReadingV2, keyof RequestReading> {
  if (typeof text !== 'string') return { shape: 'file' };
  const ask = text.slice(0, MAX_INPUT).normalize('NFC').replace(/\s+/gu, ' ').trim();
  if (ask === '') return { shape: 'file' };
  // In small letters, the Turkish capital would be two characters, and nothing be found at its place.
  const hits = matchFamilies(ask.replaceAll('İ', 'I'));
  const items = splitItems(ask, hits);
  const isCounted = ({ start }: FamilyHit): boolean =>
    COUNT_BEFORE_RE.test(ask.slice(Math.max(0, start - COUNT_REACH), start));
  const isPlural = ({ plural, start }: FamilyHit): boolean =>
    plural || VI_PLURAL_BEFORE.test(ask.slice(Math.max(0, start - PLURAL_REACH), start));
  const saysAll = ALL_RE.test(ask) && !NOT_ALL_RE.test(ask);
  const wantsAll =
    ALL_PAPERS_RE.test(ask) ||
    (saysAll && (hits.length > 0 || kinds.length > 0 || pluralAfterAll(ask))) ||
    hits.some((hit) => isPlural(hit) && !isCounted(hit));
  const wantsSeveral = hits.some((hit) => hit.plural && isCounted(hit));
  const dateRange = detectDateRange(withoutLeftOutTimes(ask, now), now, fyStartMonth);
  let shape: RequestShape = 'file';
  if (items.length > 1 || wantsAll || wantsSeveral) shape = 'set';
  else if (parseFieldAsk(ask).length > 0) shape = 'field';
  return {
    shape,
    ...(items.length > 1 && { items }),
    ...(wantsAll && { wantsAll }),
    ...(dateRange && { dateRange }),
    ...(hits[0] && { family: hits[0].family }),
  };
}

/** Whether several of something are named after "all". */
export function pluralAfterAll(ask: string): boolean {
  return ALL_PLURAL_RE.test(ask);
}
