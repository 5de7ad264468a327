// Which cells a formula names: A to H, alone or as a range.

const REFERENCE = /([A-H])(\d+)(?::([A-H])(\d+))?/g;

/** A range that is written backwards names none. */
export function cellRefs(formula: string): Set<string> {
  const cells = new Set<string>();
  for (const [, column = '', row, toColumn = column, toRow = row] of formula.matchAll(REFERENCE)) {
    for (let at = column.charCodeAt(0); at <= toColumn.charCodeAt(0); at++) {
      for (let line = Number(row); line <= Number(toRow); line++) cells.add(String.fromCharCode(at) + line);
    }
  }
  return cells;
}
