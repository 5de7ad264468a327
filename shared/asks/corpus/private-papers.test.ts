// Made-up papers of everyday life in many languages. Labels steer what is covered and what is asked before a file is sent by hand.
// Which of these papers a computer sends by itself is tested where it reads them.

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

/** There are no labels for these: what they say of a person is only a hint. */
const HINTS =
  /: (?:letter of a doctor|medication|school report|contract of employment|logins|test results|table of .*|marks)$/;

test('no passport, identity card, medical certificate, tax return or bank account is without a label', () => {
  const missed = papersOf(privates).filter(({ text }) => labelsOf(text).length === 0);
  expect(missed.map(({ paper }) => paper).filter((paper) => !HINTS.test(paper))).toEqual([]);
});

test('invoices, guides, invitations, price lists and minutes have no label', () => {
  const wrong = papersOf(harmless).flatMap(({ paper, text }) => {
    const labels = labelsOf(text);
    return labels.length > 0 ? [`${paper}: ${labels}`] : [];
  });
  expect(wrong).toEqual([]);
});
