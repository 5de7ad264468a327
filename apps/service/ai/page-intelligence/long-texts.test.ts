// Anybody is a guest who asks to be one: what they send holds up nobody else.
import { beforeAll, expect, test } from 'vitest';
import { PAGE_INTEL_JOB_IDS } from '#shared/documents/intelligence/items.ts';
import { testService } from '../../test-service.ts';

const service = testService();
let cookie = '';
let slug = '';

// The cookies must be there before the first `ask`, which sends them along. Of each `Set-Cookie`
// line only the part before the first semicolon is sent back.
beforeAll(async () => {
  const guest = await fetch(`${service.origin}/api/v1/auth/guest`, { method: 'POST' });
  cookie = guest.headers
    .getSetCookie()
    .map((line) => line.split(';')[0])
    .join('; ');
  [{ slug }] = await ask('GET', '/workspaces');
});

async function ask(method: string, path: string, body?: object) {
  const headers = { cookie, origin: service.origin, 'Content-Type': 'application/json' };
  // Without a body, `JSON.stringify` gives undefined and the request has none; `fetch` would
  // refuse a GET that carries one.
  const sent = { method, headers, body: JSON.stringify(body) };
  return (await fetch(`${service.origin}/api/v1${path}`, sent)).json();
}

// Long runs of one piece are where a backtracking pattern can take quadratic time. `x ` is
// repeated 100,000 times, so each text has 200,000 characters.
test.each(['x', ' ', 'x ', 'x.', '#'])('200 KB of “%s” are read in less than a second', async (piece) => {
  const text = piece.repeat(200_000 / piece.length);
  const reading = { pagePath: `${slug}/index.html`, kind: 'page', locale: 'en', title: text, text };
  const began = performance.now();
  const { name, reason } = await ask('POST', '/ai/page-intelligence/name', { ...reading, target: 'file' });
  // A denied request returns before the text is searched, and the measured time would then say
  // nothing.
  expect(reason).not.toBe('denied');
  expect((name ?? '').length).toBeLessThan(200);
  // The jobs run one after another and share the one second with the request for a name.
  for (const job of PAGE_INTEL_JOB_IDS)
    await ask('POST', '/ai/page-intelligence/suggestions', { ...reading, jobs: [job] });
  expect(performance.now() - began).toBeLessThan(1000);
});

test('a page whose pictures lie in another folder is whole', async () => {
  await ask('POST', '/files', { folderPath: `${slug}/media`, fileName: 'a.png', content: 'x' });
  const check = async (src: string) => {
    const path = `${slug}/Trip/index.html`;
    await ask('POST', '/files', { folderPath: `${slug}/Trip`, fileName: 'index.html' });
    await ask('POST', `/files/${path}`, { content: `<img src="${src}">` });
    return (await ask('GET', `/verify?filePath=${path}`)).classes;
  };
  // The awaits in the array run in order. Both checks write the same page, so side by side they
  // could read each other's picture.
  expect([await check('../media/a.png'), await check('../media/b.png')]).toEqual([[], ['missing-image']]);
});
