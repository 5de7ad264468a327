/*
 * Checks the logic of inviting without any view: the texts for rules and errors, the numbers a
 * message may go to, the run of text messages, and the search for friends. `textInvites` and
 * `findFriends` take their outside calls as an object, so the tests hand in plain functions and
 * compare the answer with the order of what was called. `texting` builds such calls for the
 * message runs and counts the links it gives out.
 */
import { expect, test } from 'vitest';
import { GROW_BATCH } from '#shared/teammate/records/invites.ts';
import { bestPhone, smsHref } from './contacts-calls.ts';
import { findFriends } from './find-friends.ts';
import { inviteErrorKey, ruleLine } from './rule-line.ts';
import { type TextStep, textInvites } from './text-invites.ts';

// In the second row the invitation's 3 wins over the rule's 1, so the plural text is used. Where
// `days` is missing the line says 7. The values are joined in the order of `params`, days before
// count.
test.each([
  [{ linkUses: 1 }, null, 'ruleOnce 7'],
  [{ linkUses: 1, days: 3 }, 3, 'ruleMany 3 3'],
  [null, 10, 'ruleMany 7 10'],
  [null, null, null],
])('the rule %o with an invitation for %s says %s', (rule, maxUses, line) => {
  const said = ruleLine(rule, maxUses);
  expect(said && [said.key.split('.').at(-1), ...Object.values(said.params)].join(' ')).toBe(line);
});

// 'constructor' would be found on a plain object. The table is a Map, so the lookup misses and the
// generic text comes.
test('a code that nobody knows is a plain failure', () => {
  expect(['HTTP_429', 'Forbidden', 'HTTP_500', 'constructor'].map(inviteErrorKey)).toEqual([
    'teammateStandalone.err.slowDown',
    'teammateStandalone.invite.notAllowed',
    'teammateStandalone.err.generic',
    'teammateStandalone.err.generic',
  ]);
});

test('a text message is addressed to a number alone', () => {
  expect(bestPhone(['', '110', '+44 (7700) 900-102'])).toBe('+447700900102');
  expect(bestPhone(['office'])).toBeNull();
  // Just the plus and the digits of the number stay, which makes +4419 of it. The text is encoded,
  // so its own & doesn't begin another field.
  expect(smsHref('+44 1?body=x&to=9', 'Hi & bye')).toBe('sms:+4419?&body=Hi%20%26%20bye');
});

const named = (name: string, ...phones: string[]) => ({ name, phones });

/** `ends` says how each message ends. */
function texting(ends: readonly string[], links = 10) {
  const left = [...ends];
  const told: string[] = [];
  let made = 0;
  const calls = {
    async makeLink() {
      if (made === links) throw new Error('too many');
      return { id: `i${++made}`, url: `/i#${made}` };
    },
    async compose(phone: string, body: string) {
      told.push(`${phone} ${body}`);
      const end = left.shift()!;
      if (end === 'throws') throw new Error(end);
      return end;
    },
    revoke: async (id: string) => void told.push(`stop ${id}`),
    remember: (id: string, name: string) => void told.push(`${id} is ${name}`),
    body: (url: string) => url,
    onStep: ({ i, n, state }: TextStep) => void told.push(`${i + 1}/${n} ${state}`),
  };
  return { calls, told };
}

test('each contact gets a link of their own, and one that wasn’t sent is stopped', async () => {
  const { calls, told } = texting(['sent', 'throws']);
  const people = [named(' Ben ', '+4411111'), named('Plumber'), named('', '+4433333')];
  expect(await textInvites(people, calls)).toEqual([
    { name: 'Ben', result: 'sent', inviteId: 'i1' },
    { name: 'Plumber', result: 'failed', inviteId: null },
    { name: '', result: 'failed', inviteId: 'i2' },
  ]);
  expect(told).toEqual([
    ...['1/3 making', 'i1 is Ben', '1/3 composing', '+4411111 /i#1', '1/3 sent'],
    '2/3 failed',
    ...['3/3 making', '3/3 composing', '+4433333 /i#2', 'stop i2', '3/3 failed'],
  ]);
});

test('without a link the run ends and says how far it came; a closed view ends it after the one in hand', async () => {
  const people = [named('Ben', '+4411111'), named('Cleo', '+4422222'), named('Dana', '+4433333')];
  // Ben uses up the single link, so making Cleo's fails. Her outcome is added before the error is
  // thrown on, and Dana's turn doesn't come.
  await expect(textInvites(people, texting(['sent'], 1).calls)).rejects.toMatchObject({
    message: 'too many',
    outcomes: [{ result: 'sent' }, { name: 'Cleo', result: 'failed', inviteId: null }],
  });
  let asked = 0;
  // Answers false the first time and true the second. `textInvites` asks before each contact, so
  // Ben's message goes out and the loop ends before Cleo.
  expect(await textInvites(people, texting(['sent', 'sent']).calls, () => asked++ > 0)).toHaveLength(1);
});

test('friends are found by digests, batch after batch, and what a late failure leaves still counts', async () => {
  // Five more than one batch, so a second `match` begins at the hash with the number GROW_BATCH.
  // It fails, which leaves `checked` at one batch.
  const hashes = Array.from({ length: GROW_BATCH + 5 }, (_, at) => `h${at}`);
  const asked: string[] = [];
  const calls = {
    status: async () => 'notDetermined',
    authorize: async () => 'authorized',
    hashes: async () => ({ hashes, total: 400 }),
    async match([first]: string[]) {
      asked.push(first!);
      if (asked.length === 2) throw new Error('busy');
      return [
        { h: 'h1', name: 'Zoe Ash' },
        { h: 'h2', name: 'Ben Okafor' },
      ];
    },
    lookup: async () => [{ h: 'h1', name: 'Aunt Zoe', phone: '+441' }],
  };
  expect(await findFriends('44', calls)).toEqual({
    kind: 'done',
    friends: [
      { h: 'h1', name: 'Zoe Ash', localName: 'Aunt Zoe', phone: '+441' },
      { h: 'h2', name: 'Ben Okafor', localName: 'Ben Okafor', phone: null },
    ],
    checked: GROW_BATCH,
    total: 400,
    stoppedBy: new Error('busy'),
  });
  expect(asked).toEqual(['h0', `h${GROW_BATCH}`]);
  expect(await findFriends('44', { ...calls, authorize: async () => 'denied' })).toEqual({
    kind: 'denied',
    access: 'denied',
  });
  // Here the first batch fails already, so there is no partial result to give back and the error
  // itself comes out.
  await expect(findFriends('44', { ...calls, match: () => Promise.reject(new Error('off')) })).rejects.toThrow(
    'off',
  );
});
