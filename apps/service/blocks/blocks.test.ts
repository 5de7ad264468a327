// What the blocks of published pages ask, as a stranger.
import { expect, test } from 'vitest';
import type { SiteGallery } from '#shared/service/site-gallery.ts';
import { testService } from '../test-service.ts';

const service = testService();

const ask = async (path: string) => {
  const answer = await fetch(`${service.origin}/api/v1${path}`);
  return { code: answer.status, said: await answer.json() };
};

test('a gallery lists what everybody can see, and never an unlisted site', async () => {
  const shown = async () =>
    ((await ask('/site-gallery/ada')).said as SiteGallery).sites.map(({ slug }) => slug);
  expect((await shown()).sort()).toEqual(['Book evening', 'Reading list']);
  const signedIn = await fetch(`${service.origin}/sign-in/ada`, { redirect: 'manual' });
  const cookie = signedIn.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  await fetch(`${service.origin}/api/v1/workspaces/ws-ada/folders/Reading%20list/publish`, {
    method: 'POST',
    headers: { cookie, origin: service.origin, 'Content-Type': 'application/json' },
    body: JSON.stringify({ visibility: 'unlisted' }),
  });
  expect(await shown()).toEqual(['Book evening']);
});

test('live data answers with its parameters, and says what is wrong', async () => {
  expect((await ask('/live-data/clock?zone=Asia%2FTokyo')).said.data).toHaveProperty('Time in Tokyo');
  expect(await ask('/live-data/weather?place=')).toEqual({ code: 400, said: { error: 'Place is missing.' } });
  expect((await ask('/live-data/no%2Fsource')).code).toBe(404);
});
