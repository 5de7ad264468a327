// A field's labels, and the value that follows one of them on its line.

import { fold } from '#shared/text/fold.ts';
import { phraseRe } from '#shared/text/phrase-patterns.ts';
import type { FieldHit } from '../../records/doc-record.ts';
import type { FieldDef } from '../field-table.ts';
import { fieldWords } from '../field-words.ts';
import { allMatches, squash } from '../value-forms.ts';
import type { FieldLine } from './blocks.ts';

/** The compiled patterns of a field's labels and values; those of the labels run over folded text. */
export interface AnchorSet {
  all: RegExp;
  vi: RegExp;
  neg: RegExp;
  negAfter?: RegExp;
  /** Matches a whole text that is one gated label. */
  gated?: RegExp;
  gateNear?: RegExp;
  valueRe: RegExp;
  /** The value with its digits in boxes. */
  boxRe?: RegExp;
}

export interface ValueSpan {
  start: number;
  end: number;
  raw: string;
  box: boolean;
}

export const ANCHORS = new Map<string, AnchorSet>();
const BOXED: Readonly<Record<string, number>> = { ein: 9, 'vn-mst': 10, cccd: 12 };

export function compiled(def: FieldDef): AnchorSet {
  let set = ANCHORS.get(def.id);
  if (!set) ANCHORS.set(def.id, (set = compile(def)));
  return set;
}

function compile({ id, anchors, negAnchors, negAfter, gatedAnchors, value }: FieldDef): AnchorSet {
  const digits = value.boxSplit ? BOXED[value.validate] : undefined;
  return {
    all: phraseRe([...anchors.en, ...anchors.vi, ...fieldWords(id)].map((words) => words.replaceAll('’', "'"))),
    vi: phraseRe(anchors.vi),
    neg: phraseRe(negAnchors.filter((phrase) => /[\p{L}\p{N}]/u.test(phrase))),
    ...(negAfter?.length && { negAfter: phraseRe(negAfter) }),
    ...(gatedAnchors && {
      gated: new RegExp(`^(?:${phraseRe(gatedAnchors.anchors).source})$`, 'u'),
      gateNear: phraseRe(gatedAnchors.near),
    }),
    valueRe: new RegExp(value.re, value.normalize === 'date' ? 'giu' : 'gu'),
    ...(digits && {
      boxRe: new RegExp(
        `(?<!\\d)\\d(?:[ \\-–—.|]{0,3}\\d){${digits - 1}}(?:[ \\-–—.|]{0,3}\\d{3})?(?!\\d)`,
        'gu',
      ),
    }),
  };
}

const LONGEST_GAP = 40;
const GAP_IDS = /\((?:ein|tin|mst|aba|rtn|fein)\)/g;
const GAP_WORDS =
  /(?<![\p{L}\p{N}])(?:no|nos|number|num|so|la|is|lautet|ist|est|es|e|code|id|#|cua|ben|of|the|our|be|ban|mua|nguoi|don|vi|hang|tai|khoan)(?![\p{L}\p{N}])/gu;
const GAP_SIGNS = /[\s:：#.\-–—()/|·=*>]/g;

/** Of a label that says more: "Telefono conduttrice:", "IBAN Haushaltskonto:". */
const REST_OF_LABEL = /^[^\d:：;,]{0,30}[:：]\s*$/;

/** Whether nothing but signs and small words stands between a label and a value; the text is folded. */
export function gapOk(gap: string): boolean {
  return (
    gap.length <= LONGEST_GAP &&
    (REST_OF_LABEL.test(gap) || gap.replace(GAP_IDS, '').replace(GAP_WORDS, '').replace(GAP_SIGNS, '') === '')
  );
}

export const ADDRESS_WORD =
  /(?<!\p{L})(?:street|st|avenue|ave|road|rd|boulevard|blvd|drive|dr|lane|ln|suite|ste|unit|floor|po box|duong|pho|phuong|quan|huyen|xa|tinh|thanh pho|tp|ap|thon|khu|calle|avenida|rue|strasse|str)(?!\p{L})/u;

/** The value right after a label, which ends at `from`; at most one. */
export function valuesAfter(def: FieldDef, text: string, folded: string, from: number): ValueSpan[] {
  if (isBlockField(def)) return blockValue(text, folded, from);
  const { valueRe, boxRe } = compiled(def);
  // No value begins behind the longest gap, however long the line is.
  const near = text.slice(0, from + LONGEST_GAP + 4 * def.maxLen);
  for (const [pattern, box] of [
    [valueRe, false],
    [boxRe, true],
  ] as const) {
    if (!pattern) continue;
    pattern.lastIndex = from;
    const match = pattern.exec(near);
    pattern.lastIndex = 0;
    if (match && gapOk(folded.slice(from, match.index))) {
      return [{ start: match.index, end: match.index + match[0].length, raw: match[0], box }];
    }
  }
  return [];
}

/** The value is the text that follows its label, an address above all. */
export function isBlockField({ id, layout, value }: FieldDef): boolean {
  return layout === 'block3' || (id === 'address' && value.normalize === 'text');
}

function blockValue(text: string, folded: string, from: number): ValueSpan[] {
  const lead = /^[\s:：#\-–—|·]*/.exec(text.slice(from))![0].length;
  const start = from + lead;
  const column = text.slice(start).search(/\s{3}/);
  const raw = (column < 0 ? text.slice(start) : text.slice(start, start + column)).trimEnd();
  const end = start + raw.length;
  const isValue =
    raw.length >= 5 &&
    /\p{L}/u.test(raw) &&
    !/^[([]/.test(raw) &&
    (/\d/.test(raw) || ADDRESS_WORD.test(folded.slice(start, end)));
  return isValue ? [{ start, end, raw, box: false }] : [];
}

const MOST_MORE = 2;
const ADDRESS_GOES_ON =
  /[,\d]|(?<!\p{L})(?:city|state|zip|tỉnh|thành phố|quận|huyện|phường|xã|tp|usa|việt nam|viet nam)(?!\p{L})/iu;

/** What was used or is to be paid, below the address to which it was delivered. */
const NO_ADDRESS = /[$€£₫%@]|\d\s?(?:kwh|m3|gb|usd|eur|vnd|đ(?!\.?\s?[\p{L}\d]))(?!\p{L})/iu;

/** With it an American address ends; "PO Box 12345" goes on. */
const STATE_AND_ZIP = /(?<!\p{L})[A-Z]{2}\s\d{5}(?:-\d{4})?$/u;

/** A block value with the lines on which it goes on. */
export function extendBlock(hit: FieldHit, lines: readonly FieldLine[], line: number, def: FieldDef): FieldHit {
  const parts = [hit.value];
  for (const { text } of lines.slice(line + 1, line + 1 + MOST_MORE)) {
    if (STATE_AND_ZIP.test(parts.at(-1)!)) break;
    const more = squash(text);
    const isOther = /[:：]/.test(more) || NO_ADDRESS.test(more);
    if (!more || more.length > 90 || isOther || !ADDRESS_GOES_ON.test(more)) break;
    parts.push(more);
  }
  return parts.length === 1 ? hit : { ...hit, value: squash(parts.join(', ')).slice(0, def.maxLen) };
}

const ZIP = '\\d{5}(?:-\\d{4})?';
const POSTAL = '[A-Za-z]\\d[A-Za-z] ?\\d[A-Za-z]\\d';
const AFTER_ZIP = new RegExp(`(?<![\\p{L}\\p{N}])(?:${ZIP}|${POSTAL})(?![\\p{L}\\p{N}])`, 'u');
const ENDS_WITH_ZIP = new RegExp(`(?<![\\p{L}\\p{N}])(?:${ZIP}|${POSTAL})$`, 'u');
export const ADDR_GO_ON =
  /^(?:\d{1,2}[a-d]?\.?\s)?(?:city(?:,? state(?:,?(?: and)? zip(?: code)?)?)?|city\/state\/zip|state|zip(?: code)?|postal code|address line 2|address 2|apt|suite|unit|quan|huyen|tinh|thanh pho|tinh\/thanh pho|quan\/huyen|phuong\/xa)$/;
const VN_PLACE = /(?:^|[\s,])(?:quan|q\.|huyen|tp\.?|thanh pho|tinh)\s/;

/** How an address that ends a line goes on below it. */
export function addressTail(lines: readonly string[], line: number, end: number): string | undefined {
  if (/[\p{L}\p{N}]/u.test(lines[line]?.slice(end) ?? '')) return undefined;
  const next = squash(lines[line + 1]);
  if (!next) return undefined;
  const colon = next.slice(0, 40).search(/[:：]/);
  if (colon >= 0) {
    if (!ADDR_GO_ON.test(fold(next.slice(0, colon)).trim())) return undefined;
    const after = squash(next.slice(colon + 1));
    const zip = AFTER_ZIP.exec(after);
    const text = zip ? after.slice(0, zip.index + zip[0].length) : after;
    return text && text.length <= 80 && /\p{L}/u.test(text) ? text : undefined;
  }
  const goesOn = ENDS_WITH_ZIP.test(next) || /^\d{5}\s\p{Lu}/u.test(next) || VN_PLACE.test(fold(next));
  return next.length <= 80 && goesOn ? next : undefined;
}

/** The places of a field's labels on a folded line, without those that are a part of another field's. */
export function anchorsOn(def: FieldDef, folded: string): { start: number; end: number }[] {
  const { all, neg } = compiled(def);
  const found = allMatches(folded, all);
  if (found.length === 0) return [];
  const others = allMatches(folded, neg);
  let at = 0;
  return found.filter(({ start, end }) => {
    while (at < others.length && others[at]!.end <= start) at++;
    const other = others[at];
    return !other || other.start >= end || other.end - other.start < end - start;
  });
}
