// A table of the page. Cells with a formula are empty until it has been worked out.
import type { ReactNode } from 'react';
import type { StageBlock, StageState } from '../steps.ts';
import { cellRefs } from './cell-refs.ts';
import { Linked } from './texts.tsx';

/**
 * Draws a sheet as a table and settles for each cell whether it shows its text, a formula being
 * typed, or nothing. SheetBlock cuts the rows, names the cells as a spreadsheet does and collects
 * the names that the current formula refers to; Cell then compares its own name with the state.
 * Formulas, `filled`, `range`, the selected cell and the `data-at` marks all rely on the same
 * names.
 */
export type SheetBlockData = Extract<StageBlock, { kind: 'sheet' }>;

/** The body row whose values the text above takes up. */
const LINKED_ROW = 3;

export function SheetBlock({ b, st }: { b: SheetBlockData; st: StageState }): ReactNode {
  const hasFormulas = Object.keys(b.formulas).length > 0;
  // Only a sheet with formulas gives its first row to the head. For others an empty head is put in
  // front, so that their first row stays in the body and no thead is drawn.
  const [head, ...body] = hasFormulas ? b.rows : [[], ...b.rows];
  // A `table` of 0 sets no limit: of five body rows, 2 shows the first two and 0 shows all five.
  // The total row is still matched against the full `body`, so a cut table does not mark its last
  // visible row as the total.
  const rows = st.table > 0 ? body.slice(0, st.table) : body;
  // The draft goes before the stored formula of the selected cell, so the marked references follow
  // the typing.
  const refs = cellRefs(st.fxDraft || (st.cell && b.formulas[st.cell]) || '');
  return (
    <table className="stg-sheet" data-figures={hasFormulas || undefined}>
      {head!.length > 0 && (
        <thead>
          <tr>
            {head!.map((name, column) => (
              <th key={column}>{name}</th>
            ))}
          </tr>
        </thead>
      )}
      <tbody>
        {rows.map((cells, row) => (
          <tr key={row} data-total={(hasFormulas && row === body.length - 1) || undefined}>
            {cells.map((text, column) => {
              // The head counts as row 1, so body row 0 is row 2: its second column is B2. The
              // letters end at H, so a sheet may have at most eight columns.
              const name = `${'ABCDEFGH'[column]}${row + 2}`;
              return <Cell key={name} {...{ name, text, row, b, st }} isReferenced={refs.has(name)} />;
            })}
          </tr>
        ))}
      </tbody>
    </table>
  );
}

interface CellProps {
  name: string;
  text: string;
  row: number;
  b: SheetBlockData;
  st: StageState;
  isReferenced: boolean;
}

function Cell({ name, text, row, b, st, isReferenced }: CellProps): ReactNode {
  const isFormula = name in b.formulas;
  const isDone = !isFormula || st.filled.includes(name);
  const isSelected = st.cell === name;
  const isTyped = isSelected && st.fxDraft !== '';
  // Row index 3 is the fourth body row, the cells A5, B5 and so on; the other rows get an empty
  // list and show plain text.
  const links = row === LINKED_ROW ? st.links : [];
  return (
    <td
      data-at={`cell:${name}`}
      data-selected={isSelected || undefined}
      data-range={st.range?.includes(name) || undefined}
      data-ref={isReferenced || undefined}
      data-calc={(isFormula && isDone) || undefined}
    >
      {isTyped ? (
        <span className="stg-fx">
          {st.fxDraft}
          <i className="stg-caret" />
        </span>
      ) : (
        isDone && (
          // Drawn afresh as its value comes, so that it is seen to arrive.
          <span key={isFormula ? 'value' : 'text'}>
            <Linked text={text} links={links} linksOn={links.length > 0} />
          </span>
        )
      )}
      {isSelected && isFormula && isDone && !isTyped && !st.range && (
        <i className="stg-fill" data-at={`fill:${name}`} />
      )}
    </td>
  );
}
