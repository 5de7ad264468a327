/*
 * Tries out `SentCodes` with a clock that moves only when told. Each test gets its own codes and
 * outbox, so no tries or counts carry over. It sends a code, reads the digits back from the
 * message and checks them: a string is the address, a Response a refusal.
 */
import { expect, test } from 'vitest';
import { workedMs } from '../../../scripts/worked-ms.ts';
import { Outbox } from '../outbox/outbox.ts';
import { SentCodes } from './sent-codes.ts';

function codes() {
  let now = 0;
  const outbox = new Outbox(() => {});
  const sent = new SentCodes(outbox, () => now);
  // The tests need the newest message to stand first.
  const typed = () => /\d{6}/.exec(outbox.sent[0]!.text)![0];
  return { sent, typed, pass: (minutes: number) => (now += minutes * 60_000) };
}
const reason = async (answer: string | Response) =>
  typeof answer === 'string' ? answer : ((await answer.json()) as { error?: string }).error;

test('a code is good once, for its own purpose', async () => {
  const { sent, typed } = codes();
  const token = sent.send('confirm', 'a@b.test');
  const code = typed();
  // Another purpose is refused before the code is compared, so it costs no try and the code stays
  // good.
  expect(await reason(sent.check('sign-in', token, code))).toBeUndefined();
  expect(sent.check('confirm', token, code)).toBe('a@b.test');
  expect(await reason(sent.check('confirm', token, code))).toBeUndefined();
});

test('it ends after five tries, and after a quarter of an hour', async () => {
  const { sent, typed, pass } = codes();
  const token = sent.send('sign-in', 'a@b.test');
  for (let i = 0; i < 5; i++) expect(await reason(sent.check('sign-in', token, 'x'))).toBe('WrongCode');
  expect(await reason(sent.check('sign-in', token, typed()))).toBe('TooManyAttempts');
  const next = sent.send('sign-in', 'a@b.test');
  pass(16);
  expect(await reason(sent.check('sign-in', next, typed()))).toBe('CodeExpired');
});

test('nobody finds a code by asking for new ones again and again, and its owner goes on with the last', async () => {
  const { sent, typed, pass } = codes();
  const guess = async () => {
    const token = sent.send('sign-in', 'a@b.test');
    const said = [];
    for (let i = 0; i < 5; i++) said.push(await reason(sent.check('sign-in', token, 'x')));
    return said.includes('WrongCode');
  };
  for (let i = 0; i < 5; i++) expect(await guess()).toBe(true);
  // Five codes with five tries each made 25 guesses. The sixth `send` answers the last token,
  // whose tries are used up.
  expect(await guess()).toBe(false);
  pass(16);
  // After 16 minutes the count begins again at 1: five of these are sent, and the other four, like
  // the one below, answer the fifth's token.
  for (let i = 0; i < 9; i++) sent.send('sign-in', 'a@b.test');
  expect(sent.check('sign-in', sent.send('sign-in', 'a@b.test'), typed())).toBe('a@b.test');
});

test('whoever has codes sent to thousands of addresses holds up nobody else', () => {
  const { sent, typed } = codes();
  const before = workedMs();
  // None is old yet, so `#forgetOld` stops at the first entry each time instead of walking through
  // thousands.
  for (let at = 0; at < 20_000; at++) sent.send('sign-in', `${at}@b.test`);
  const token = sent.send('sign-in', 'a@b.test');
  expect(sent.check('sign-in', token, typed())).toBe('a@b.test');
  expect(workedMs() - before).toBeLessThan(2000);
});
