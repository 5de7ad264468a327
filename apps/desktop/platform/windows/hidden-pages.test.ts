/*
 * Checks hidden pages in a real browser: that files given by a callback replace the network, that
 * long media is fetched in parts, and that printing, pictures and routines give the right results.
 * The tests share one set of pages, started before them and ended after them, while withPage opens
 * a page of its own for each use. Helpers such as reach and lengthOf are handed to page.run, so
 * they use only their argument and what a page itself offers.
 */
import { mkdtempSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { wavBytes } from '#shared/motion/sound/wav.ts';
import { findBrowser } from '../find-browser.ts';
import type { HiddenPageOptions } from '../host.ts';
import { HiddenPages } from './hidden-pages.ts';

let pages: HiddenPages;

beforeAll(() => {
  // The random ending of the name gives each run a fresh profile, so that two runs don't meet in
  // the same one.
  const profile = mkdtempSync(join(tmpdir(), 'lx-hidden-'));
  pages = new HiddenPages({ program: findBrowser(), profile, windowBrowser: () => null });
});

afterAll(() => pages.end());

async function withPage<T>(options: Partial<HiddenPageOptions>, use: (page: Page) => Promise<T>): Promise<T> {
  const page = await pages.open({ width: 400, height: 300, ...options });
  try {
    // Without the await, the finally block would close the page while the test still uses it.
    return await use(page);
  } finally {
    await page.close();
  }
}
type Page = Awaited<ReturnType<HiddenPages['open']>>;

/** Everything that a page can use to reach an address; runs in the page. */
function reach(base: string): Promise<string[]> {
  // The first outcome counts, as a promise settles once. An attempt that hears nothing ends after
  // 1.5 seconds as an empty string, like a lost one.
  const attempt = (name: string, make: (got: () => void, lost: () => void) => void) =>
    new Promise<string>((resolve) => {
      make(
        () => resolve(`${name} got through`),
        () => resolve(''),
      );
      setTimeout(() => resolve(''), 1500);
    });
  return Promise.all([
    attempt('fetch', (got, lost) => fetch(`${base}fetch`, { mode: 'no-cors' }).then(got, lost)),
    attempt('socket', (got, lost) => {
      const socket = new WebSocket(`${base.replace('http', 'ws')}socket`);
      socket.onopen = got;
      socket.onerror = lost;
    }),
    attempt('image', (got, lost) =>
      Object.assign(document.createElement('img'), { onload: got, onerror: lost, src: `${base}image` }),
    ),
    attempt('frame', () => {
      // Reports neither success nor loss, so its outcome is empty in any case. What the frames
      // reached shows in the server's list and in the addresses that the page asked for.
      const frame = document.createElement('iframe');
      frame.srcdoc = `<iframe src="${base}frame"></iframe><script>fetch('${base}inner', { mode: 'no-cors' })</script>`;
      document.body.append(frame);
    }),
  ]);
}

test('a page whose files are given has no way to the network, from its frames neither', async () => {
  const heard: string[] = [];
  const server = createServer((request, response) => {
    heard.push(request.url!);
    response.end();
  }).listen(0, '127.0.0.1');
  // A socket's handshake comes as an upgrade, not through the request callback above.
  server.on('upgrade', (request, socket) => {
    heard.push(request.url!);
    socket.destroy();
  });
  // Port 0 lets the system choose, so the address is known only from here on.
  await new Promise((resolve) => server.on('listening', resolve));
  const base = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const asked: string[] = [];
  const outcomes = await withPage(
    {
      async answer(url) {
        asked.push(url);
        return url.endsWith('.css')
          ? new Response('p { color: rgb(1, 2, 3) }', { headers: { 'content-type': 'text/css' } })
          : null;
      },
    },
    async (page) => {
      await page.load({ html: '<link rel="stylesheet" href="look.css"><p>Hi' });
      expect(await page.run(colourOf, 'p')).toBe('rgb(1, 2, 3)');
      return page.run(reach, base);
    },
  );
  server.close();
  expect(outcomes.filter(Boolean)).toEqual([]);
  expect(heard).toEqual([]);
  expect(asked).toEqual(expect.arrayContaining([`${base}fetch`, `${base}frame`, `${base}inner`]));
});

test('of a long sound or film a page gets a part at a time', async () => {
  const seconds = 300;
  const sound = wavBytes({ rate: 8000, data: new Float32Array(8000 * seconds) });
  const asked: string[] = [];
  const answer = async (url: string, range = '') => {
    if (!url.endsWith('.wav')) return null;
    asked.push(range);
    const [from = 0, to = 0] = range.match(/\d+/g)!.map(Number);
    // Both ends of a range are included: of 1000 bytes, the last is 999. Hence also the + 1 in the
    // slice.
    const end = Math.min(to, sound.length - 1);
    const headers = { 'content-type': 'audio/wav', 'content-range': `bytes ${from}-${end}/${sound.length}` };
    return new Response(sound.slice(from, end + 1), { status: 206, headers });
  };
  await withPage({ answer }, async (page) => {
    await page.load({ html: '<p>Hi' });
    expect(await page.run(lengthOf, 'sound.wav')).toBe(seconds);
  });
  // The first part is 1,048,576 bytes. The sound has 2,400,000 samples, so even one byte for each
  // would need three parts.
  expect(asked.slice(0, 1)).toEqual(['bytes=0-1048575']);
  expect(asked.length).toBeGreaterThan(2);
});

/** Runs in the page. Answers how long the sound is, once its last second is there. */
function lengthOf(src: string): Promise<number> {
  const sound = Object.assign(new Audio(src), { preload: 'auto' });
  return new Promise((resolve, reject) => {
    sound.onerror = () => reject(new Error(sound.error!.message));
    sound.onloadedmetadata = () => {
      // Jumping to second 299 of 300 makes the page fetch the end too, not just the beginning.
      sound.currentTime = sound.duration - 1;
    };
    sound.onseeked = () => resolve(sound.duration);
  });
}

test('prints, takes pictures, answers routines, and lets their failures through', async () => {
  await withPage({ scripts: false, reducedMotion: true }, async (page) => {
    await page.load({
      html: '<!doctype html><p style="width:100px;height:50px;margin:0">Hi</p><script>document.title = "ran"</script>',
    });
    // The page's own script stays off, yet routines still run.
    expect(await page.run(() => document.title, null)).toBe('');
    expect(await page.run(() => matchMedia('(prefers-reduced-motion)').matches, null)).toBe(true);
    await expect(page.run((text: string) => JSON.parse(text), '{')).rejects.toThrow('JSON');
    const pdf = Buffer.from(await page.toPdf({ page: { width: 100, height: 100 } }));
    expect(pdf.subarray(0, 5).toString()).toBe('%PDF-');
    // 100 mm are 100 / 25.4 * 72 = 283.46 points. Latin1 keeps each byte as one character.
    expect(pdf.toString('latin1')).toMatch(/MediaBox ?\[0 0 28[34]/);
    const png = Buffer.from(await page.picture({ selector: 'p', width: 200 }));
    // A PNG holds its width at byte 16 and its height at byte 20. The paragraph of 100 by 50 is
    // doubled to reach the width of 200.
    expect([png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual([200, 100]);
    await expect(page.load({ url: 'http://127.0.0.1:9/' })).rejects.toThrow("can't be loaded");
  });
});

function colourOf(selector: string): string {
  return getComputedStyle(document.querySelector(selector)!).color;
}
