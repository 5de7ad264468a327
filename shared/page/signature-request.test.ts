/*
 * Tests parseSignatureBody against one valid body. The accepted cases check what is trimmed,
 * turned to null or dropped; the refused ones lay a change over that body and expect the exact
 * error text. Since the rest of the body stays valid, the error comes from the change alone.
 */
import { expect, it } from 'vitest';
import { NAME_MAX, parseSignatureBody, SIGNATURE_CONSENT_VERSION } from './signature-request.ts';

/**
 * 64 lowercase hex digits, just what SHA256_RE asks for; slice(1) below leaves 63.
 */
const digest = 'ab'.repeat(32);
const body = {
  blockId: 'e1-a_B',
  printedName: '  Ada Lovelace ',
  method: 'draw',
  imageSha256: digest,
  documentSha256: digest,
  consent: true,
  consentVersion: SIGNATURE_CONSENT_VERSION,
};

it('gives the trimmed request without what can only be one thing', () => {
  // Consent is checked but not handed back, and toEqual would fail on a leftover key, as it would
  // on `other`.
  const { consent: _, ...rest } = body;
  const value = { ...rest, printedName: 'Ada Lovelace', title: null };
  expect(parseSignatureBody({ ...body, title: '   ', other: 1 })).toEqual({ ok: true, value });
  expect(parseSignatureBody({ ...body, title: ' Countess ' })).toMatchObject({ value: { title: 'Countess' } });
  // 122 characters arrive, yet the name passes because its length is measured after trimming.
  expect(parseSignatureBody({ ...body, printedName: ` ${'x'.repeat(NAME_MAX)} ` })).toMatchObject({ ok: true });
});

it.each([
  ['a list', [], 'body must be an object'],
  ['nothing', null, 'body must be an object'],
  ['a selector for a block', { blockId: 'a"]' }, 'invalid blockId'],
  ['two faults, of which the first is named', { blockId: '', printedName: '' }, 'invalid blockId'],
  ['a name of spaces', { printedName: '  ' }, 'invalid printedName'],
  ['a name too long', { printedName: 'x'.repeat(NAME_MAX + 1) }, 'invalid printedName'],
  ['a line break around the name', { printedName: 'Ada\n' }, 'invalid printedName'],
  ['a name that turns the reading direction', { printedName: 'Ada \u202eecalevoL' }, 'invalid printedName'],
  ['a title that is no text', { title: 3 }, 'invalid title'],
  ['another case of a method', { method: 'Draw' }, 'invalid method'],
  ['a digest cut short', { imageSha256: digest.slice(1) }, 'invalid imageSha256'],
  ['a digest with something after it', { documentSha256: `${digest}\n` }, 'invalid documentSha256'],
  ['consent as text', { consent: 'true' }, 'consent required'],
  ['an unversioned consent', { consentVersion: undefined }, 'invalid consentVersion'],
  ['a version of another type', { consentVersion: 1 }, 'invalid consentVersion'],
])('refuses %s', (_what, change, error) => {
  // Spread over the body, an empty list or null would change nothing and leave it valid, so these
  // are sent bare.
  const sent = Array.isArray(change) || change === null ? change : { ...body, ...change };
  expect(parseSignatureBody(sent)).toEqual({ ok: false, error });
});
