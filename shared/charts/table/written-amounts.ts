// What amounts say that have no number beside them: only their column and their language tell that "1.200" is more than a thousand.
import { readerAmong } from '../../sheets/formula/numeric-text.ts';
import { gridLocaleForLang } from '../../sheets/grid/grid-locale.ts';
import type { ChartCell } from './chart-types.ts';

export function withAmounts(rows: readonly ChartCell[][], lang: string): ChartCell[][] {
  const locale = gridLocaleForLang(lang);
  const isBare = ({ raw, formula }: ChartCell) => raw === null && formula === null;
  const widest = rows.reduce((most, cells) => Math.max(most, cells.length), 0);
  const readers = Array.from({ length: widest }, (_, col) => {
    const bare = rows.flatMap((cells) => (cells[col] && isBare(cells[col]) ? cells[col].text : []));
    return readerAmong(bare, locale);
  });
  return rows.map((cells) =>
    cells.map((cell, col) => {
      const number = isBare(cell) ? readers[col]!(cell.text) : null;
      return number === null ? cell : { ...cell, raw: String(number) };
    }),
  );
}
