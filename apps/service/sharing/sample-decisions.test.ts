/*
 * Runs the sample requests and deliveries against a real service over HTTP, signed in as the
 * studio's owner. The one token from the login is shared by all later calls.
 */
import { beforeAll, expect, test } from 'vitest';
import { testService } from '../test-service.ts';
import { SAMPLE_DELIVERIES, SAMPLE_REQUESTS } from './sample-decisions.ts';

const service = testService();
let token: unknown;

beforeAll(async () => {
  ({ token } = await ask('POST', '/auth/login', { email: 'ada@lumivex.test', password: 'x' }));
});

/**
 * The login passes through here too, while `token` is still undefined. Without a `body` the key is
 * left out altogether, as `fetch` refuses a GET that has one.
 */
async function ask(method: string, path: string, body?: object): Promise<Record<string, unknown>> {
  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    ...(body && { body: JSON.stringify(body) }),
  });
  return answer.json() as Promise<Record<string, unknown>>;
}

test('each state of a request and of an offered folder can be looked at, and what waits can be accepted', async () => {
  for (const { id, status } of SAMPLE_REQUESTS)
    expect(await ask('GET', `/access-requests/${id}`)).toMatchObject({ id, status });
  for (const { id, status } of SAMPLE_DELIVERIES)
    expect(await ask('GET', `/folder-deliveries/${id}`)).toMatchObject({ id, status });
  // Comes after the loops, since accepting changes the state that they expect to be `pending`.
  const accepted = await ask('POST', '/folder-deliveries/delivery-sample/accept', {});
  expect(accepted).toMatchObject({ status: 'accepted', folders: [{ path: 'harbour/Press kit' }] });
});
