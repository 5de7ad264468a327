export type Delimiter = ',' | ';' | '\t' | '|';

/**
 * What parts the fields of a file that begins so: the sign that stands equally often in most lines. A title above the table has none, or
 * another one; prices have commas, too; and whatever stands in quotes says nothing, also over several lines.
 */
export function delimiterOf(beginning: string): Delimiter {
  const written = beginning.replace(QUOTED, '').split(/\r\n?|\n/, ROWS_THAT_TELL);
  // Below "Posten;Betrag, netto", the comma of "Miete;850,50" parts nothing.
  const hasOther = /[;\t]/.test(written.find((line) => line.trim()) ?? '');
  const lines = hasOther ? written.map((line) => line.replace(/(?<=\d),(?=\d)/g, '')) : written;
  const scores = DELIMITERS.map((sign) => {
    const counts = lines.map((line) => line.split(sign).length - 1).filter((count) => count > 0);
    const agreeing = counts.map((count) => counts.filter((other) => other === count).length);
    return { sign, lines: Math.max(0, ...agreeing), count: Math.max(0, ...counts) };
  });
  return scores.reduce((best, next) =>
    next.lines > best.lines || (next.lines === best.lines && next.count > best.count) ? next : best,
  ).sign;
}

const DELIMITERS: readonly Delimiter[] = [',', ';', '\t', '|'];
const ROWS_THAT_TELL = 20;
/** From where a field begins: in 5" a quote means inches. The beginning of a file may end within one. */
const QUOTED = /(?<=^|[ ,;\t|])"[^"]*(?:""[^"]*)*(?:"|$(?!\s))/gm;
