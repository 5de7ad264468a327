// Finds out how an answer is shown: as a picture, a link, a date and so on. A column is what most of its answers are, unless
// some hold more than a text can.

export type RenderType =
  | 'text'
  | 'richtext'
  | 'number'
  | 'date'
  | 'bool'
  | 'email'
  | 'url'
  | 'tel'
  | 'color'
  | 'multi'
  | 'json'
  | 'geo'
  | 'image'
  | 'audio'
  | 'video'
  | 'file'
  | 'object';

export type CoarseType = 'number' | 'date' | 'boolean' | 'multi' | 'email' | 'url' | 'tel' | 'string';

/** What the form's own control was. */
export interface RenderHint {
  type?: string;
  accept?: string;
}

/**
 * There is no entry for 'file', since `hintRenderType` settles that one by `accept`. A control
 * that isn't listed gives no hint.
 */
const HINTED = new Map<string, RenderType>([
  ...(['email', 'url', 'tel', 'color', 'number', 'date', 'multi'] as const).map(
    (type) => [type, type] as const,
  ),
  ['range', 'number'],
  ['datetime-local', 'date'],
  ['month', 'date'],
  ['week', 'date'],
  ['time', 'date'],
  ['boolean', 'bool'],
  ['textarea', 'text'],
  ['choice', 'text'],
  ['string', 'text'],
  ['text', 'text'],
]);

/** In a text, their own control knows better than the letters. */
const SCALAR_OVERRIDE: ReadonlySet<RenderType | undefined> = new Set(['tel', 'email', 'url', 'color', 'date']);
/** One answer of these makes the column one, the first ones first. */
const STRUCT_PRIORITY: readonly RenderType[] = [
  ...(['image', 'video', 'audio', 'file', 'geo', 'json', 'object', 'multi'] as const),
];

const COLOR_RE = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
const ISO_DATE_RE = /^\d{4}-\d{2}-\d{2}(?:[T ]\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/;
const ISO_MONTH_RE = /^\d{4}-(?:0[1-9]|1[0-2])$/;
const ISO_WEEK_RE = /^\d{4}-W(?:0[1-9]|[1-4]\d|5[0-3])$/;
const TIME_RE = /^(?:[01]\d|2[0-3]):[0-5]\d(?::[0-5]\d)?$/;
const NUMERIC_RE = /^[+-]?(?:\d+(?:\.\d+)?|\.\d+)(?:e[+-]?\d+)?$/i;
/**
 * Keeps '007' from becoming a number and losing its zeros; '0' and '0.5' don't match and stay
 * numbers.
 */
const LEADING_ZERO_ID_RE = /^0\d/;
const BOOL_RE = /^(?:true|false|yes|no)$/i;
const EMAIL_RE = /^[^\s@<>"]+@[^\s@<>"]+\.[^\s@<>"]{2,}$/;
const URL_RE = /^https?:\/\/[^\s<>"]+$/i;
const TEL_RE = /^(?=(?:\D*\d){7,15}\D*$)\+?[\d\s()./-]+$/;
/** Which number is the month, nobody knows. */
const WRITTEN_DATE_RE = /^(?:\d{1,2}([./-])\d{1,2}\1\d{4}|\d{4}([./-])\d{1,2}\2\d{1,2})$/;
/** "1 250 000". Three groups of three are mostly a telephone number. */
const GROUPED_NUMBER_RE = /^[1-9]\d?(?:([ .\u00a0\u202f])\d{3})(?:\1\d{3})+$/;
const HTML_TAG_RE = /<\/?[a-z][^<>]*>/i;
const DATA_URL_RE = /^data:([\w.+-]+\/[\w.+-]+)?[;,]/i;

export function hintRenderType(hint: RenderHint | undefined): RenderType | undefined {
  const type = hint?.type?.toLowerCase() ?? '';
  return type === 'file' ? mediaType(hint?.accept ?? '') : HINTED.get(type);
}

/** Of a text that isn't blank. */
export function classifyScalarString(text: string): RenderType {
  if (COLOR_RE.test(text)) return 'color';
  // Dates go before telephone numbers, whose pattern '2026-12-24' with its eight digits would fit
  // too.
  if ([ISO_DATE_RE, ISO_MONTH_RE, ISO_WEEK_RE, TIME_RE].some((form) => form.test(text))) return 'date';
  // '1e999' has the form of a number but overflows to Infinity, so it falls through to 'text'.
  // '0301234567' is turned away by its leading zero and ends as 'tel'.
  if (NUMERIC_RE.test(text) && !LEADING_ZERO_ID_RE.test(text) && Number.isFinite(Number(text))) return 'number';
  if (BOOL_RE.test(text)) return 'bool';
  if (EMAIL_RE.test(text)) return 'email';
  if (URL_RE.test(text)) return 'url';
  // Has to stand before the telephone check: '24.12.2025' has eight digits and '1 250 000' seven,
  // enough for `TEL_RE`.
  if (WRITTEN_DATE_RE.test(text) || GROUPED_NUMBER_RE.test(text)) return 'text';
  if (TEL_RE.test(text)) return 'tel';
  return text.length > 20 && HTML_TAG_RE.test(text) ? 'richtext' : 'text';
}

/**
 * The value decides. The hint only fills in for a blank one or corrects 'text' and 'number': under
 * a 'tel' control '12345' becomes 'tel', but 'yes' stays 'bool'.
 */
export function detectFieldRenderType(value: unknown, hint?: RenderHint): RenderType | 'empty' {
  const hinted = hintRenderType(hint);
  if (value === undefined || value === null) return hinted ?? 'empty';
  if (typeof value === 'string') {
    const text = value.trim();
    if (!text) return hinted ?? 'empty';
    const data = DATA_URL_RE.exec(text);
    if (data) return mediaType(data[1] ?? '');
    const found = classifyScalarString(text);
    return SCALAR_OVERRIDE.has(hinted) && (found === 'text' || found === 'number') ? hinted! : found;
  }
  // An empty list is 'multi' as well; one object among the items makes it 'json'.
  if (Array.isArray(value)) return value.some((item) => item && typeof item === 'object') ? 'json' : 'multi';
  if (typeof value === 'object') return recordType(value as Record<string, unknown>);
  if (typeof value === 'boolean') return 'bool';
  return typeof value === 'number' && Number.isFinite(value) ? 'number' : 'text';
}

export function detectColumnRenderType(values: readonly unknown[], hint?: RenderHint): RenderType {
  const counts = new Map<RenderType, number>();
  for (const value of values) {
    const type = detectFieldRenderType(value, hint);
    // With a usable hint, blank answers count for the hinted type, so two blanks and one 'yes'
    // under 'tel' make a 'tel' column. Without one they don't count.
    if (type !== 'empty') counts.set(type, (counts.get(type) ?? 0) + 1);
  }
  const structured = STRUCT_PRIORITY.find((type) => counts.has(type));
  // The sort is stable, so of two types with equal counts the one met first wins.
  const [commonest] = [...counts].sort(([, a], [, b]) => b - a);
  // The hint itself is reached only when there are no values at all, as blanks have already
  // counted for it.
  return structured ?? commonest?.[0] ?? hintRenderType(hint) ?? 'text';
}

const COARSE: Partial<Record<RenderType, CoarseType>> = {
  number: 'number',
  date: 'date',
  bool: 'boolean',
  multi: 'multi',
  email: 'email',
  url: 'url',
  tel: 'tel',
};

export function coarseType(type: RenderType): CoarseType {
  return COARSE[type] ?? 'string';
}

/**
 * Coordinates are looked for first, so a record with `lat`, `lng` and `url` is a place. Otherwise
 * a `key` or `url` that isn't empty makes a file, and `mime` goes before `type` in telling which
 * kind.
 */
function recordType(record: Record<string, unknown>): RenderType {
  if (numericLat(record.lat) && numericLat(record.lng)) return 'geo';
  const isFile = [record.key, record.url].some((place) => typeof place === 'string' && place !== '');
  if (!isFile) return 'object';
  const kind = [record.mime, record.type].find((one) => typeof one === 'string' && one);
  return mediaType((kind as string | undefined) ?? '');
}

function numericLat(value: unknown): boolean {
  // `Number('')` is 0, so a blank text would pass as a coordinate without this.
  const isText = typeof value === 'string' && value.trim() !== '';
  return (typeof value === 'number' || isText) && Number.isFinite(Number(value));
}

function mediaType(kind: string): 'image' | 'audio' | 'video' | 'file' {
  const lower = kind.trim().toLowerCase();
  return (['image', 'audio', 'video'] as const).find((media) => lower.startsWith(media)) ?? 'file';
}
