/*
 * Seals lists, choices and keys with real device keys and checks what the receiving device gets
 * out of them. Most tests build a plain offer, pad and seal it for the phone, and open it there
 * with sender checks; those about order, refs and answers call mergeOffers directly. The last two
 * go the other way, from the phone to a computer and to the person's own devices. The keys, the
 * binding and the strict checks are shared constants that no test changes, so the tests don't
 * depend on their order.
 */
import { expect, test } from 'vitest';
import { bytesToB64 } from '../../../crypto/base64.ts';
import { rawDeviceKey } from '../../../crypto/device-key.ts';
import { open, openJson, sealFrom } from '../../../crypto/envelope.ts';
import type { OfferAnswer, OfferCandidate, OfferPlaintext, SealedOffer } from '../../records/offers.ts';
import { parseChoice } from '../choice.ts';
import { paddedOfferBytes } from '../offer.ts';
import { sealConnectionPinWithKey } from './connection-pin.ts';
import { mergeOffers } from './merge-offers.ts';
import { openOffers, openOffersWithKey, type SenderChecks } from './open-offers.ts';
import { splitPickRef } from './pick-ref.ts';
import { sealChoiceWithKey } from './seal-choice.ts';

/**
 * The same byte 32 times: four different keys that are the same in every run.
 */
const secretOf = (byte: number) => bytesToB64(new Uint8Array(32).fill(byte));
const [PHONE, PC, MAC, STRANGER] = [1, 2, 3, 4].map(secretOf) as [string, string, string, string];
const keyOf = (secret: string) => rawDeviceKey(secret).publicKey;
const BINDING = { askId: 'ask', targetId: 'target' };
const CHECKS: SenderChecks = {
  binding: BINDING,
  // Null for any other computer, which strict checks refuse because there is no key to compare
  // with.
  senderKey: (id) => (id === 'pc' ? keyOf(PC) : id === 'mac' ? keyOf(MAC) : null),
};

const row = (ref: string, more: Partial<OfferCandidate> = {}): OfferCandidate => ({ ref, name: ref, ...more });
/**
 * Since more is spread last, a test can override the version or the binding as well as add fields.
 */
const plainOf = (more: object = {}): OfferPlaintext => ({ v: 1, ...BINDING, candidates: [row('r1')], ...more });

/**
 * The secret stays that of the PC unless given, whatever agentDeviceId says, so a list of the Mac
 * must pass MAC. The envelope is sealed to the phone's key in every case; "to" changes only the
 * device id under which it is filed.
 */
function sealed(agentDeviceId: string, plain: OfferPlaintext, secret = PC, to = 'phone'): SealedOffer {
  const envelope = sealFrom(secret, keyOf(PHONE), paddedOfferBytes(plain));
  return { agentDeviceId, agentName: `The ${agentDeviceId}`, offer: { [to]: envelope }, searchedAt: '' };
}

/**
 * With neither id, bindingState says "missing" and not "wrong", which only strict checks refuse.
 */
const { askId: _, targetId: __, ...unbound } = plainOf();

// Lenient checks forgive what can't be proven: a missing binding, a stranger's seal, an unknown
// computer. They still refuse a contradiction, such as another ask's id or a list that names
// another computer, and a version other than 1.
test.each([
  ['none', 'none', []],
  ['other-device', 'other-device', [sealed('pc', plainOf(), PC, 'tablet')]],
  ['opened', 'opened', [sealed('pc', plainOf())]],
  ['failed', 'failed', [sealed('pc', plainOf({ askId: 'another' }))]],
  ['failed', 'opened', [sealed('pc', unbound as OfferPlaintext)]],
  ['failed', 'opened', [sealed('pc', plainOf(), STRANGER)]],
  ['failed', 'opened', [sealed('unknown', plainOf())]],
  ['failed', 'failed', [sealed('pc', plainOf({ agentDeviceId: 'mac' }))]],
  ['failed', 'failed', [sealed('pc', plainOf({ v: 2 }))]],
] as const)('checked strictly the list is "%s", else "%s"', async (strict, lenient, offers) => {
  for (const [expected, checks] of [
    [strict, CHECKS],
    [lenient, { ...CHECKS, strict: false }],
  ] as const) {
    // With undefined as the shape, the default applies, which only takes off the pad.
    const opened = openOffers(offers, 'phone', PHONE, undefined, checks);
    expect(opened.state).toBe(expected);
    // The synchronous and the asynchronous way must give the same result, not just the same state.
    expect(await openOffersWithKey(offers, 'phone', rawDeviceKey(PHONE), undefined, checks)).toEqual(opened);
  }
});

test('one computer’s list keeps what it says; those of several are one, judged by the computer with the first row', () => {
  // Both computers hold the lease with the same hash and name, so it counts as one file; the scan
  // has no hash and can't be taken for a duplicate.
  const [lease, scan] = [{ sha256: 'a'.repeat(64), name: 'Lease.pdf' }, { score: 0.7 }];
  const pc = plainOf({
    candidates: [row('r1', { ...lease, score: 0.5, preselect: true }), row('r2', scan)],
    rev: 4,
    decision: 'single',
  });
  const mac = plainOf({
    candidates: [row('r1', { ...lease, score: 0.9, preselect: true })],
    which: { person: 'Ben', options: [{ label: 'A', refs: ['r1'] }] },
    rev: 4,
    rulesGen: 7,
    decision: 'options',
    whole: { count: 2, bytes: 9, names: [], possible: 0, held: 0 },
  });
  const offers = [sealed('pc', pc), sealed('mac', mac, MAC)];
  expect(openOffers(offers.slice(0, 1), 'phone', PHONE, undefined, CHECKS)).toMatchObject({
    offer: { ...pc, agentDeviceId: 'pc' },
    computers: 1,
  });
  const both = openOffers(offers, 'phone', PHONE, undefined, CHECKS);
  // The Mac's lease leads with 0.9, so the PC's copy is dropped, and decision, rulesGen and whole
  // come from the Mac. The scan is kept, and refs get their computer's name in front, also within
  // the options of which.
  expect(both).toEqual({
    state: 'opened',
    computers: 2,
    offer: {
      v: 1,
      ...BINDING,
      candidates: [
        { ref: 'mac:r1', ...lease, score: 0.9, preselect: true, agentDeviceId: 'mac' },
        { ref: 'pc:r2', name: 'r2', ...scan, agentDeviceId: 'pc' },
      ],
      which: { person: 'Ben', options: [{ label: 'A', refs: ['mac:r1'] }] },
      rev: 4,
      rulesGen: 7,
      decision: 'options',
      whole: mac.whole,
    },
  });
  // The merged rev is the highest, 5 from the PC, but the Mac still judges with its rev 4. Its
  // whole was counted for 4 and is therefore left out.
  const later = openOffers([sealed('pc', { ...pc, rev: 5 }), offers[1]!], 'phone', PHONE, undefined, CHECKS);
  expect(later).toMatchObject({ offer: { rev: 5, decision: 'options' } });
  expect(later).not.toHaveProperty('offer.whole');
});

test('among the files of others, each computer’s stay in its own order', () => {
  const listOf = (computer: string, ...scores: number[]) => ({
    agentDeviceId: computer,
    computer,
    plain: plainOf({ candidates: scores.map((score, at) => row(`r${at}`, { score })) }),
  });
  // A row weighs no more than the one before it in its own list: the PC's 0.5 and 0.8 weigh 0.5
  // and 0.5, the Mac's keep 0.7 and 0.4. Sorted by score alone, the PC's second row would come
  // first.
  const { candidates } = mergeOffers([listOf('pc', 0.5, 0.8), listOf('mac', 0.7, 0.4)]);
  expect(candidates.map(({ ref }) => ref)).toEqual(['mac:r0', 'pc:r0', 'pc:r1', 'mac:r1']);
});

test('a ref never names a file of another computer', () => {
  // The PC's own ref looks like one that already names the Mac. It must still lead back to the PC,
  // with the whole text as its ref.
  const offer = mergeOffers([
    { agentDeviceId: 'pc', computer: '', plain: plainOf({ candidates: [row('mac:r1')] }) },
  ]);
  expect(splitPickRef(offer.candidates[0]!.ref)).toEqual({ agentDeviceId: 'pc', ref: 'mac:r1' });
  expect(splitPickRef('r1')).toEqual({ ref: 'r1' });
});

/** "12-3456789 ×2 @Acme", of the pc or the mac: a value, how many places agree, and its party. */
function answersOf(...lists: [computer: string, ...answers: string[]][]) {
  const [first, ...others] = lists.map(([computer, ...answers]) => ({
    agentDeviceId: computer,
    computer: `The ${computer}`,
    plain: plainOf({
      candidates: [],
      answers: answers.map((text): OfferAnswer => {
        // Without "×" one place agrees, and without "@" there is no party. All answers share one
        // fieldId, so only the party separates their groups.
        const [, value, agreeing, party, match] = /^(\S+)(?: ×(\d))?(?: @(\w+)( none)?)?$/.exec(text)!;
        const said = { value: value!, agreeing: Number(agreeing ?? 1), ...(party && { party }) };
        const about = {
          aref: 'a',
          fieldId: 'us.ein',
          ref: 'r',
          sourceName: '',
          context: '',
          span: [0, 0] as const,
        };
        return { ...about, span: [0, 0], ...said, ...(match && { partyMatch: 'none' }) };
      }),
    }),
  }));
  const { answers } = mergeOffers([first!, ...others]);
  // slice(4) takes "The " off the computer's name; the names in alsoOn keep it, hence "The pc" in
  // the first case below.
  return answers!.map(({ value, agreeing, alsoOn, conflict, computer }) =>
    [computer!.slice(4), value, `×${agreeing}`, ...(alsoOn ?? []), ...(conflict ? ['conflict'] : [])].join(' '),
  );
}

test.each([
  [
    'the one that more places agree on, naming the other computer',
    [
      ['pc', '12-3456789'],
      ['mac', '123456789 ×3'],
    ],
    ['mac 123456789 ×3 The pc'],
  ],
  ['one row for what a computer says twice', [['pc', '12-3456789', '123456789 ×2']], ['pc 12-3456789 ×1']],
  [
    'a conflict of two values',
    [['pc', '12-3456789', '98-7654321 ×2']],
    ['pc 12-3456789 ×1 conflict', 'pc 98-7654321 ×2 conflict'],
  ],
  [
    'no conflict between parties, or about one that nobody asked for',
    [['pc', '1 @Acme', '2 @Apex none', '3 @apex none']],
    ['pc 1 ×1', 'pc 2 ×1', 'pc 3 ×1'],
  ],
  [
    'the surest first, of several computers',
    [
      ['pc', '1 @Acme'],
      ['mac', '2 ×2 @Apex'],
    ],
    ['mac 2 ×2', 'pc 1 ×1'],
  ],
] as const)('of answers there is %s', (_, lists, merged) => {
  // The table is readonly through "as const", which the rest parameter doesn't take without the
  // cast.
  expect(answersOf(...(lists as unknown as [string, ...string[]][]))).toEqual(merged);
});

test('a choice opens at the computer that offered, and says who has chosen', async () => {
  const sender = { deviceId: 'phone', key: rawDeviceKey(PHONE) };
  const choice = { ref: 'r1', binding: BINDING, sender, agentPublicKey: keyOf(PC) };
  const envelope = await sealChoiceWithKey({ ...choice, answer: { aref: 'a1' } });
  expect(parseChoice(open(envelope, PC), BINDING)).toEqual({
    v: 1,
    ref: 'r1',
    ...BINDING,
    from: 'phone',
    answer: { aref: 'a1' },
  });
  expect(open(envelope, MAC)).toBeNull();
  // An empty aref is "bad" and not a missing answer, so sealing is refused and the choice isn't
  // sent without it.
  await expect(sealChoiceWithKey({ ...choice, answer: { aref: '' } })).rejects.toThrow(
    'teammate-choice: bad answer',
  );
});

test('a connection’s key is told to every device that has one itself', async () => {
  const sender = { deviceId: 'phone', key: rawDeviceKey(PHONE) };
  const pin = { userId: 'ada', deviceId: 'hers', publicKey: keyOf(STRANGER) };
  const devices = [
    { id: 'pc', publicKey: keyOf(PC) },
    { id: 'old', publicKey: 'none' },
  ];
  const seals = await sealConnectionPinWithKey({ pin, sender, devices });
  expect(Object.keys(seals)).toEqual(['pc']);
  expect(openJson(seals.pc, PC)).toEqual({ v: 1, kind: 'connection-pin', ...pin, from: 'phone' });
  await expect(sealConnectionPinWithKey({ pin: { ...pin, publicKey: 'x' }, sender, devices })).rejects.toThrow(
    'teammate-pin: bad inviter key',
  );
});
