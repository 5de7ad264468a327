// What people change of their own account: the number by which friends find them.
import { expect, test } from 'vitest';
import { lineOf, playOnService } from './test-road.ts';

/**
 * Holds what was sent as "to: text" in order of sending, for both people together, so the last
 * entry belongs to whoever asked last.
 */
const mails: string[] = [];
playOnService({ sendMail: (to, text) => void mails.push(`${to}: ${text}`) });

async function callsOf(id: string) {
  const { fetch } = await lineOf(id);
  return async (method: string, path: string, body?: object) => {
    const headers = { 'Content-Type': 'application/json' };
    const answer = await fetch(path, { method, headers, ...(body && { body: JSON.stringify(body) }) });
    // An answer without a JSON body gives null in place of throwing, so status and body can be
    // compared in one go.
    return [answer.status, await answer.json().catch(() => null)];
  };
}

test('a number is the account’s once its code was typed, and nobody else’s', async () => {
  const [ada, emil] = [await callsOf('ada'), await callsOf('emil')];
  const own = '/teammate/account/phone';
  const given = { phone: '07400 123456', country: 'GB' };
  expect(await ada('GET', own)).toEqual([200, { phone: null }]);
  expect(await ada('POST', `${own}/start`, { ...given, phone: '12' })).toMatchObject([
    400,
    { error: 'InvalidPhone' },
  ]);
  // The refused start before this sent no code, so there is nothing to verify yet.
  expect(await ada('POST', `${own}/verify`, { ...given, code: '123456' })).toMatchObject([404, {}]);
  const codeFor = async (call: typeof ada): Promise<string> => {
    expect(await call('POST', `${own}/start`, given)).toMatchObject([200, {}]);
    // The pattern also proves the conversion: 07400 123456 with GB has to arrive as +447400123456.
    return /^\+447400123456: Your code is (\d{6})/.exec(mails.at(-1)!)![1]!;
  };
  const code = await codeFor(ada);
  // Seven characters can't equal a six-digit code, whichever was drawn. The code still works on
  // the next line, so one wrong try doesn't use it up.
  expect(await ada('POST', `${own}/verify`, { ...given, code: '000000x' })).toMatchObject([400, {}]);
  expect(await ada('POST', `${own}/verify`, { ...given, code })).toEqual([200, { phone: '+447400123456' }]);
  expect(await ada('POST', `${own}/start`, given)).toMatchObject([409, { error: 'SameNumber' }]);
  // Emil gets a code although the number is Ada's; he learns that it is taken only after typing
  // it.
  const second = await codeFor(emil);
  expect(await emil('POST', `${own}/verify`, { ...given, code: second })).toMatchObject([
    409,
    { error: 'NumberInUse' },
  ]);
  expect(await ada('DELETE', own)).toEqual([200, { phone: null }]);
});
