import { expect, test } from 'vitest';
import { toldAgainBy } from '../../../scripts/seeded-random.ts';
import { TEAMMATE_LIMITS } from '../../crypto/teammate-limits.ts';
import { cutWhole } from '../../text/cut-whole.ts';
import type { AnswerPlaintext, OfferCandidate, OfferPlaintext, UvProof } from '../records/offers.ts';
import { padded, parse } from './activity.ts';
import { cleanItem, isAnswerOf, padAnswer, parseAnswer } from './answer.ts';
import { choicePlaintext, cleanChoiceAnswer, parseChoice } from './choice.ts';
import { type ChoiceV2, choiceV2Plaintext, cleanChoiceRefs } from './choice-v2.ts';
import { cleanLookWords, lookPlaintext, parseLook } from './look.ts';
import { fitOffer, paddedOfferBytes } from './offer.ts';
import {
  ACTIVITY_PLAIN_BYTES,
  ANSWER_PLAIN_BYTES,
  CHOICE_V2_OWN_PLAIN_BYTES,
  CHOICE_V2_PLAIN_BYTES,
  jsonBytes,
  OFFER_PLAIN_BYTES,
  PICK_FEEDBACK_PLAIN_BYTES,
} from './padding.ts';
import { pickFeedbackPlaintext } from './pick-feedback.ts';

const BINDING = { askId: 'ask', targetId: 'target' };
const HEAD = { seq: 3, hash: 'a'.repeat(64) };
const read = (bytes: Uint8Array) => JSON.parse(new TextDecoder().decode(bytes));

test('a look has one size, and loses whole characters where it must', () => {
  const look = { ...BINDING, words: '  the signed\nlease 合同 ', seq: 7, from: 'phone', head: HEAD };
  const bytes = lookPlaintext(look);
  expect(bytes).toHaveLength(TEAMMATE_LIMITS.lookPlainBytes);
  expect(parseLook(bytes)).toEqual({ v: 1, ...look, words: 'the signed lease 合同' });
  expect(cleanLookWords(`${'a'.repeat(199)}😀`)).toBe('a'.repeat(199));

  const empty = read(lookPlaintext({ ...look, words: '', askId: '' })).pad.length;
  const shortened = (room: number) =>
    read(lookPlaintext({ ...look, words: 'lease 😀', askId: 'x'.repeat(empty - room) })).words;
  expect([10, 9, 5, 0].map(shortened)).toEqual(['lease 😀', 'lease', 'lease', '']);
  expect(() => shortened(-1)).toThrow('teammate-look: binding too long to pad');
  expect(() => lookPlaintext({ ...look, head: { seq: 1, hash: 'no' } })).toThrow('teammate-look: bad head');
});

function row(index: number, more: Partial<OfferCandidate> = {}): OfferCandidate {
  return { ref: `r${index}`, name: `Lease ${index}.pdf`, folder: 'Contracts', ...more };
}

const offerOf = (candidates: OfferCandidate[], more: Partial<OfferPlaintext> = {}): OfferPlaintext => ({
  v: 1,
  ...BINDING,
  candidates,
  ...more,
});

test('a list that fits goes as it is', () => {
  const offer = offerOf([row(1, { name: 'n'.repeat(200), snippet: '合同' })]);
  expect(fitOffer(offer)).toEqual(offer);
  expect(read(paddedOfferBytes(offer))).toMatchObject(offer);
});

test('a list that is too long loses the last rows’ words first, then the last rows', () => {
  const hl = { name: [[0, 5]], snippet: [[0, 1]] } as OfferCandidate['hl'];
  const long = { name: `${'n'.repeat(79)}😀`, snippet: 's'.repeat(500), hl, why: [{ k: 'name' }] };
  const offer = offerOf(Array.from({ length: 4 }, (_, index) => row(index, long)));
  const before = structuredClone(offer);
  const [first, , , last] = fitOffer(offer, 2000).candidates;
  expect(first).toMatchObject({ name: 'n'.repeat(79), snippet: 's'.repeat(500), hl });
  expect(last).toEqual({ ...row(3), name: 'n'.repeat(79), snippet: '', hl: { name: [[0, 5]] }, why: long.why });
  expect(fitOffer(offer, 400).candidates.map(({ ref }) => ref)).toEqual(['r0', 'r1']);
  expect(offer).toEqual(before);
});

test('answers that alone are too long are refused, never sent at another size', () => {
  const answer = {
    aref: 'a1',
    fieldId: 'total',
    value: '€12',
    ref: 'r1',
    sourceName: 'n'.repeat(300),
    context: 'Total €12',
    span: [6, 9] as [number, number],
    agreeing: 1,
  };
  const offer = offerOf([], { answers: [answer] });
  expect(fitOffer(offer, 430).answers![0]).toMatchObject({ context: '€12', span: [0, 3] });
  expect(() => paddedOfferBytes(offer, 300)).toThrow(
    'teammate-offer: could not pad the list to its fixed size',
  );
});

/** `VITE_SEED` plays one again. */
test('every list has the same size, and loses no row that would fit', () => {
  const seed = Number(process.env.VITE_SEED) || Date.now() % 1_000_000;
  let state = seed;
  const random = (most: number) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fffffff;
    return Math.floor((state / 2 ** 31) * most);
  };
  const words = (most: number) =>
    Array.from({ length: random(most) }, () => ['a', 'ß', '合', '😀', '"'][random(5)]).join('');
  for (let time = 0; time < 40; time++) {
    const rows = Array.from({ length: random(200) }, (_, index) =>
      row(index, { name: words(200), folder: words(200), ...(random(2) && { snippet: words(400) }) }),
    );
    const offer = offerOf(rows);
    expect(paddedOfferBytes(offer), toldAgainBy(seed)).toHaveLength(OFFER_PLAIN_BYTES);
    const { candidates } = fitOffer(offer);
    if (candidates.length === rows.length) continue;
    const next = rows[candidates.length]!;
    const bare = { ...next, name: cutWhole(next.name, 80), folder: cutWhole(next.folder!, 60) };
    const more = offerOf([...candidates, { ...bare, ...(next.snippet !== undefined && { snippet: '' }) }]);
    expect(jsonBytes(more).length, toldAgainBy(seed)).toBeGreaterThan(OFFER_PLAIN_BYTES);
  }
});

const uuid = (index: number) => `00000000-0000-4000-8000-${String(index).padStart(12, '0')}`;
const refs = Array.from({ length: 100 }, (_, index) => ({ ref: uuid(index), sha256: 'f'.repeat(64) }));
const uv: UvProof = {
  claim: {
    ...BINDING,
    ref: refs.map(({ ref }) => ref).join(),
    nonce: 'n'.repeat(24),
    at: '2026-03-02T10:00:00Z',
  },
  sig: 's'.repeat(96),
  authenticatorData: 'a'.repeat(200),
  clientDataJSON: 'c'.repeat(400),
};
const several = (more: object = {}) =>
  ({ ...BINDING, refs, rev: 2, mode: 'item', from: 'phone', ...more }) as ChoiceV2;

test('a hundred files can be chosen and unlocked at once', () => {
  expect(choiceV2Plaintext(several())).toHaveLength(CHOICE_V2_PLAIN_BYTES);
  const own = choiceV2Plaintext(several({ uv, head: HEAD, whole: true }));
  expect(own).toHaveLength(CHOICE_V2_OWN_PLAIN_BYTES);
  expect(parseChoice(own, BINDING)).toEqual({
    v: 2,
    ...several(),
    rulesGen: 0,
    uv,
    head: HEAD,
    whole: true,
    own: true,
  });
});

test.each([
  ['bad refs', { refs: [] }],
  ['bad refs', { refs: [...refs, { ref: 'more', sha256: '' }] }],
  ['bad rev', { rev: -1, mode: 'neither' }],
  ['bad rev', { rulesGen: 0.5 }],
  ['bad mode', { mode: 'neither' }],
  ['bad whole', { whole: true, mode: 'option' }],
  ['bad uv', { uv: { ...uv, sig: 5 }, head: { seq: 0, hash: '' } }],
  ['bad head', { head: { seq: 0, hash: '' } }],
  ['too long to pad', { askId: 'x'.repeat(9000) }],
])('a choice with %s is refused: %o', (message, more) => {
  expect(() => choiceV2Plaintext(several(more))).toThrow(`teammate-choice-v2: ${message}`);
});

test.each([
  [
    [
      { ref: 'a', sha256: '' },
      { ref: 'a', sha256: 'f'.repeat(64) },
    ],
  ],
  [[{ ref: 'a\n' }]],
  [[{ ref: 'a', sha256: 'short' }]],
  [[{ ref: 'a', sha256: '', name: 'x' }]],
  ['a'],
])('%o is no list of chosen files', (raw) => {
  expect(cleanChoiceRefs(raw)).toBeNull();
});

test('a choice counts only for its own ask', () => {
  const choice = { v: 1, ref: 'r1', ...BINDING, from: 'phone', answer: { aref: 'a1', edited: '12' } } as const;
  const bytes = choicePlaintext(choice);
  expect(bytes).toHaveLength(CHOICE_V2_PLAIN_BYTES);
  expect(parseChoice(bytes, BINDING)).toEqual(choice);
  expect(parseChoice(bytes, { ...BINDING, askId: 'another' })).toBeNull();
  expect(parseChoice(bytes.subarray(1), BINDING)).toBeNull();
});

test.each([
  [undefined, null],
  [{ aref: 'a1', hideName: false }, { aref: 'a1' }],
  [
    { aref: 'a1', edited: 'x', hideName: true },
    { aref: 'a1', edited: 'x', hideName: true },
  ],
  [{ aref: 'a1', edited: ' ' }, 'bad'],
  [{ aref: 'a1', edited: 'a\u202eb' }, 'bad'],
  [{ aref: 'a1', edited: 'x'.repeat(201) }, 'bad'],
  [{ aref: 'a1', value: 'x' }, 'bad'],
  [{ aref: '' }, 'bad'],
  [[], 'bad'],
])('the answer %o is read as %o', (raw, answer) => {
  expect(cleanChoiceAnswer(raw)).toEqual(answer);
});

test('which alternative was kept is told at one size', () => {
  const feedback = { askId: 'ask', chosenIdx: 99, targetId: 'target', from: 'phone', of: 3 };
  const bytes = pickFeedbackPlaintext(feedback);
  expect(bytes).toHaveLength(PICK_FEEDBACK_PLAIN_BYTES);
  expect(read(bytes)).toMatchObject({ v: 1, ...feedback });
  for (const chosenIdx of [100, -1, 0.5]) {
    expect(() => pickFeedbackPlaintext({ askId: 'ask', chosenIdx })).toThrow('teammate-feedback: bad shape');
  }
});

const item = {
  fieldId: 'us.ein',
  value: '12-3456789',
  edited: false,
  validated: true,
  source: { name: 'W-9 合同.pdf', docDate: '2024-03-01', page: 2 },
  agreeing: 2,
};
const answer: AnswerPlaintext = {
  v: 1,
  ...BINDING,
  items: [item],
  computer: "Ben's computer",
  agentDeviceId: 'pc',
  approvedBy: { userId: 'ben', deviceId: 'phone' },
  approvedAt: '2026-03-02T10:00:00.000Z',
};

test('nobody’s answer names another person, computer or ask', () => {
  const came = { ...BINDING, ownerId: answer.approvedBy.userId, fromDeviceId: answer.agentDeviceId };
  expect(isAnswerOf(answer, came)).toBe(true);
  for (const name of Object.keys(came))
    expect(isAnswerOf(answer, { ...came, [name]: 'other' }), name).toBe(false);
});

test('an answer arrives as it was sent, and nothing else passes for one', () => {
  const bytes = padAnswer(answer);
  expect(bytes).toHaveLength(ANSWER_PLAIN_BYTES);
  expect(parseAnswer(bytes)).toEqual(answer);
  expect(parseAnswer(bytes.subarray(1))).toBeNull();
  expect(
    parseAnswer(new TextEncoder().encode(new TextDecoder().decode(bytes).replace('  "', ' x"'))),
  ).toBeNull();
  for (const more of [
    { items: [item, item] },
    { approvedBy: { ...answer.approvedBy, name: 'Ben' } },
    { computer: 'a\nb' },
    { approvedAt: 'today' },
    { items: [{ ...item, value: '12-34567890' }] },
  ]) {
    expect(parseAnswer(padAnswer({ ...answer, ...more } as AnswerPlaintext)), JSON.stringify(more)).toBeNull();
  }
});

test.each([
  [true, { edited: true, value: 'x'.repeat(200) }],
  [false, { edited: true, value: 'x'.repeat(201) }],
  [false, { fieldId: 'us.ssn' }],
  [false, { source: {} }],
  [true, { source: { name: null } }],
  [false, { source: { name: 'a', page: 0 } }],
  [false, { agreeing: 1000 }],
  [false, { note: 'x' }],
])('%s: an answer may say %o', (isFine, more) => {
  expect(cleanItem({ ...item, ...more }) !== null).toBe(isFine);
});

test('what a device has done is told at one size, with a shorter name where it must', () => {
  const activity = {
    v: 1,
    kind: 'opened',
    by: 'phone',
    from: null,
    at: answer.approvedAt,
    head: HEAD,
  } as const;
  const told = (name: string, by = 'phone') => {
    const bytes = padded({ ...activity, name, by });
    return { size: bytes.length, name: parse(bytes)?.name };
  };
  expect(told(`${'n'.repeat(119)}😀`)).toEqual({ size: ACTIVITY_PLAIN_BYTES, name: 'n'.repeat(119) });
  expect(told('"'.repeat(120), 'b'.repeat(600))).toEqual({ size: ACTIVITY_PLAIN_BYTES, name: '"'.repeat(40) });
  expect(told('n', 'b'.repeat(2000)).size).toBeGreaterThan(ACTIVITY_PLAIN_BYTES);
  expect(parse(new TextEncoder().encode('{"v":1,"kind":"sent","by":"a","at":"b"}'))).toBeNull();
});
