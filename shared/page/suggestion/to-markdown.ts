// Writes the lines of a suggestion as markup again.
import { BEHIND_WORD, runsMd } from './inline-runs.ts';
import { hasMarks, type InlineRun, type SuggestionLine } from './lines.ts';

/** What is left of a suggestion. A sign that it begins with is no mark: "C++17" is cut behind the "C". */
export function restMarkdown(rest: readonly SuggestionLine[]): string {
  const first = rest[0]?.runs[0];
  // A run with marks of its own is written with their signs in front, so only a bare one can be
  // mistaken here.
  const isSign = first && !hasMarks(first) && /^[+=*_~]/.test(first.text);
  return (isSign ? BEHIND_WORD : '') + toMarkdown(rest);
}

export function toMarkdown(lines: readonly SuggestionLine[]): string {
  let number = 0;
  let letter = 0;
  return lines
    .map((line) => {
      // Lettered lines return before `number` is touched, so the numbered list around them goes
      // on. Behind "z" the letters begin again at "a".
      if (line.sub) {
        const mark = String.fromCharCode((line.sub === 'A' ? 65 : 97) + (letter++ % 26));
        return `${mark}) ${runsMd(line.runs)}`;
      }
      letter = 0;
      // A number that was read wins over the count, and a line of another kind sets the count back
      // to 0.
      number = line.kind === 'ol' ? (line.n ?? number + 1) : 0;
      return written(line, number);
    })
    .join('\n');
}

function written(line: SuggestionLine, number: number): string {
  const words = runsMd(line.runs);
  switch (line.kind) {
    case 'text':
      return words;
    case 'h':
      return `${'#'.repeat(line.level ?? 2)} ${words}`;
    case 'ul':
      return `- ${words}`;
    case 'ol':
      return `${number}. ${words}`;
    case 'quote':
      return `> ${words}`;
    case 'callout':
      return `!> ${words}`;
    case 'math':
      return `\\[${line.tex ?? ''}\\]`;
    case 'table':
      return tableMd(line);
    case 'special': {
      const { kind, attrs } = line.special!;
      // parseSuggestion reads a value up to the next double quote, so one inside it has to become
      // a single quote.
      const said = Object.entries(attrs).map(([name, value]) => `${name}="${value.replaceAll('"', "'")}"`);
      return `::: ${kind} ${words}${said.length ? ` {${said.join(' ')}}` : ''}`;
    }
  }
}

function tableMd({ rows = [], head }: SuggestionLine): string {
  const cellMd = (cell: readonly InlineRun[]) => runsMd(cell).replaceAll('|', '\\|');
  const lines = rows.map((row) => `| ${row.map(cellMd).join(' | ')} |`);
  // Without this rule behind the first row, parseSuggestion would read the head back as an
  // ordinary row.
  if (head && rows[0]) lines.splice(1, 0, `| ${rows[0].map(() => '---').join(' | ')} |`);
  return lines.join('\n');
}
