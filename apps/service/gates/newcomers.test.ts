// Where those have their pages who came by an invitation, or with nothing but an address.
import { expect, test } from 'vitest';
import { cookieOf } from '../test-cookies.ts';
import { testService } from '../test-service.ts';

/**
 * Filled by the service's sendMail in place of real delivery; the first test takes its token from
 * here.
 */
const mails: string[] = [];
const service = testService({ sendMail: (to, text) => void mails.push(`${to}: ${text}`) });

async function ask(route: string, who: { cookie?: string; token?: string }, body?: object) {
  const [method, path] = route.split(' ');
  // A session cookie goes with an origin header, a token as a Bearer header. With neither, the
  // call is anonymous, since spreading undefined adds nothing.
  const headers = {
    'Content-Type': 'application/json',
    ...(who.cookie && { cookie: who.cookie, origin: service.origin }),
    ...(who.token && { Authorization: `Bearer ${who.token}` }),
  };
  const answer = await fetch(`${service.origin}/api/v1${path}`, {
    method,
    headers,
    body: JSON.stringify(body),
  });
  // The status isn't looked at: a refusal comes back as a value too and shows only in what a test
  // expects.
  return answer.json();
}

const addresses = async (who: { token: string }) =>
  (await ask('GET /workspaces', who)).map(({ slug }: { slug: string }) => slug);

test('whoever comes by the invitation to a folder has the address of their name', async () => {
  const share = { folderId: 'harbour/Spring fair', emailOrUserId: 'mia.berg@example.com', role: 'VIEWER' };
  await ask('POST /workspaces/ws-harbour/share', { cookie: await cookieOf(service.origin, 'ada') }, share);
  // Searches all mails so far and takes the first match, so an earlier mail with such a link would
  // be picked instead. With no match the destructuring throws and the test fails.
  const [, invite] = /share-invite\?token=(\w+)/.exec(mails.join())!;
  const account = { displayName: 'Mia Berg', password: 'long enough' };
  // The answer to the redeeming is passed on as who, so its token signs in the next call.
  expect(await addresses(await ask(`POST /share-invites/${invite}/redeem`, {}, account))).toEqual(['mia-berg']);
});

test('whose name was guessed is asked for it later, and has its address once they have seen it', async () => {
  const account = { email: 'noor.lind@example.com', password: 'long enough' };
  const { token } = await ask('POST /auth/signup', {}, account);
  // No name was sent at signup: this one comes from noor.lind in the address.
  expect(await ask('GET /auth/me', { token })).toMatchObject({ displayName: 'Noor Lind', nameToConfirm: true });
  // It was left in its field as it was.
  await ask('PATCH /account/profile', { token }, { displayName: 'Noor Lind' });
  expect(await addresses({ token })).toEqual(['noor-lind']);
});
