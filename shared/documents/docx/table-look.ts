// What a table's style says of its cells: a first row in bold on blue, every other row shaded.
import type { Element } from 'domhandler';
import { attr, first, isSet } from './archive.ts';
import { fillOf } from './letter-looks.ts';
import { type DocxStyles, tableStyleParts } from './styles.ts';

export interface CellLook {
  /** Empty for none. */
  fill: string;
  /** What is said of its letters; the first that says something of a thing holds. */
  letters: Element[];
}

export interface CellPlace {
  row: number;
  from: number;
  span: number;
}

/** For each cell of a table with so many rows and columns. */
export function tableLook(
  table: Element,
  styles: DocxStyles,
  { rows, columns }: { rows: number; columns: number },
): (cell: CellPlace) => CellLook {
  const properties = first(table, 'tblPr');
  const style = attr(first(properties, 'tblStyle'), 'val');
  const look = first(properties, 'tblLook');
  const bits = Number.parseInt(attr(look, 'val') ?? '', 16) || 0;
  // Older files only have the bits.
  const uses = (name: string, bit: number) =>
    attr(look, name) === undefined ? (bits & bit) > 0 : isSet(look, name);
  const [firstRow, lastRow] = [uses('firstRow', 0x20), uses('lastRow', 0x40)];
  const [firstColumn, lastColumn] = [uses('firstColumn', 0x80), uses('lastColumn', 0x100)];
  const [hasRowBands, hasColumnBands] = [!uses('noHBand', 0x200), !uses('noVBand', 0x400)];
  const band = (at: number) => (at % 2 ? 'band2' : 'band1');

  return ({ row, from, span }) => {
    const [isTop, isBottom] = [firstRow && row === 0, lastRow && row === rows - 1];
    const [isStart, isEnd] = [firstColumn && from === 0, lastColumn && from + span === columns];
    // From the narrowest to the widest.
    const parts = [
      isTop && isStart && 'nwCell',
      isTop && isEnd && 'neCell',
      isBottom && isStart && 'swCell',
      isBottom && isEnd && 'seCell',
      isStart && 'firstCol',
      isEnd && 'lastCol',
      isTop && 'firstRow',
      isBottom && 'lastRow',
      hasRowBands && !isTop && !isBottom && `${band(row - Number(firstRow))}Horz`,
      hasColumnBands && !isStart && !isEnd && `${band(from - Number(firstColumn))}Vert`,
      'wholeTable',
    ].flatMap((part) => (part ? tableStyleParts(styles, style, part) : []));
    const cells = parts.map((part) => first(part, 'tcPr'));
    return {
      fill: fillOf(cells.find((said) => first(said, 'shd'))),
      letters: parts.flatMap((part) => first(part, 'rPr') ?? []),
    };
  };
}
