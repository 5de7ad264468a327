// Reads the markup in which Vyr's suggestions arrive, also while it is still arriving.
import { inlineRuns } from './inline-runs.ts';
import type { InlineRun, SuggestionLine } from './lines.ts';

/**
 * The lines of a suggestion. Its first line goes on in the caret's line, so it is text whatever it begins with, unless that
 * line was empty (`fresh`).
 */
export function parseSuggestion(markup: string, fresh = false): SuggestionLine[] {
  // Line ends are made alike first, because the patterns below look at one line at a time.
  const written = markup.replace(/\r\n?/g, '\n').split('\n');
  const lines: SuggestionLine[] = [];
  for (let at = 0; at < written.length; at++) {
    const text = written[at]!;
    if (at === 0 && !fresh) {
      lines.push({ kind: 'text', runs: inlineRuns(text) });
      continue;
    }
    if (ROW.test(text)) {
      const rows = [text];
      // The row is taken by moving the loop's own index, so no row is read twice. Behind the last
      // line the '' matches nothing and ends the table.
      while (ROW.test(written[at + 1] ?? '')) rows.push(written[++at]!);
      lines.push(tableOf(rows));
      continue;
    }
    if (/^\s*\\\[/.test(text)) {
      // The closing sign may stand in the same line, so the search begins at `at` itself.
      // "\[e=mc^2\]" loses two characters at either end and gives "e=mc^2". While no closing sign
      // has arrived, the line falls through to lineOf.
      const end = written.findIndex((line, next) => next >= at && /\\\]\s*$/.test(line));
      if (end >= 0) {
        const tex = written
          .slice(at, end + 1)
          .join('\n')
          .trim()
          .slice(2, -2)
          .trim();
        lines.push({ kind: 'math', runs: [], tex });
        at = end;
        continue;
      }
    }
    lines.push(lineOf(text));
  }
  return lines;
}

const ROW = /^\s*\|/;

function lineOf(text: string): SuggestionLine {
  const special = /^\s*:::\s*([a-z][a-z-]*)(?:\s+(.*))?$/.exec(text);
  if (special) return specialLine(special[1]!, special[2] ?? '');
  for (const [form, made] of FORMS) {
    const found = form.exec(text);
    if (found) return { ...made(found[1]!), runs: inlineRuns(found[2] ?? '') };
  }
  return { kind: 'text', runs: inlineRuns(text) };
}

/**
 * lineOf relies on each pattern having the mark in group 1 and the words in group 2. The words may
 * be absent, so a lone "##" is a heading already, but a list mark needs white space behind it:
 * "-5" stays text. Of "b) two" only the kind of letter is kept, and toMarkdown counts the letters
 * anew.
 */
const FORMS: [RegExp, (mark: string) => Omit<SuggestionLine, 'runs'>][] = [
  [/^(#{1,6})(?:\s+(.*))?$/, (mark) => ({ kind: 'h', level: mark.length })],
  [/^\s*([-*•])(?:\s+(.*))?$/, () => ({ kind: 'ul' })],
  [/^\s*(\d{1,9})[.)](?:\s+(.*))?$/, (mark) => ({ kind: 'ol', n: Number(mark) })],
  [/^\s*([a-z])\)(?:\s+(.*))?$/, () => ({ kind: 'ol', sub: 'a' })],
  [/^\s*([A-Z])\)(?:\s+(.*))?$/, () => ({ kind: 'ol', sub: 'A' })],
  [/^(!>)(?:\s?(.*))?$/, () => ({ kind: 'callout' })],
  [/^(>)(?:\s?(.*))?$/, () => ({ kind: 'quote' })],
];

function specialLine(kind: string, rest: string): SuggestionLine {
  // A closed pair of braces at the end holds the attributes. With an open one, as in "On tides
  // {data", there is no match: `attrs` stays empty and the words are "On tides".
  const whole = /^(.*?)\s*\{([^{}]*)\}\s*$/.exec(rest);
  const attrs: Record<string, string> = {};
  for (const [, name, value] of (whole?.[2] ?? '').matchAll(/([\w-]+)\s*=\s*"([^"]*)"/g)) attrs[name!] = value!;
  // Attributes that are still arriving are no words.
  const words = whole ? whole[1]! : rest.replace(/\s*\{(?:[\w-]+(?:\s*=[^{}]*)?)?$/, '');
  return { kind: 'special', runs: inlineRuns(words.trim()), special: { kind, attrs } };
}

function tableOf(written: readonly string[]): SuggestionLine {
  const rows = written.map(cellsOf);
  const isRule = (row: readonly string[] | undefined) =>
    row !== undefined && row.length > 0 && row.every((cell) => /^:?-{2,}:?$/.test(cell));
  // Only a second row made wholly of dashes, with or without colons, makes the first one a head.
  // It is then left out of the rows, while such a row further down stays as cells.
  const head = isRule(rows[1]);
  const read = (cell: string): InlineRun[] => inlineRuns(cell);
  return {
    kind: 'table',
    runs: [],
    head,
    rows: rows.filter((row, at) => !(at === 1 && isRule(row))).map((row) => row.map(read)),
  };
}

function cellsOf(row: string): string[] {
  const inside = row
    .trim()
    .replace(/^\|/, '')
    .replace(/(?<!\\)\|$/, '');
  // A bar behind a backslash belongs to its cell: "| June \| July | 4 |" gives "June | July" and
  // "4".
  return inside.split(/(?<!\\)\|/).map((cell) => cell.trim().replaceAll('\\|', '|'));
}
