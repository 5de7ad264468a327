/*
 * Holds asks against a file's name and text and checks on which side of `SURE` and `MAYBE` the
 * score falls, so that a changed weight or threshold shows as a changed verdict.
 */
import { expect, test } from 'vitest';
import { fitOf, MAYBE, SURE, wantedBy } from './fit.ts';

const LEASE = 'Lease agreement for Harbour Street 7, signed on 3 May 2024';

// With half the words found, a file of another kind than the one named gets 0.5 × 0.6 = 0.3, a no.
// One of the right kind gets 0.6 + 0.4 × 0.5 = 0.8, which is sure.
test.each([
  ['Can you send me the signed lease from 2024?', 'Lease 2024.pdf', LEASE, 'sure'],
  ['Can you send me the signed lease from 2024?', 'Scan 0012.pdf', LEASE, 'sure'],
  ['Can you send me the signed lease from 2024?', 'Lease 2024.pdf', '', 'sure'],
  ['Can you send me the signed lease from 2024?', 'Holiday 2024.txt', 'What to pack', 'no'],
  ['the Nordlicht invoices', 'Invoice_2025-041_Nordlicht.pdf', '', 'sure'],
  ['the Nordlicht invoices', 'Nordlicht offer.docx', 'Offer for the Spring fair', 'no'],
  ['¿me mandas la factura de Nordlicht?', 'Invoice 2025-041 Nordlicht Print.pdf', '', 'sure'],
  ['Can you send me the minutes?', 'Minutes 12 May.docx', '', 'sure'],
  ['Send me the file when you have a few minutes', 'Minutes 12 May.docx', '', 'no'],
  ['floor plan of the studio', 'studio.png', '', 'no'],
])('%s: %s', (ask, name, text, how) => {
  const fit = fitOf(wantedBy(ask), { name, folder: '', text });
  expect(fit >= SURE ? 'sure' : fit >= MAYBE ? 'maybe' : 'no').toBe(how);
});
