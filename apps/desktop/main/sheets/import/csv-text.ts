// Delimited text as rows of fields. Quotes open where a field begins, or behind a blank; lines without content are no rows.

/** Characters kept of one field. */
export const CSV_CELL_MAX_CHARS = 32_000;

/** In 5" a quote means inches: it would take all rows up to the next one for a single field. */
export function opensQuotes(before: string | undefined, delimiter?: string): boolean {
  return before === undefined || before === delimiter || ' ,;\t|\r\n'.includes(before);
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
