// Conditions as a model writes them: "Region equals North", "Price in euros > 5 and Town = Ulm". Where a column's name ends
// and whether an "and" joins two conditions, only the table's own columns can tell.

export interface WrittenCondition {
  field: string;
  op: string;
  value: string;
}

const COMPARISONS = [
  ...['>=', '<=', '!=', '==?', '<>', '>', '<'],
  `\\b(?:${[
    ...[
      'not[ -]in',
      'in',
      'between',
      // There is no such comparison: the refusal names those that there are.
      "(?:does(?:n't| not) |not[ -])contains?",
      'contains',
      'starts?[ -]?with',
      'is not',
      'is',
      'not[ -]equals?',
      'equals?',
    ],
    ...['eq', 'ne', 'gte?', 'lte?', 'after', 'before', 'since', 'until'],
  ].join('|')})\\b`,
].join('|');
const CONDITION = new RegExp(`^(.+?)\\s*(${COMPARISONS})\\s*([\\s\\S]*)$`, 'i');
const OF_DATES: Readonly<Record<string, string>> = { after: '>', before: '<', since: '>=', until: '<=' };

/** Null when no comparison is in it. */
export function readCondition(text: string): WrittenCondition | null {
  return conditionIn(CONDITION.exec(text));
}

/** The conditions that a filter really holds, now that the columns are known. */
export function conditionsOf(filter: unknown, columns: readonly string[]): unknown[] {
  const { field, op = '', value = '' } = Object(filter) as Record<string, unknown>;
  const values = Array.isArray(value) ? value : [value];
  if (typeof field !== 'string' || !columns.length || values.some((one) => typeof one !== 'string'))
    return [filter];
  const names = columns
    .toSorted((a, b) => b.length - a.length)
    .map((name) => name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'))
    .join('|');
  const named = `["'\`]?(${names})["'\`]?\\s*(${COMPARISONS})`;
  const written = `${field} ${op} ${values.join(', ')}`.trim();
  const parts = written.split(
    new RegExp(`(?:\\s+and\\s+|\\s*(?:,|&&)\\s*)(?=${named.replace(/\((?!\?)/g, '(?:')})`, 'i'),
  );
  const found = parts.map((part) => conditionIn(new RegExp(`^${named}\\s*([\\s\\S]*)$`, 'i').exec(part)));
  const [first] = found;
  // With a comparison that nobody knows: its refusal names those that there are.
  const unknown = op
    ? null
    : new RegExp(`^["'\`]?(${names})["'\`]?\\s+(\\S+)\\s*([\\s\\S]*)$`, 'i').exec(written);
  if (parts.length === 1 && !first && unknown) return [conditionIn(unknown)];
  const isAsRead = parts.length === 1 && (!first || first.field.length <= field.length);
  return isAsRead || found.includes(null) ? [filter] : found;
}

function conditionIn(match: RegExpExecArray | null): WrittenCondition | null {
  const [, field = '', op = '', value = ''] = match ?? [];
  const word = op.toLowerCase();
  return match && { field, op: OF_DATES[word] ?? word, value };
}
