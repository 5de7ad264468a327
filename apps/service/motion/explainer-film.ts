// Draws an explainer's film: the motion player shows it in a hidden page, and a picture is taken wherever it moves.

import { randomUUID } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { MOTION_PLAYER_FILES } from '#shared/motion/explainer/player-files.ts';
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import { type SpokenPhrase, spokenPhrases } from '#shared/motion/explainer/spoken-phrases.ts';
import { durationOf, settledAt, timelineOf } from '#shared/motion/explainer/timing.ts';
import { VIDEO_SCRIPT } from '#shared/motion/video/page-routines.ts';
import { mediaTypeOf } from '../../desktop/main/local-api/media-types.ts';
import { inTime, runRoutine, staticFile } from '../../desktop/main/video/render/surface.ts';
import { openFilmEncoder } from '../../desktop/main/video/run/encode.ts';
import { writeFilm } from '../../desktop/main/video/run/write-film.ts';
import type { HiddenPage } from '../../desktop/platform/host.ts';
import type { HiddenPages } from '../../desktop/platform/windows/hidden-pages.ts';

/**
 * What a film is made from. The explainer's html and the files beside it come separately, because
 * the hidden page asks for the files only as it needs them.
 */
export interface FilmWish {
  html: string;
  /** The bytes of a file beside the page. */
  file(path: string): Promise<Uint8Array | null>;
  /**
   * Only "landscape" gives a wide film; anything else is drawn upright.
   */
  shape: string;
  captions: boolean;
  signal: AbortSignal;
  /**
   * For "frames" the numbers are film frames, at 24 a second; "encode" and "saving" are told once
   * each, as 0 of 1.
   */
  tell(phase: 'frames' | 'encode' | 'saving', done: number, total: number): void;
}

export interface ExplainerFilm {
  bytes: Uint8Array;
  phrases: SpokenPhrase[];
  script: ExplainerScript;
}

const FPS = 24;
/**
 * With 12 pictures a second in a film of 24 frames, every second frame is looked at while
 * something moves.
 */
const USUAL_PACE = 12;
/** In one search, so that a film can be stopped meanwhile. */
const MOST_FRAMES = 240;
const SOUND_RATE = 48_000;
/**
 * Ten seconds of sound, 480,000 samples, are fetched from the page in one call, so that a long
 * film's sound doesn't cross over as one string.
 */
const SOUND_PART = SOUND_RATE * 10;
const ADDRESS = 'http://film.lxhidden.localhost/';
const BESIDE = '/beside/';
const SIZES: Readonly<Record<string, { width: number; height: number }>> = {
  landscape: { width: 1280, height: 720 },
  portrait: { width: 720, height: 1280 },
};

/**
 * Each film or poster gets a hidden page of its own, which is closed at the end whether it worked
 * or not. The instance holds only its settings, so calls share no state of their own making.
 */
export class ExplainerFilms {
  readonly #pages: HiddenPages;
  readonly #staticRoot: string;
  readonly #pace: number;

  /** So many pictures a second are taken while something moves. */
  constructor(pages: HiddenPages, staticRoot: string, pace = USUAL_PACE) {
    this.#pace = pace;
    this.#pages = pages;
    this.#staticRoot = staticRoot;
  }

  async film({ html, file, shape, captions, signal, tell }: FilmWish): Promise<ExplainerFilm> {
    const size = sizeOf(shape);
    // The encoder gets this as a bare function, so it has to be bound to its object.
    const openHiddenPage = this.#pages.open.bind(this.#pages);
    const tools = { openHiddenPage, staticRoot: this.#staticRoot };
    const [page, encoder] = await Promise.all([
      this.#show({ html, file }, size),
      openFilmEncoder(tools, { ...size, fps: FPS }),
    ]);
    // A random name keeps films that are made at the same time out of each other's files.
    const path = join(tmpdir(), `lx-film-${randomUUID()}.mp4`);
    try {
      const film = { html, base: BESIDE, portrait: size.height > size.width, captions };
      const script = await inTime(runRoutine(page, 'openExplainer', film));
      const timeline = timelineOf(script);
      const total = Math.ceil(durationOf(timeline) * FPS);
      // Never below one frame, or the search wouldn't move on. A pace of 12 gives 24 / 12 = 2, a
      // pace of 1 gives 24, and a pace of 60 is raised to 1.
      const step = Math.max(1, Math.round(FPS / this.#pace));
      let shown: Promise<void> = Promise.resolve();
      // The first picture is taken before any search, so the start has to be drawn by itself.
      await inTime(runRoutine(page, 'drawExplainer', 0));
      // Each round takes the picture of the current frame, then asks the page for the next frame
      // that differs. If that is frame 48 after frame 0, one picture is shown for 48 frames, which
      // is two seconds. Nothing else draws between two pictures, so the routine must leave the
      // page at the frame it names, and that frame must lie further on.
      for (let frame = 0; frame < total; ) {
        signal.throwIfAborted();
        const picture = await inTime(page.picture({ type: 'jpeg', quality: 90 }));
        const search = { from: frame, end: Math.min(total, frame + MOST_FRAMES), fps: FPS, step };
        const next = await inTime(runRoutine(page, 'nextExplainerFrame', search));
        // The encoder works on one picture while the page looks for the next, but never gets a
        // second before the first is done. An error from the last picture is thrown here.
        await shown;
        shown = encoder.show(picture, next - frame);
        // A failure is met with the next picture.
        shown.catch(() => {});
        frame = next;
        tell('frames', frame, total);
      }
      // The last picture has no successor that would wait for it or meet its error.
      await shown;
      tell('encode', 0, 1);
      // The sound gets the length of the whole frames, not of the script: 10.01 seconds become 241
      // frames, and the sound lasts 241 / 24 seconds with them.
      const [pictures, sound] = await Promise.all([encoder.finish(), soundOf(page, total / FPS)]);
      // Stopping during the encoding or the mixing is noticed here, before the film is written.
      signal.throwIfAborted();
      const profile = { ...size, fps: FPS };
      await writeFilm({ path, title: script.title, profile, pictures, sound });
      tell('saving', 0, 1);
      return { bytes: await readFile(path), phrases: timeline.flatMap(spokenPhrases), script };
    } finally {
      // The file may not exist yet when something failed early, hence force. An error from closing
      // the page is dropped, so that it can't hide the one that ended the film.
      await Promise.all([page.close().catch(() => {}), encoder.close(), rm(path, { force: true })]);
    }
  }

  /** The first scene, when all of it is there. */
  async poster({ html, file, shape }: Pick<FilmWish, 'html' | 'file' | 'shape'>): Promise<Uint8Array> {
    const size = sizeOf(shape);
    const page = await this.#show({ html, file }, size);
    try {
      const film = { html, base: BESIDE, portrait: size.height > size.width, captions: false };
      // An explainer without scenes has no first one, and is drawn at its very start.
      const [first] = timelineOf(await inTime(runRoutine(page, 'openExplainer', film)));
      await inTime(runRoutine(page, 'drawExplainer', first ? settledAt(first) : 0));
      return await inTime(page.picture({ type: 'jpeg', quality: 86 }));
    } finally {
      await page.close().catch(() => {});
    }
  }

  /**
   * Opens a page with only the player in it. The explainer itself is handed over afterwards by
   * openExplainer, whose base makes its files come in below /beside/.
   */
  async #show({ file }: Pick<FilmWish, 'html' | 'file'>, size: { width: number; height: number }) {
    const page = await this.#pages.open({
      ...size,
      answer: async (address) => {
        // Decoded, so that a file whose name has spaces or accents is looked up under its real
        // name.
        const path = decodeURIComponent(new URL(address).pathname);
        if (path.startsWith('/static/')) return staticFile(this.#staticRoot, path.slice('/static/'.length));
        // Paths outside both folders, and files that can't be had, are answered with null.
        const bytes = path.startsWith(BESIDE) ? await file(path.slice(BESIDE.length)) : null;
        return bytes && new Response(new Uint8Array(bytes), { headers: { 'content-type': mediaTypeOf(path) } });
      },
    });
    const { css, icons, script } = MOTION_PLAYER_FILES;
    // The routines that film and poster call come with these scripts, so the page has to be loaded
    // before any of them is run.
    const scripts = [icons, script, `/static/${VIDEO_SCRIPT}`].map((src) => `<script src="${src}"></script>`);
    const html = `<!doctype html><link rel="stylesheet" href="${css}"><body>${scripts.join('')}</body>`;
    await inTime(page.load({ url: ADDRESS, html }));
    return page;
  }
}

function sizeOf(shape: string): { width: number; height: number } {
  return shape === 'landscape' ? SIZES.landscape! : SIZES.portrait!;
}

async function soundOf(
  page: HiddenPage,
  seconds: number,
): Promise<{ rate: number; data: Float32Array<ArrayBuffer> }> {
  // Starts out as zeros: where the mix is shorter than the film, the rest is silence. A longer mix
  // is cut off by the count below.
  const data = new Float32Array(Math.ceil(seconds * SOUND_RATE));
  const count = Math.min(data.length, await inTime(runRoutine(page, 'mixExplainer')));
  for (let from = 0; from < count; from += SOUND_PART) {
    const part = await inTime(runRoutine(page, 'explainerSound', from, Math.min(count, from + SOUND_PART)));
    const bytes = Buffer.from(part, 'base64');
    // Two bytes are one signed sample, so byte 6 of a part belongs to its sample 3. Dividing by
    // 32,768 brings it between -1 and 1: 16,384 becomes 0.5.
    for (let at = 0; at < bytes.length; at += 2) data[from + at / 2] = bytes.readInt16LE(at) / 0x8000;
  }
  return { rate: SOUND_RATE, data };
}
