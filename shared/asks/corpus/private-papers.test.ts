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

/** All others are known by hints, for which there are no labels. */
const LABELLED =
  /: (?:passport|identity card|power of attorney|medical certificate|tax return|bank .*|lease|with a letterhead|number alone|note with .*)$/;

test('no passport, identity card, medical certificate, tax return or bank account is without a label', () => {
  const labelled = papersOf(privates).filter(({ paper }) => LABELLED.test(paper));
  expect(labelled.length).toBeGreaterThan(150);
  const missed = labelled.filter(({ text }) => labelsOf(text).length === 0);
  expect(missed.map(({ paper }) => paper)).toEqual([]);
});

test('invoices, guides, invitations, price lists and minutes have no label', () => {
  const wrong = papersOf(harmless).flatMap(({ paper, text }) => {
    const labels = labelsOf(text);
    return labels.length > 0 ? [`${paper}: ${labels}`] : [];
  });
  expect(wrong).toEqual([]);
});
