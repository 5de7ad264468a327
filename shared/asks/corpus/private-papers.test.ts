// Made-up papers of everyday life in the languages that have few labels of their own. A computer that answers without asking
// sends what counts as harmless, so each of the private ones must be known; the harmless ones would only be a nuisance.

import { expect, test } from 'vitest';
import { detectSensitive } from '../sensitive/checks.ts';
import harmless from './harmless-papers.json' with { type: 'json' };
import privates from './private-papers.json' with { type: 'json' };

const papersOf = (corpus: Readonly<Record<string, Readonly<Record<string, string>>>>) =>
  Object.entries(corpus).flatMap(([language, papers]) =>
    Object.entries(papers).map(([kind, text]) => ({ paper: `${language}: ${kind}`, text })),
  );

/** Nothing in the name helps. */
const labelsOf = (text: string) => detectSensitive({ fileName: 'scan0042.pdf' }, text);

test('no passport, identity card, medical certificate, tax return or bank account counts as harmless', () => {
  const missed = papersOf(privates).filter(({ text }) => labelsOf(text).length === 0);
  expect(missed.map(({ paper }) => paper)).toEqual([]);
});

test('invoices, guides, travel tips and minutes count as harmless', () => {
  const wrong = papersOf(harmless).flatMap(({ paper, text }) => {
    const labels = labelsOf(text);
    return labels.length > 0 ? [`${paper}: ${labels}`] : [];
  });
  expect(wrong).toEqual([]);
});
