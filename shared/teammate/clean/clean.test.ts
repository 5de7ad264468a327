/*
 * Checks the cleaners of an offer's parts, then a whole offer, then offers of two computers that
 * are sealed, opened and merged. The table runs each cleaner on raw input, on its own result and
 * on input of the wrong type. ANSWER and OFFER mix good parts with bad ones on purpose; the last
 * test seals that same offer with a few fields replaced, so a change to them shows in both later
 * tests.
 */
import { expect, test } from 'vitest';
import { bytesToB64 } from '../../crypto/base64.ts';
import { rawDeviceKey } from '../../crypto/device-key.ts';
import { sealFrom } from '../../crypto/envelope.ts';
import type { OfferPlaintext } from '../records/offers.ts';
import { paddedOfferBytes } from '../sealed/offer.ts';
import { sanitizeChecks } from './checks.ts';
import { sanitizeOffer } from './clean-offer.ts';
import { sanitizeFieldAsk } from './field-ask.ts';
import { openOfferStateWithKey } from './open-offer-state.ts';
import { clampRanges } from './ranges.ts';
import { sanitizeRemember } from './remember.ts';
import { sanitizeSent } from './sent.ts';
import { sanitizeWhich } from './which.ts';
import { sanitizeWhole } from './whole.ts';

/**
 * The text has ten characters, so 10 is the highest end that a range can have in the rows below.
 */
const RANGES = (raw: unknown) => clampRanges(raw, '0123456789');
/**
 * Only "a" and "b" are refs of candidates here; any other ref in an option has to vanish.
 */
const WHICH = (raw: unknown) =>
  sanitizeWhich(raw, [
    { ref: 'a', name: 'a' },
    { ref: 'b', name: 'b' },
  ]);
const AT = '2026-03-02T10:00:00Z';
/**
 * Month 13 is out of range on purpose: the cleaned form keeps just the year 2024.
 */
const PERIOD = { k: 'period', asked: { year: 2024, month: 13 }, found: { year: 2023 } };
const option = (label: string, ...refs: unknown[]) => ({ label, refs });

// Each row is a cleaner, what goes in and what must come out. Among the ranges, [2, 4] after [5,
// 9] goes because it steps back, while [3, 6] may touch the end of [0, 3]. In the choice, "D" goes
// because "a" already belongs to "A"; with fewer than two options left there is no choice at all.
test.each([
  [
    RANGES,
    [
      [5, 9],
      [2, 4],
    ],
    [[5, 9]],
  ],
  [
    RANGES,
    [
      [0, 3],
      [3, 6],
    ],
    [
      [0, 3],
      [3, 6],
    ],
  ],
  [
    RANGES,
    [
      [-4, 2],
      [8, 99],
      [12, 13],
    ],
    [
      [0, 2],
      [8, 10],
    ],
  ],
  [RANGES, [[1], ['0', 2], [0.5, 2], null], undefined],
  [sanitizeSent, { to: 'ada', at: AT, times: 0 }, { to: 'ada', same: false, text: '', at: AT, times: 1 }],
  [
    sanitizeSent,
    { to: 'ada', same: 1, text: 'x'.repeat(300), at: AT, times: 12_000, older: true, changed: 'yes' },
    { to: 'ada', same: false, text: 'x'.repeat(200), at: AT, times: 9999, older: true },
  ],
  [sanitizeSent, { to: 'ada', at: 'once' }, undefined],
  [
    sanitizeFieldAsk,
    {
      field: 'us.ein',
      more: ['us.ein', 'x', 'total', 'phone', 'email', 'address', 'bank.iban'],
      party: 'a\u202e',
    },
    { field: 'us.ein', more: ['total', 'phone', 'email', 'address'] },
  ],
  [
    sanitizeFieldAsk,
    { field: 'us.ein', parties: 0, fishing: 3, scan: true, locked: 1 },
    { field: 'us.ein', fishing: 3, scan: true },
  ],
  [sanitizeFieldAsk, { field: 'shoe.size' }, undefined],
  [
    sanitizeRemember,
    { folder: 'Leases', folderRoot: '/home/ben', team: 'yes', family: 'Lease!', covered: 'team:1' },
    { folder: 'Leases', folderRoot: '/home/ben', team: false, covered: 'team:1' },
  ],
  [sanitizeRemember, { folder: ' ', folderRoot: '/' }, undefined],
  [
    WHICH,
    {
      person: ' Ben ',
      options: [option('A', 'a', 'a', 'x'), option('B', 'b'), option('C', 'x'), option('D', 'a')],
    },
    { person: 'Ben', options: [option('A', 'a'), option('B', 'b')] },
  ],
  [WHICH, { person: 'Ben', options: [option('A', 'a'), option('B', 'x')] }, undefined],
  [sanitizeWhole, { count: 0, bytes: 1 }, undefined],
  [
    sanitizeWhole,
    { count: 9, bytes: 1, names: ['a', '', 'b\n', 'c', 'd', 'e'], possible: -1, held: 2, byRule: 0 },
    { count: 9, bytes: 1, names: ['a', 'c', 'd'], possible: 0, held: 2 },
  ],
  [sanitizeChecks, [{ ...PERIOD, asked: { month: 13 } }], undefined],
  [
    sanitizeChecks,
    [{ k: 'colour' }, PERIOD, { ...PERIOD, found: { year: 2000 } }],
    [{ ...PERIOD, asked: { year: 2024 } }],
  ],
])('%o makes of %o', (clean: (raw: unknown) => unknown, raw: unknown, cleaned) => {
  expect(clean(raw)).toEqual(cleaned);
  // Cleaning twice must change nothing, since an offer can pass through more than once. Where
  // undefined is expected, null goes in and has to give undefined again.
  expect(clean(cleaned ?? null)).toEqual(cleaned);
  // Wrong types must end as undefined and not throw; the empty list is among them, even for
  // cleaners that take lists.
  for (const other of [null, undefined, 'text', 7, []]) expect(clean(other)).toBeUndefined();
});

/**
 * The span covers the value within the context: "EIN " takes four characters and the number ten,
 * hence [4, 14].
 */
const ANSWER = {
  aref: 'a1',
  fieldId: 'us.ein',
  value: '12-3456789',
  ref: 'r1',
  sourceName: 'W-9.pdf',
  context: 'EIN 12-3456789',
  span: [4, 14],
  agreeing: 2,
};
/**
 * One candidate of four can be kept, and even that one has a reversing character in its name, a
 * mark that runs too far, an unknown label and a field that no offer has. Of the answers, the
 * second is too long and the fourth names no field; the third merely loses its span.
 */
const OFFER = {
  v: 1,
  askId: 'ask',
  targetId: 'target',
  candidates: [
    {
      ref: 'r1',
      name: 'Lease \u202efdp.exe',
      snippet: 'the\nlease',
      hl: { name: [[0, 5]], snippet: [[4, 99]] },
      why: [{ k: 'name', terms: ['lease', 5] }, 'x'],
      sensitive: ['unheard-of'],
      score: Number.NaN,
      sizeBytes: -1,
      html: '<script>',
    },
    { ref: 'r2', name: '' },
    { ref: 'r\n', name: 'a' },
    'row',
  ],
  answers: [
    ANSWER,
    { ...ANSWER, value: 'x'.repeat(30) },
    { ...ANSWER, span: [50, 60] },
    { ...ANSWER, fieldId: 'x' },
  ],
  decision: 'all',
  rev: 3,
  tookMs: 12.4,
};

test('of an offer only what was looked at gets through, and once is enough', () => {
  const clean = sanitizeOffer(OFFER);
  // The control character and the line break each turn into one blank, so the marks still fit. The
  // decision "all" isn't a known one and is gone, as are the score and the size.
  expect(clean).toEqual({
    v: 1,
    askId: 'ask',
    targetId: 'target',
    candidates: [
      {
        ref: 'r1',
        name: 'Lease  fdp.exe',
        snippet: 'the lease',
        hl: { name: [[0, 5]], snippet: [[4, 9]] },
        why: [{ k: 'name', terms: ['lease'] }],
        sensitive: ['secret'],
      },
    ],
    answers: [ANSWER, { ...ANSWER, context: '12-3456789', span: [0, 10] }],
    rev: 3,
    tookMs: 12,
  });
  expect(sanitizeOffer(clean)).toEqual(clean);
  for (const raw of [null, [], { v: 1 }, { ...OFFER, v: 2 }]) expect(sanitizeOffer(raw)).toBeNull();
});

test('what two computers offer opens as one clean list, judged by the one with the first row', async () => {
  // Fixed bytes in place of random keys give the same three devices on each run.
  const [phone, pc, mac] = [1, 2, 3].map((byte) => bytesToB64(new Uint8Array(32).fill(byte))) as [
    string,
    string,
    string,
  ];
  const keyOf = (secret: string) => rawDeviceKey(secret).publicKey;
  const offer = (agentDeviceId: string, secret: string, more: object) => {
    // The cast is needed because OFFER breaks the type on purpose: the bad rows travel inside the
    // envelope and have to be cleaned after opening.
    const plain = { ...OFFER, ...more } as unknown as OfferPlaintext;
    const envelope = sealFrom(secret, keyOf(phone), paddedOfferBytes(plain));
    return { agentDeviceId, agentName: agentDeviceId, offer: { phone: envelope }, searchedAt: AT };
  };
  const whole = { count: 2, bytes: 9, names: ['a'], possible: 0, held: 0 };
  // The computer with the lower score comes first, so the expected order can't come from the order
  // of the list. Both use the ref "r1" for files of their own.
  const offers = [
    offer('pc', pc, { candidates: [{ ref: 'r1', name: 'a', score: 0.2 }], decision: 'none', rulesGen: 1 }),
    offer('mac', mac, {
      candidates: [{ ref: 'r1', name: 'b', score: 0.8 }],
      decision: 'set',
      rulesGen: 2,
      whole,
    }),
  ];
  const checks = {
    binding: { askId: 'ask', targetId: 'target' },
    // Gives the public key that belongs to the secret each computer sealed with.
    senderKey: (id: string) => keyOf(id === 'pc' ? pc : mac),
  };
  const state = await openOfferStateWithKey(offers, 'phone', rawDeviceKey(phone), checks);
  // Refs get the computer's id in front, which keeps the two "r1" apart. The row with 0.8 leads,
  // and decision, rulesGen and whole are those of its computer. The answer that both gave appears
  // once, with the other computer in alsoOn. toMatchObject allows further fields in objects, but
  // the lists must have exactly these lengths.
  expect(state).toMatchObject({
    state: 'opened',
    computers: 2,
    offer: {
      candidates: [{ ref: 'mac:r1' }, { ref: 'pc:r1' }],
      answers: [{ ref: 'pc:r1', alsoOn: ['mac'] }],
      decision: 'set',
      rulesGen: 2,
      rev: 3,
      whole,
    },
  });
  expect(await openOfferStateWithKey([], 'phone', rawDeviceKey(phone))).toEqual({ state: 'none' });
});
