// Makes films for the kit page and for tests: with the answers of the real thing, and nothing behind them.
import type { Storyboard } from '#shared/motion/video/storyboard.ts';
import type { VideoPlan } from '#shared/motion/video/video-routes.ts';
import type { SlidesVideoApi } from '../chat/video/slides-video-api.ts';
import { pause } from '../core/pause.ts';

/**
 * Encoded for the # in `colour`, which would otherwise end the data address early.
 */
const STILL = (colour: string, words: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><path fill="${colour}" d="M0 0h160v90H0z"/><text x="12" y="50" fill="#fff" font-family="sans-serif" font-size="14">${words}</text></svg>`,
  )}`;

/**
 * The ids tie the parts together: `sourceId` names an entry of `sources`, and the scene ids a, b
 * and c are the keys of the stills in the plan. The scenes cover a drafted text, a silent one and
 * one that is left out.
 */
const STORYBOARD: Storyboard = {
  version: 1,
  title: 'Spring fair',
  lang: 'en',
  voice: { role: 'woman', lang: 'en' },
  sources: [
    { id: 's1', path: 'w/Spring fair/Plan/index.html', name: 'index.html', kind: 'deck' },
    { id: 's2', path: 'w/Spring fair/harbour.jpg', name: 'harbour.jpg', kind: 'image' },
  ],
  scenes: [
    {
      id: 'a',
      sourceId: 's1',
      include: true,
      motion: 'authored',
      visual: { kind: 'slide', slide: 0 },
      narration: { mode: 'draft', text: 'The spring fair opens on the first of May. Everybody is welcome.' },
    },
    {
      id: 'b',
      sourceId: 's1',
      include: true,
      motion: 'suggested',
      visual: { kind: 'slide', slide: 1 },
      narration: { mode: 'silent', text: '' },
    },
    {
      id: 'c',
      sourceId: 's2',
      include: false,
      motion: 'none',
      visual: { kind: 'image' },
      narration: { mode: 'draft', text: 'The harbour at nine in the morning.' },
    },
  ],
};

/**
 * `stills` goes by scene id and `notes` by source id, so an id renamed in the storyboard has to be
 * renamed here as well.
 */
export const SAMPLE_PLAN: VideoPlan = {
  storyboard: STORYBOARD,
  estimateSeconds: 48,
  limits: { maxSeconds: 600, maxScenes: 60, voices: ['woman', 'man'] },
  stills: { a: STILL('#0c716b', 'Spring fair'), b: STILL('#865500', 'Stalls'), c: STILL('#2b5c8a', 'Harbour') },
  warnings: [],
  notes: { s1: { 0: 'Welcome them. Smile.' } },
};

/** `paceMs` is how long each of its steps takes. */
export function sampleVideoApi(paceMs: number): SlidesVideoApi {
  // Used by `plan` and `audition`. The other answers come without a pause, and a job moves on by
  // being asked about and not by time.
  const wait = () => pause(paceMs);
  // For each job, how many times its status has been asked, or -1 once it is cancelled. Every API
  // made has a map of its own.
  const jobs = new Map<string, number>();
  return {
    limits: async () => SAMPLE_PLAN.limits,
    async plan() {
      await wait();
      return SAMPLE_PLAN;
    },
    async audition() {
      await wait();
      return hum(1.2);
    },
    async start() {
      const id = crypto.randomUUID();
      jobs.set(id, 0);
      return { id, state: 'running' };
    },
    // The first four questions answer 'running' with 0, 1, 2 and 3 of 4 done; the fifth and later
    // ones answer 'done'. An id that was never started counts as 0 and runs like the others.
    async status(id) {
      const done = jobs.get(id) ?? 0;
      // Has to come before the count goes up: -1 would otherwise become 0, and the cancelled job
      // would run again.
      if (done < 0) return { id, state: 'cancelled' };
      jobs.set(id, done + 1);
      if (done < 4) return { id, state: 'running', progress: { stage: 'frames', done, total: 4 } };
      const result = {
        path: 'w/Spring fair/Spring fair.mp4',
        seconds: 48.6,
        bytes: 3_240_000,
        title: 'Spring fair',
      };
      return { id, state: 'done', result };
    },
    cancel: async (id) => jobs.set(id, -1),
    async blob(address) {
      // Goes by the ending that `captionsUrl` below gives its addresses, so the two have to change
      // together. Any other address gets one second of sound, also that of the film.
      if (address.endsWith('captions'))
        return new Blob(['WEBVTT\n\n00:00.000 --> 00:01.000\nThe spring fair'], { type: 'text/vtt' });
      return hum(1);
    },
    fileUrl: (id) => `/sample/${id}/file`,
    captionsUrl: (id) => `/sample/${id}/captions`,
  };
}

/** A quiet tone, as a WAV file. */
function hum(seconds: number): Blob {
  // One channel with one byte per sample, so `count` is both the number of samples and the number
  // of bytes. 1.2 seconds make 9600, after a header of 44 bytes.
  const rate = 8000;
  const count = Math.round(seconds * rate);
  const file = new DataView(new ArrayBuffer(44 + count));
  const write = (at: number, text: string) => {
    for (const [i, letter] of [...text].entries()) file.setUint8(at + i, letter.charCodeAt(0));
  };
  write(0, 'RIFF');
  // The size in a RIFF header leaves out the first eight bytes: 44 + count - 8. `true` writes the
  // numbers little-endian, as the format asks.
  file.setUint32(4, 36 + count, true);
  // The space at the end belongs to the mark “fmt ”, which is four bytes long; the next field
  // starts at 16.
  write(8, 'WAVEfmt ');
  file.setUint32(16, 16, true);
  file.setUint16(20, 1, true);
  file.setUint16(22, 1, true);
  file.setUint32(24, rate, true);
  // Bytes per second, equal to the rate because a sample is one byte. With more channels or bits,
  // this field, the block size at 32 and the data length would have to change too.
  file.setUint32(28, rate, true);
  file.setUint16(32, 1, true);
  file.setUint16(34, 8, true);
  write(36, 'data');
  file.setUint32(40, count, true);
  // Samples of eight bits are unsigned, with silence at 128. The swing of 12 keeps them between
  // 116 and 140, and dividing by 8 gives a wave about every 50 samples, some 160 a second.
  for (let at = 0; at < count; at++) file.setUint8(44 + at, 128 + 12 * Math.sin(at / 8));
  return new Blob([file], { type: 'audio/wav' });
}
