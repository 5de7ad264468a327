// What the stand-in for an AI writes about answers: always the same, with the number of people and their average filled in. The
// people are known to it by tokens only.
import { randomBytes } from 'node:crypto';
import type { AnalysisMode, ReportFile } from '#shared/responses/analysis-runs.ts';
import { deidentifyRows } from '../../../desktop/main/data/responses/deidentify.ts';

/**
 * Turns stored answers into Markdown by filling fixed texts. The rows first pass through
 * `deidentifyRows`, so both kinds of report work from tokens. In the `general` mode all rows
 * become one text in `markdown` and `files` stays empty. Otherwise it is the other way round, with
 * one file for each person.
 */
export interface SampleReport {
  markdown: string;
  files: ReportFile[];
}

const PERSONAL = { userFullName: 'name', email: 'redact' } as const;

export function sampleReport(mode: AnalysisMode, answers: readonly Record<string, unknown>[]): SampleReport {
  const names = new Map<string, string>();
  // Fills the empty `names` map, which is read further down to turn tokens back into names, so
  // this has to come first.
  const rows = deidentifyRows(answers, PERSONAL, randomBytes(16).toString('hex'), names);
  if (mode === 'general') return { markdown: classReport(rows), files: [] };
  // Whoever has answered again and again is written about once.
  const people = new Map(rows.map((row) => [String(row.userFullName ?? ''), row]));
  // Rows without a name were gathered under the empty string and belong to nobody who could get a
  // file.
  people.delete('');
  // The map holds the last row of each token, so two attempts with 40 % and 80 % give one file
  // that says 80 %.
  const files = [...people].map(([token, row]) => ({
    name: `${names.get(token) ?? token}.md`,
    markdown: personReport(names.get(token) ?? token, percentOf(row)),
  }));
  return { markdown: '', files };
}

function classReport(rows: readonly Record<string, unknown>[]): string {
  // Unmarked answers leave the average but still count in `rows.length`: 0.5, none and 1 give
  // three answers and 75 %. A score of 0 is a mark and stays in.
  const percents = rows.map(percentOf).filter((percent) => percent !== null);
  const average = percents.length
    ? `On average they reached **${Math.round(percents.reduce((sum, one) => sum + one, 0) / percents.length)} %**.`
    : 'Nothing in these answers is marked.';
  return `# What the answers say

**${rows.length}** answers were read. ${average}

## What goes well

- Most people know the words and use them where they belong.
- Questions about what can be seen or counted are answered quickly and well.

## What is still hard

1. Saying **why** something is so. Many repeat the question in other words.
2. Reading a table from both sides: the first column is read, the second one guessed.

| What | How it shows | Grasped |
| --- | --- | --- |
| Naming | Right in nearly all answers | yes |
| Explaining | Short, without a reason | no |
| Reading a table | One value is right, the other isn’t | needs work |

## What to teach again

Begin with one example that everybody has seen, and let people say the reason aloud before they write it. Then take the
table once more, this time from the second column. More ideas stand in [the handbook](https://handbook.example/why-questions?for=class&level=2).

\`\`\`findings
{"weak":["explaining","reading a table"],"answers":${rows.length}}
\`\`\`
`;
}

function personReport(name: string, percent: number | null): string {
  return `# ${name}

${percent === null ? 'Nothing is marked yet.' : `Reached **${Math.round(percent)} %**.`}

- **Goes well:** answers what was asked, in clear words.
- **Still hard:** giving a reason.
- **Next step:** ${percent !== null && percent >= 70 ? 'explain one answer to somebody else.' : 'go through the table once more with a partner.'}
`;
}

/**
 * A fraction becomes a percentage, 0.8 to 80. Missing, non-numeric or infinite scores give null,
 * which callers must keep apart from 0.
 */
function percentOf({ scaledScore }: Record<string, unknown>): number | null {
  return typeof scaledScore === 'number' && Number.isFinite(scaledScore) ? scaledScore * 100 : null;
}
