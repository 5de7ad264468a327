/**
 * Others have deleted rows of a table since the person changed its columns: the step is told without them, or undo would find no place
 * for their cells.
 */
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { elementAt } from '#shared/page/mend-blocks.ts';
import { withSplices } from '#shared/text/with-splices.ts';

/** Both sides of a step, without the rows that both have and that aren't there `now`. */
export function withoutDeletedRows(
  [written, wanted]: [written: string, wanted: string],
  now: string,
): [written: string, wanted: string] {
  const [known, back, there] = [written, wanted, now].map(rowsIn) as [Rows, Rows, Rows];
  const gone = [...known.keys()].filter((id) => back.has(id) && !there.has(id));
  if (!gone.length) return [written, wanted];
  return [withoutRows(written, known, gone), withoutRows(wanted, back, gone)];
}

/** Where each begins, by its id. */
type Rows = ReadonlyMap<string, number>;

const ROW = new RegExp(`<tr\\b[^<>]* ${ELEMENT_ID_ATTR}="([^"]*)"`, 'g');

function rowsIn(html: string): Rows {
  return new Map(Array.from(html.matchAll(ROW), ({ 1: id, index }) => [id!, index]));
}

function withoutRows(html: string, rows: Rows, gone: readonly string[]): string {
  const splices = gone.map((id) => {
    const index = rows.get(id)!;
    return { index, deleteCount: elementAt(html, index)?.length ?? 0, insert: '' };
  });
  return withSplices(
    html,
    splices.sort((one, other) => other.index - one.index),
  );
}
