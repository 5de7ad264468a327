// Makes a business's own booking page of a template: its card takes bookings for the business, and what the template says
// of it is filled in, left empty or left out. The template is changed as text, and what isn't known to it stays as it is.
import { escapeHtml } from '../../text/escape-html.ts';
import { DRAWN_BLOCKS } from '../drawn-blocks.ts';
import { attributeSpans, attributeText, skipElement, TagReader, VOID_ELEMENTS } from '../markup-tags.ts';

export interface BookingContext {
  datasetPublicId: string;
  businessName?: string | null;
  phone?: string | null;
  email?: string | null;
  /** In lines. */
  address?: string | null;
  /** In one line. */
  hours?: string | null;
  serviceArea?: string | null;
}

export function customizeBookingTemplate(html: string, context: BookingContext): string {
  const bound = withBookingsOf(html, context.datasetPublicId);
  return replaceOrClearAlwaysFields(stripOrClearPlaceholders(bound, context), context);
}

/** Blocks that are there for a detail that the business doesn't have go. */
export function stripOrClearPlaceholders(html: string, context: BookingContext): string {
  return changedElements(html, (element) => {
    const key = element.attributes.get('data-strip-if-no');
    if (key === undefined || detailOf(STRIP_KEYS, key, context)) return null;
    if (ALWAYS_WITHIN.test(element.content)) return null;
    return FILLED_LATER.has(key) ? element.open + element.close : '';
  });
}

export function replaceOrClearAlwaysFields(html: string, context: BookingContext): string {
  return changedElements(html, ({ attributes, open, close }) => {
    const names = [...attributes.keys()];
    const field = attributes.get('data-field');
    const isAlways = attributes.get('data-field-replace') === 'always';
    if (field === undefined || !isAlways || !close) return null;
    if (names.indexOf('data-field') > names.indexOf('data-field-replace')) return null;
    const value = detailOf(FIELD_NAMES, field, context);
    const lines = field === 'address' ? value.split(/\r\n?|\n/) : [value];
    return withLink(open, field, value) + lines.map((line) => escapeHtml(line)).join('<br>') + close;
  });
}

type Detail = Exclude<keyof BookingContext, 'datasetPublicId'>;

const DETAILS: readonly (readonly [string, Detail])[] = [
  ['phone', 'phone'],
  ['phone-cta', 'phone'],
  ['email', 'email'],
  ['address', 'address'],
  ['hours', 'hours'],
  ['business-name', 'businessName'],
  ['title', 'businessName'],
];
const STRIP_KEYS = new Map<string, Detail>([...DETAILS, ['service-area', 'serviceArea']]);
const FIELD_NAMES = new Map<string, Detail>([...DETAILS, ['area-body', 'serviceArea']]);

/** The booking setup asks for these once the page is there. */
const FILLED_LATER = new Set(['hours', 'service-area']);

const ALWAYS_WITHIN = /\sdata-field-replace\s*=\s*(["']?)always\1(?=[\s/>])/i;

function detailOf(names: ReadonlyMap<string, Detail>, name: string, context: BookingContext): string {
  const detail = names.get(name);
  return (detail && context[detail]) || '';
}

interface FoundElement {
  /** The start tag, the end tag (empty for an element without one), and what stands between them. */
  open: string;
  close: string;
  content: string;
  /** In the order of the start tag. */
  attributes: ReadonlyMap<string, string>;
}

/** `change` answers an element's new text, or null for one that stays; those within it are asked about then. */
function changedElements(html: string, change: (element: FoundElement) => string | null): string {
  const tags = new TagReader(html);
  let changed = '';
  let from = 0;
  while (tags.next()) {
    if (tags.kind !== 'open') continue;
    const { start, nameEnd, end, name } = tags;
    const attributes = attributesOf(html, nameEnd);
    if (![...attributes.keys()].some((attribute) => MARKS.has(attribute))) continue;
    const ahead = new TagReader(html, start);
    ahead.next();
    const elementEnd = skipElement(ahead);
    if (elementEnd === -1) continue;
    const closeStart = VOID_ELEMENTS.has(name) ? elementEnd : ahead.start;
    const text = change({
      open: html.slice(start, end),
      close: html.slice(closeStart, elementEnd),
      content: html.slice(end, closeStart),
      attributes,
    });
    if (text === null) continue;
    changed += html.slice(from, start) + text;
    from = elementEnd;
    tags.end = elementEnd;
  }
  return changed + html.slice(from);
}

const MARKS = new Set(['data-strip-if-no', 'data-field-replace']);

function attributesOf(html: string, nameEnd: number): Map<string, string> {
  const found = new Map<string, string>();
  for (const span of attributeSpans(html, nameEnd)) {
    if (!found.has(span.name)) found.set(span.name, attributeText(html, span));
  }
  return found;
}

/** Calls and mails go to the business, or nowhere. */
function withLink(open: string, field: string, value: string): string {
  const scheme = field === 'email' ? 'mailto:' : field.startsWith('phone') ? 'tel:' : null;
  const nameEnd = /^<[^\s/>]+/.exec(open)![0].length;
  const link = attributeSpans(open, nameEnd).find(({ name }) => name === 'href');
  if (!scheme || !link || !attributeText(open, link).toLowerCase().startsWith(scheme)) return open;
  const target = scheme === 'tel:' ? value.replace(/[^\d+]/g, '') : escapeHtml(value);
  return `${open.slice(0, link.start)} href="${value ? scheme + target : '#'}"${open.slice(link.end)}`;
}

/**
 * The page's booking cards take bookings there: for a dataset, or for a workspace. `isMeant` chooses among them by what each has taken
 * bookings for.
 */
export function withBookingsOf(
  html: string,
  datasetPublicId: string,
  isMeant: (card: string) => boolean = () => true,
): string {
  if (!DRAWN_BLOCKS.booking.mark.test(html)) return html;
  const tags = new TagReader(html);
  let bound = '';
  let from = 0;
  while (tags.next()) {
    if (tags.kind !== 'open' || tags.name !== 'div') continue;
    const spans = attributeSpans(html, tags.nameEnd);
    const attribute = (wanted: string) => spans.find(({ name }) => name === wanted);
    const [card, old] = [attribute('data-lumivex-card'), attribute('data-lumivex-booking-id')];
    if (!old && !(card && attributeText(html, card) === 'booking')) continue;
    const named = attribute('data-lumivex-dataset-id') ?? old;
    if (!isMeant(named ? attributeText(html, named) : '')) continue;
    const place = named ?? { start: spans.at(-1)!.end, end: spans.at(-1)!.end };
    const name = named?.name ?? 'data-lumivex-dataset-id';
    bound += `${html.slice(from, place.start)} ${name}="${escapeHtml(datasetPublicId)}"`;
    from = place.end;
  }
  return bound + html.slice(from);
}
