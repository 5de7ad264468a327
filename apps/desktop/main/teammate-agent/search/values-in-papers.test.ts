// Households have their bills, leases, payslips and lists of people, in fifteen languages and many layouts, and ask for what
// stands in them. " | " parts the cells of a row. An ask with an empty answer has none: there the file alone may be
// offered. Whoever adds papers writes them as they come in the post, without a look at the words that the readers know.
import { expect, test } from 'vitest';
import { FileIndex } from './file-index.ts';
import { findValues } from './find-values.ts';
import { aboutText } from './reading/file-reading.ts';
import type { FileText } from './reading/file-text.ts';
import { understandAsk } from './understood-ask.ts';
import households from './values-in-papers.json' with { type: 'json' };
import { kindOfName } from './walk-folder.ts';

interface Household {
  papers: Record<string, string[]>;
  /** By the paper that has the answers. */
  asks: Record<string, Record<string, string>>;
}

const NOW = new Date('2026-10-15T10:00:00Z');

/** As the readers of each format hand it on. */
function textOf(name: string, lines: readonly string[]): FileText {
  const laidOut = (gap: string): string => lines.join('\n').replaceAll(' | ', gap);
  if (name.endsWith('.pdf')) return { text: laidOut(' '), laidOut: laidOut('   '), whole: true };
  if (name.endsWith('.docx')) return { text: laidOut('\n'), laidOut: laidOut('\t'), whole: true };
  return { text: laidOut(name.endsWith('.xlsx') ? '\t' : '    '), whole: true };
}

test('a value is told where its label, its person and its time are those of the question, and hardly ever another one', () => {
  const wrong: string[] = [];
  const missed: string[] = [];
  let count = 0;
  for (const [person, { papers, asks }] of Object.entries(households as unknown as Record<string, Household>)) {
    const index = new FileIndex(':memory:');
    for (const [at, [name, lines]] of Object.entries(papers).entries()) {
      const file = { path: `/papers/${name}`, root: '/papers', name, folder: 'Papers', kind: kindOfName(name) };
      const id = index.meet({ ...file, sizeBytes: 5000, mtimeMs: Date.UTC(2026, 9, 10) - at });
      const about = aboutText(name, textOf(name, lines));
      index.noteReading(index.byId([id])[0]!, { ...about, sha256: name, media: {} });
    }
    const options = { roots: ['/papers'], people: { asker: person, asked: person }, isOwn: true };
    for (const [ask, value] of Object.values(asks).flatMap((list) => Object.entries(list))) {
      const told = findValues(index, understandAsk(ask, NOW), options)?.answers[0]?.value ?? '';
      count++;
      if (told && told !== value) wrong.push(`${ask}: ${told} for "${value}"`);
      else if (told !== value) missed.push(`${ask}: nothing for ${value}`);
    }
    index.close();
  }
  expect(wrong.length / count, wrong.join('\n')).toBeLessThanOrEqual(0.01);
  expect(1 - missed.length / count, missed.join('\n')).toBeGreaterThanOrEqual(0.9);
});
