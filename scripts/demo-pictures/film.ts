// Joins the traced frames and the sound of water to a film, in both containers. A browser does the work.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Route } from 'playwright-core';
import { ROOT } from '../folders.ts';

export const FILM_SECONDS = 8;

interface Order {
  frames: string[];
  container: 'mp4' | 'webm';
  seconds: number;
}

const MODULES: Readonly<Record<string, string>> = {
  '/mediabunny.mjs': 'mediabunny/dist/bundles/mediabunny.min.mjs',
  '/aac.mjs': '@mediabunny/aac-encoder/dist/bundles/mediabunny-aac-encoder.min.mjs',
};

/** Browsers encode only in pages with an address of their own. */
const HOST = 'http://localhost/';
const PAGE = `<!doctype html><script type="importmap">{"imports":{"mediabunny":"/mediabunny.mjs","aac":"/aac.mjs"}}</script>
  <script type="module">Object.assign(window, { bunny: await import('mediabunny'), aac: await import('aac') })</script>`;

/** `folder` holds the frames as PNG files, in the order of their names. */
export async function makeFilm(
  browser: Browser,
  { folder, sound, container }: { folder: string; sound: string; container: Order['container'] },
): Promise<Buffer> {
  const page = await browser.newPage();
  try {
    await page.route('**/*', (route) => answer(route, folder, sound));
    await page.goto(HOST);
    await page.waitForFunction(() => 'aac' in window);
    const frames = readdirSync(folder).sort();
    const film = await page.evaluate(encode, { frames, container, seconds: FILM_SECONDS } satisfies Order);
    return Buffer.from(film, 'base64');
  } finally {
    await page.close();
  }
}

function answer(route: Route, folder: string, sound: string): Promise<void> {
  const { pathname } = new URL(route.request().url());
  if (pathname === '/') return route.fulfill({ contentType: 'text/html', body: PAGE });
  const module = MODULES[pathname];
  if (module) {
    const body = readFileSync(join(ROOT, 'node_modules', module));
    return route.fulfill({ contentType: 'text/javascript', body });
  }
  const file = pathname === '/sound' ? sound : join(folder, pathname);
  return existsSync(file) ? route.fulfill({ body: readFileSync(file) }) : route.fulfill({ status: 404 });
}

/** Runs in the page: it may use nothing from outside. */
async function encode({ frames, container, seconds }: Order): Promise<string> {
  const { bunny, aac } = window as unknown as {
    bunny: typeof import('mediabunny');
    aac: typeof import('@mediabunny/aac-encoder');
  };
  const isMp4 = container === 'mp4';
  if (isMp4) aac.registerAacEncoder();
  const picture = async (name: string) => createImageBitmap(await (await fetch(`/${name}`)).blob());
  const { width, height } = await picture(frames[0]!);
  const canvas = new OffscreenCanvas(width - (width % 2), height - (height % 2));
  const pen = canvas.getContext('2d')!;
  // As the photos are balanced.
  pen.filter = 'brightness(0.97) contrast(1.16) saturate(1.15)';

  const target = new bunny.BufferTarget();
  const format = isMp4 ? new bunny.Mp4OutputFormat({ fastStart: 'in-memory' }) : new bunny.WebMOutputFormat();
  const output = new bunny.Output({ format, target });
  const video = new bunny.CanvasSource(canvas, { codec: isMp4 ? 'avc' : 'vp9', bitrate: 1_600_000 });
  const audio = new bunny.AudioBufferSource({ codec: isMp4 ? 'aac' : 'opus', bitrate: 64_000 });
  const rate = frames.length / seconds;
  output.addVideoTrack(video, { frameRate: rate });
  output.addAudioTrack(audio);
  await output.start();
  const bytes = await (await fetch('/sound')).arrayBuffer();
  await audio.add(await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes));
  for (const [at, name] of frames.entries()) {
    const frame = await picture(name);
    // The camera moves slowly: a little of the frames before calms the noise of this one.
    pen.globalAlpha = at === 0 ? 1 : 0.5;
    pen.drawImage(frame, 0, 0);
    frame.close();
    await video.add(at / rate, 1 / rate);
  }
  await output.finalize();
  return new Uint8Array(target.buffer!).toBase64();
}
