/*
 * Checks which papers `ofAskedKind` leaves for a question, in rows of question, papers present and
 * papers expected to stay. Names stand in one string with spaces between, both for what goes in
 * and what comes out, so a row also fixes the order, and an empty string means that no paper may
 * answer.
 */
import { expect, test } from 'vitest';
import { ofAskedKind } from './asked-kind.ts';

/**
 * The key becomes the paper's name, which is read before its text. `policy` names no kind in
 * either, so it stays only when no paper of the asked kind is there.
 */
const PAPERS = {
  home: 'HOMEOWNERS POLICY\nDeclarations page',
  car: 'AUTO POLICY\nDeclarations page',
  registration: 'VEHICLE REGISTRATION\nPlate ABC 123',
  policy: 'Declarations page\nPolicy number 77-4411',
  life: 'Term Life\nSum insured',
  hotel: 'Hotel Porto\nConfirmation HT99X1',
  flight: 'Sky Air\nYour flight to Lisbon',
};

// What a question may be answered from, of the papers that are there.
test.each([
  ['when does my car insurance expire', 'home car registration policy', 'car'],
  ['when does my car insurance expire', 'home registration policy', 'policy'],
  ['when does my car insurance expire', 'home registration', ''],
  ['home insurance policy number', 'home car policy', 'home'],
  ['life insurance policy number', 'home car policy', 'policy'],
  ['wann läuft meine Lebensversicherung ab', 'home car life', 'life'],
  ['when does my dog’s insurance expire', 'home life', ''],
  ['when does the insurance expire', 'home car policy', 'home car policy'],
  ['hotel confirmation number', 'hotel flight', 'hotel'],
  ['booking reference of my flight', 'hotel flight', 'flight'],
  ['confirmation number of the rental car', 'hotel flight', ''],
  ['booking reference of my train ticket', 'hotel flight policy', 'policy'],
])('"%s" of %s: %s', (question, there, left) => {
  const papers = there.split(' ').map((name) => ({ rec: { name, text: PAPERS[name as keyof typeof PAPERS] } }));
  expect(
    ofAskedKind(papers, question)
      .map(({ rec }) => rec.name)
      .join(' '),
  ).toBe(left);
});
