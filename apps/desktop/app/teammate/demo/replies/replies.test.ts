import { expect, test } from 'vitest';
import { makeWorld } from '../world/make-world.ts';
import { demoAgent } from './demo-agent.ts';
import { demoReplies } from './demo-replies.ts';

test('the service is played as far as the screens ask it, and everything else is unknown', async () => {
  const reply = demoReplies(makeWorld());
  const asked = async (method: string, path: string, body?: object) => {
    const answer = await reply(method, `http://demo.localhost/api/v1${path}`, body);
    return [answer.status, await answer.json()];
  };
  expect(await asked('GET', '/teammate/teams/ws-harbour/people')).toMatchObject([200, { length: 4 }]);
  expect(await asked('GET', '/teammate/teams/ws-other/people')).toMatchObject([404, { statusCode: 404 }]);
  await asked('PATCH', '/teammate/alerts', { askedMe: false });
  // Only `askedMe` was sent, so `fileArrived` still being true shows that a PATCH merges into the
  // settings and doesn't replace them.
  expect(await asked('GET', '/teammate/alerts')).toMatchObject([200, { askedMe: false, fileArrived: true }]);
  await asked('DELETE', '/teammate/connections/conn-haas');
  expect(await asked('GET', '/teammate/connections')).toMatchObject([200, { connections: { length: 1 } }]);
  expect(await asked('DELETE', '/account')).toEqual([200, { success: true }]);
  for (const path of ['/workspaces', '/teammate/teams/x', '/auth/me'])
    expect(await asked('GET', path), path).toMatchObject([404, { statusCode: 404 }]);
});

test('the computer’s program is played in a few areas, and refuses the rest', async () => {
  const agent = demoAgent(makeWorld());
  await agent.invoke('w3:menubar:prefs-set', { notify: false });
  expect(await agent.invoke('w3:menubar:prefs', null)).toMatchObject({ notify: false, login: false });
  expect(await agent.invoke('w3:learn:resume', { scope: 'person:chiara' })).toBe(true);
  expect(await agent.invoke('w3:learn:summary')).toMatchObject({ paused: [] });
  const newcomer = demoAgent(makeWorld(new URLSearchParams('mockFirst=1')));
  expect(await newcomer.invoke('w3:learn:summary')).toMatchObject({ reviews: 0, choices: [] });
  // Without the `await`, the test could end before the refusal is compared.
  await expect(agent.invoke('w3:rules:list')).rejects.toMatchObject({ code: 'UNKNOWN_VERB' });
});
