// Makes of an answer something that a person can read. Answers are whatever a page has sent: nothing here fails on them, and what is
// nested deeper than anybody would read ends in "…".

type Data = Record<string, unknown>;
export type YesNo = readonly [yes: string, no: string];

export interface Fact {
  key: string;
  label: string;
  value: string;
}

export interface FactsOptions {
  max?: number;
  locale?: string;
  yesNo?: YesNo;
}

export type ShapedValue =
  | { kind: 'empty' }
  /** `full` tells all facts, one on each line; `hidden` counts those that `facts` leaves out. */
  | { kind: 'record'; facts: Fact[]; hidden: number; full: string }
  | { kind: 'bool'; value: boolean }
  | { kind: 'number'; value: number; text: string }
  | { kind: 'list'; items: string[] }
  | { kind: 'datetime'; ms: number; iso: string }
  | { kind: 'id'; text: string; short: string }
  | { kind: 'text'; text: string };

export interface ShapeOptions {
  locale?: string;
  yesNo?: YesNo;
  maxFacts?: number;
  idMax?: number;
}

const MOST_FACTS = 50;
const DEEPEST = 8;
const BEYOND = '…';
const ISO_TIME = /^\d{4}-\d\d-\d\d[T ]\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:?\d\d)?$/;
const UUID = /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/i;
/** Letters and digits mixed, longer than a word that people write. */
const LONG_ID = /^(?=[^\d]*\d)(?=[^a-z]*[a-z])[\w-]{20,}$/i;
const ACCOUNT = /^(?:[A-Z]{2}\d{2}[A-Z\d]{11,30}|[a-z]{2}\d{13,25})$/;
/** Words and short numbers with hyphens between them, such as a chosen time: "saturday-9am-to-12pm". */
const WORDS =
  /^(?:[a-z]+|[a-z]{3,}\d{1,4}|\d{1,4}[a-z]{0,2})(?:[-_](?:[a-z]+|[a-z]{3,}\d{1,4}|\d{1,4}[a-z]{0,2}))*$/i;

/** "first_name" and "firstName" become "First name", "height_m" becomes "Height (m)". A key with spaces is a label already. */
export function humanizeKey(key: unknown): string {
  const own = typeof key === 'string' ? key.trim() : plainText(key);
  if (!own || /\s/.test(own)) return own;
  const words = own
    .replace(/([\p{Ll}\d])(\p{Lu})/gu, '$1 $2')
    .replace(/(\p{Lu})(\p{Lu}\p{Ll})/gu, '$1 $2')
    .split(/[\s_\-.]+/)
    .filter(Boolean);
  if (words.length === 0) return own;
  const unit = words.length > 1 && [...words.at(-1)!].length === 1 ? words.pop()!.toLowerCase() : '';
  const sentence = words.join(' ').toLowerCase();
  const [first = ''] = sentence;
  return first.toUpperCase() + sentence.slice(first.length) + (unit && ` (${unit})`);
}

export function formatScalar(value: unknown, locale?: string, yesNo: YesNo = ['Yes', 'No']): string {
  if (value === undefined || value === null) return '';
  if (typeof value === 'string') return value;
  if (typeof value === 'boolean') return value ? yesNo[0] : yesNo[1];
  if (typeof value === 'number') return Number.isFinite(value) ? formatted(value, locale) : String(value);
  return jsonText(value);
}

export function objectFacts(
  record: Data,
  { max = 6, locale, yesNo }: FactsOptions = {},
): { facts: Fact[]; hidden: number } {
  const filled = Object.entries(record).filter(([, value]) => value !== undefined && value !== '');
  const facts = filled.slice(0, max).map(([key, value]) => {
    const text = Array.isArray(value)
      ? value.map((item) => formatScalar(item, locale, yesNo)).join(', ')
      : isRecord(value)
        ? `{${Object.keys(value).length}}`
        : formatScalar(value, locale, yesNo);
    return { key, label: humanizeKey(key), value: text };
  });
  return { facts, hidden: Math.max(0, filled.length - max) };
}

/** One line for any value. */
export function valueAsText(value: unknown, locale?: string, yesNo?: YesNo): string {
  return lineOf(value, locale, yesNo, 0);
}

export function shapeValue(value: unknown, options: ShapeOptions = {}): ShapedValue {
  const { locale, yesNo, maxFacts = 3, idMax = 20 } = options;
  if (isBlank(value)) return { kind: 'empty' };
  if (isRecord(value)) {
    const { facts } = objectFacts(value, { max: Number.POSITIVE_INFINITY, locale, yesNo });
    const shown = facts.slice(0, Math.max(1, maxFacts));
    if (facts.length === 0) return { kind: 'empty' };
    const full = facts.map(({ label, value: text }) => `${label}: ${text}`).join('\n');
    return { kind: 'record', facts: shown, hidden: facts.length - shown.length, full };
  }
  if (typeof value === 'boolean') return { kind: 'bool', value };
  if (typeof value === 'number') {
    const text = formatScalar(value, locale);
    return Number.isFinite(value) ? { kind: 'number', value, text } : { kind: 'text', text };
  }
  if (Array.isArray(value)) {
    const items = value.filter((item) => !isBlank(item)).map((item) => valueAsText(item, locale, yesNo));
    return items.length ? { kind: 'list', items } : { kind: 'empty' };
  }
  return typeof value === 'string' ? shapeText(value, idMax) : { kind: 'text', text: valueAsText(value) };
}

/** The text that the table of answers shows, and that its filters compare. */
export function toText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (isRecord(value)) return valueAsText(value);
  // Of several boxes, none was ticked.
  if (Array.isArray(value) && value.length === 0) return '';
  return typeof value === 'object' ? jsonText(value) : String(value);
}

function shapeText(text: string, idMax: number): ShapedValue {
  const own = text.trim();
  const ms = ISO_TIME.test(own) ? Date.parse(own) : Number.NaN;
  if (!Number.isNaN(ms)) return { kind: 'datetime', ms, iso: own };
  if (!UUID.test(own) && (!LONG_ID.test(own) || ACCOUNT.test(own) || WORDS.test(own)))
    return { kind: 'text', text };
  const head = Math.ceil((idMax - 1) / 2);
  const tail = Math.max(0, idMax - 1 - head);
  const short = own.length <= idMax ? own : own.slice(0, head) + BEYOND + own.slice(own.length - tail);
  return { kind: 'id', text: own, short };
}

function lineOf(value: unknown, locale: string | undefined, yesNo: YesNo | undefined, depth: number): string {
  if (depth > DEEPEST) return BEYOND;
  if (Array.isArray(value)) return value.map((item) => lineOf(item, locale, yesNo, depth + 1)).join(', ');
  if (!isRecord(value)) return formatScalar(value, locale, yesNo);
  return objectFacts(value, { max: MOST_FACTS, locale, yesNo })
    .facts.map(({ label, value: text }) => `${label}: ${text}`)
    .join(' · ');
}

function isBlank(value: unknown): boolean {
  return value === undefined || value === null || value === '';
}

function isRecord(value: unknown): value is Data {
  return typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date);
}

function jsonText(value: unknown): string {
  try {
    return JSON.stringify(cut(value, 0)) ?? plainText(value);
  } catch {
    return plainText(value);
  }
}

/** The same value, with "…" for what lies too deep. */
function cut(value: unknown, depth: number): unknown {
  if (typeof value !== 'object' || value === null || value instanceof Date) return value;
  if (depth > DEEPEST) return BEYOND;
  if (Array.isArray(value)) return value.map((item) => cut(item, depth + 1));
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, cut(item, depth + 1)]));
}

/** An answer such as `{"toString": 1}` has no text of its own. */
function plainText(value: unknown): string {
  try {
    return String(value ?? '');
  } catch {
    return BEYOND;
  }
}

const formats = new Map<string, Intl.NumberFormat | null>();

/** Making a format takes far longer than using it. */
function formatted(value: number, locale = ''): string {
  if (!formats.has(locale)) formats.set(locale, formatFor(locale));
  return formats.get(locale)?.format(value) ?? String(value);
}

function formatFor(locale: string): Intl.NumberFormat | null {
  try {
    return new Intl.NumberFormat(locale || undefined, { maximumFractionDigits: 2 });
  } catch {
    return null;
  }
}
