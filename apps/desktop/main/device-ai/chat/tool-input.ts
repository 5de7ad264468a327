// A small model writes a tool's arguments as plain texts. The workspace's chat tools want them in a form.
import { readCondition } from '../../data/catalog/written-conditions.ts';

export function serverToolInput(name: string, args: unknown): Record<string, unknown> {
  // Anything but a plain object counts as no arguments. Below, texts are trimmed, and blank or
  // null values are left out as if they had not been given.
  const raw = args && typeof args === 'object' && !Array.isArray(args) ? (args as Record<string, unknown>) : {};
  const input: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(raw)) {
    const given = typeof value === 'string' ? value.trim() : value;
    if (key !== 'into_path' && key !== 'into_kind' && given !== '' && given != null) input[key] = given;
  }
  // A query is built anew from the raw arguments, so besides `datasetId` only the keys of
  // `DeviceQuery` get through.
  if (name === 'query_data')
    return { ...(input.datasetId ? { datasetId: input.datasetId } : {}), ...deviceQueryInput(raw) };
  const into = typeof raw.into_path === 'string' ? raw.into_path.trim() : '';
  // Only 'make' gets `into`. For other tools, `into_path` and `into_kind` are simply dropped.
  return name === 'make' && into ? { ...input, into } : input;
}

export interface DeviceQuery {
  groupBy?: string[];
  aggregations?: { mode: string; field?: string }[];
  filters?: { field: string; op: string; value: string | string[] }[];
  sort?: string;
  order?: 'asc' | 'desc';
  limit?: number;
}

/**
 * Reads 'sum(price)', 'sum of price' and 'sum price' as the mode 'sum' with the field 'price', and
 * 'count' as a mode alone.
 */
const MEASURE = /^([a-z_-]+)\s*(?:\(\s*(.*?)\s*\)|(?:\s+of)?\s+(.+))?$/i;

/** What can't be read goes along as it is, and is refused with the words for it: left out, it would be another question. */
export function deviceQueryInput(args: Record<string, unknown>): DeviceQuery {
  const query: DeviceQuery = {};
  const groupBy = partsOf(args.groupBy, ',').map(unquoted);
  if (groupBy.length > 0) query.groupBy = groupBy;
  // Commas inside brackets don't divide: 'sum(a, b), count' gives 'sum(a, b)' and 'count'.
  const aggregations = partsOf(args.aggregations, /,(?![^(]*\))/).map((part) => {
    const [, mode = part, inside, after] = MEASURE.exec(part) ?? [];
    const field = unquoted(inside ?? after ?? '');
    return { mode: mode.toLowerCase(), ...(field && { field }) };
  });
  if (aggregations.length > 0) query.aggregations = aggregations;
  const filters = partsOf(args.filters, ';').map((part) => {
    const { field, op, value } = readCondition(part) ?? { field: part, op: '', value: '' };
    // These two take several values: '(a, b)' loses its brackets and becomes a list of 'a' and
    // 'b'.
    const isList = op === 'in' || op === 'between';
    return {
      field: unquoted(field),
      op,
      value: isList ? partsOf(value.replace(/^[([]|[)\]]$/g, ''), ',').map(unquoted) : unquoted(value),
    };
  });
  if (filters.length > 0) query.filters = filters;
  if (typeof args.sort === 'string' && args.sort.trim()) query.sort = args.sort.trim();
  const order = typeof args.order === 'string' ? args.order.trim().toLowerCase() : '';
  if (order === 'asc' || order === 'desc') query.order = order;
  // A text such as '10' is taken too. Zero, fractions and a missing limit (NaN) fail the check and
  // set nothing.
  const limit = Number(args.limit);
  if (Number.isInteger(limit) && limit > 0) query.limit = limit;
  return query;
}

/**
 * Only a text is divided at the separator; the items of a list stay whole. Any other value gives
 * no parts.
 */
function partsOf(value: unknown, separator: string | RegExp): string[] {
  const parts = Array.isArray(value)
    ? value.map(String)
    : typeof value === 'string'
      ? value.split(separator)
      : [];
  return parts.map((part) => part.trim()).filter(Boolean);
}

/**
 * Quotes go only as a matching pair.
 */
function unquoted(text: string): string {
  return text
    .trim()
    .replace(/^(["'`])(.*)\1$/, '$2')
    .trim();
}
