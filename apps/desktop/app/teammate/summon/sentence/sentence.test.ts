/*
 * Pins how `compile` reads a sentence. One table holds texts that become a plan to send, with
 * thing, receiver, channel and spans; another holds texts that stay a plain search. Then
 * `parseSendTo`, a second reader of such sentences, must find the same person as the plan, and
 * long texts of repeated link words must be read in little time.
 */
import { expect, test } from 'vitest';
import { parseSendTo } from '#shared/asks/results/send-to.ts';
import { workedMs } from '../../../../../../scripts/worked-ms.ts';
import { compile, type PlanSpan } from './compile.ts';

/** "[the] <lease> {to}": plain, topic, kind, to, via as in `SIGNS`. */
const SIGNS = { plain: '[]', topic: '<>', kind: '()', to: '{}', via: '//' } as const;
/**
 * Wraps each span in the two signs of its kind and joins them with one space, so an expected
 * string pins texts, kinds and order, but not the gaps between spans.
 */
const marked = (spans: readonly PlanSpan[]) =>
  spans.map(({ text, k }) => SIGNS[k][0] + text + SIGNS[k][1]).join(' ');

test.each([
  [
    'send the lease to Anouk via whatsapp',
    'lease',
    'Anouk',
    'share',
    '[send] [the] <lease> [to] {Anouk} [via] /whatsapp/',
  ],
  ['text the lease to Anouk', 'lease', 'Anouk', 'messages', '[text] [the] <lease> [to] {Anouk}'],
  [
    'email photos of the roof to Ben Okafor, thanks!',
    'photos of the roof',
    'Ben Okafor',
    'mail',
    '[email] (photos) <of the roof> [to] {Ben Okafor} [, thanks!]',
  ],
  [
    'send  the letter to the bank to @Ben',
    'letter to the bank',
    'Ben',
    null,
    '[send] [the] <letter to the bank> [to @] {Ben}',
  ],
  [
    'send lease.pdf to Ben over pigeon',
    'lease.pdf',
    'Ben',
    null,
    '[send] <lease.pdf> [to] {Ben} [over] /pigeon/',
  ],
  ['Send Ben the Harbour pdf', 'Harbour pdf', 'Ben', null, '[Send] {Ben} [the] <Harbour> (pdf)'],
  ['share the offer with Chiara', 'offer', 'Chiara', null, '[share] [the] <offer> [with] {Chiara}'],
  [
    'gửi hợp đồng cho Lan qua tin nhắn',
    'hợp đồng',
    'Lan',
    'messages',
    '[gửi] <hợp đồng> [cho] {Lan} [qua] /tin nhắn/',
  ],
  ["I'd like to send Ben the lease", 'lease', 'Ben', null, "[I'd like to send] {Ben} [the] <lease>"],
  ["let's send Tom the speech", 'speech', 'Tom', null, "[let's send] {Tom} [the] <speech>"],
  [
    'Can you please send the lease to Ben?',
    'lease',
    'Ben',
    null,
    '[Can you please send] [the] <lease> [to] {Ben} [?]',
  ],
  ['send the lease to Anna today', 'lease', 'Anna', null, '[send] [the] <lease> [to] {Anna} [today]'],
  ['send the lease to Anna again asap', 'lease', 'Anna', null, '[send] [the] <lease> [to] {Anna} [again asap]'],
  ['send Ben the plan for today', 'plan for today', 'Ben', null, '[send] {Ben} [the] <plan for today>'],
  ['sende Ben den Mietvertrag', 'Mietvertrag', 'Ben', null, '[sende] {Ben} [den] <Mietvertrag>'],
  ['schicke Ann an Anna, bitte!', 'Ann', 'Anna', null, '[schicke] <Ann> [an] {Anna} [, bitte!]'],
  ['Envoie le bail à Chiara', 'bail', 'Chiara', null, '[Envoie le] <bail> [à] {Chiara}'],
])('“%s” sends', (text, find, to, via, spans) => {
  const plan = compile(text);
  expect(plan).toMatchObject({ act: 'send', find, to, via });
  expect(marked(plan.spans)).toBe(spans);
});

// Near misses of the shapes. "Ben and his four sisters" has five words where a name may have four
// at most. "By pigeon post" names no channel, since "by" needs a known one, while "over" takes any
// word.
test.each([
  'send the lease to me',
  'send the lease to Myself',
  'sende den Mietvertrag an mich',
  'schick Fotos von der Reise',
  'gửi hợp đồng cho mình',
  'send the invitation to everyone at work',
  'send the lease to my brother',
  'send the lease to Ben and his four sisters',
  'send the lease to Emil van den Rossi',
  'send invoices to the accountant',
  'send photos from the trip',
  'send invoices this month',
  'send over the lease',
  'email from Anna to Ben',
  'trip to Paris',
  'e-mail the budget to Ben by pigeon post',
  '',
])('“%s” only shows', (text) => {
  // The search gets the text unchanged, the empty one too, so no word is lost when a sentence
  // isn't taken for sending.
  expect(compile(text)).toMatchObject({ act: 'show', find: text });
});

test('both readers of such sentences mean the same person', () => {
  const people = ['Ben Okafor', 'Chiara Rossi', 'Lan Nguyễn'].map((displayName) => ({
    userId: displayName,
    displayName,
  }));
  for (const text of [
    'send the lease to Ben',
    'please send the budget to Chiara Rossi',
    'share the offer with chiara',
    'forward my payslip to ben okafor',
    'send Ben the signed offer',
    'gửi hợp đồng cho Lan',
    'chuyển bảng tính cho Lan Nguyễn nhé',
  ]) {
    const plan = compile(text);
    const other = parseSendTo(text, people);
    // `plan.to` is only a piece of text, so it goes through `parseSendTo` in a plain sentence to
    // become a person that can be compared. A plan that doesn't send gives false, which fails
    // here. The text stands in both lists so that a failure tells which sentence it was.
    expect([text, plan.act === 'send' && parseSendTo(`send it to ${plan.to}`, people).person]).toEqual([
      text,
      other.person,
    ]);
    // Without this, two readers that both find nobody would agree and pass.
    expect(other.person).not.toBeNull();
  }
});

test('a text of many such words is read at once', () => {
  const took = Array.from({ length: 5 }, () => {
    const started = workedMs();
    // Many places where a thing, a name or a channel could begin make the patterns try many
    // splits; this is where backtracking would show.
    compile('send to via '.repeat(25));
    compile(`send ${'a to b '.repeat(40)}`);
    return workedMs() - started;
  });
  // A busy machine may hold one of them up.
  expect(Math.min(...took)).toBeLessThan(50);
});
