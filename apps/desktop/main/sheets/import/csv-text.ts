// Delimited text as rows of fields. Quotes open where a field begins, or behind a blank; lines without content are no rows.

/** Characters kept of one field. */
export const CSV_CELL_MAX_CHARS = 32_000;

/** In 5" a quote means inches: it would take all rows up to the next one for a single field. */
export function opensQuotes(before: string | undefined, delimiter?: string): boolean {
  return before === undefined || before === delimiter || ' ,;\t|\r\n'.includes(before);
}

/** What parts the fields of a file that begins so. A title above the table has no delimiter, or another one. */
export function sniffDelimiter(beginning: string, isTsv = false): string {
  return isTsv ? '\t' : delimiterOf(beginning.split(/\r\n?|\n/).slice(0, ROWS_THAT_TELL));
}

const ROWS_THAT_TELL = 20;

/** What parts the fields: the one that stands equally often in most lines. Prices have commas too. */
export function delimiterOf(lines: readonly string[]): string {
  const plain = lines.map((line) => line.replace(/"(?:[^"]|"")*"/g, ''));
  const scores = [',', ';', '\t', '|'].map((sign) => {
    const counts = plain.map((line) => line.split(sign).length - 1).filter((count) => count > 0);
    const agreeing = counts.map((count) => counts.filter((other) => other === count).length);
    return { sign, lines: Math.max(0, ...agreeing), count: Math.max(0, ...counts) };
  });
  return scores.reduce((best, next) =>
    next.lines > best.lines || (next.lines === best.lines && next.count > best.count) ? next : best,
  ).sign;
}

export function parseCsv(text: string, delimiter: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let field = '';
  let isQuoted = false;
  let hasContent = false;
  const end = () => {
    row.push(field.length > CSV_CELL_MAX_CHARS ? `${field.slice(0, CSV_CELL_MAX_CHARS)}…` : field);
    field = '';
  };
  const endRow = () => {
    if (hasContent) {
      end();
      rows.push(row);
    }
    row = [];
    field = '';
    hasContent = false;
  };
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]!;
    if (isQuoted) {
      if (sign !== '"') {
        // The whole stretch at once: most of a long text stands between two quotes.
        const close = text.indexOf('"', at);
        field += text.slice(at, close < 0 ? text.length : close);
        at = (close < 0 ? text.length : close) - 1;
      } else if (text[at + 1] === '"') {
        field += '"';
        at++;
      } else isQuoted = false;
    } else if (sign === '\n' || sign === '\r') endRow();
    else {
      hasContent = true;
      if (sign === '"' && opensQuotes(text[at - 1], delimiter)) isQuoted = true;
      else if (sign === delimiter) end();
      else field += sign;
    }
  }
  endRow();
  return rows;
}
