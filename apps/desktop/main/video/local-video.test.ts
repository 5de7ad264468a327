/*
 * Makes whole films through the requests that an app would send: plan, start a job, ask until it
 * ends, then fetch captions and file. The tests share one set-up and one folder on disk and build
 * on each other, so their order matters: the second expects the folder that the first has filled.
 * Where ffmpeg and ffprobe are installed, the finished film is decoded too, to compare when things
 * are heard with when they are seen.
 */
import { execFileSync } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { VideoJobStatus, VideoPlan } from '#shared/motion/video/video-routes.ts';
import { startFilms, type TestFilms } from './test-films.ts';

let films: TestFilms;
beforeAll(async () => {
  films = await startFilms();
}, 100_000);
// When the start fails, films is still undefined, and the clean-up must not hide that error with
// its own.
afterAll(() => films?.end());

/**
 * Looks for a file of that name in the folders of PATH, without running it.
 */
const hasProgram = (name: string) =>
  (process.env.PATH ?? '').split(':').some((dir) => existsSync(join(dir, name)));
const hasFfmpeg = hasProgram('ffmpeg') && hasProgram('ffprobe');

/**
 * Stand in the deck as list rows and are looked for again in the captions.
 */
const POINTS = ['Apples from the old garden', 'Bread baked before sunrise'];
/**
 * Three slides, each for a reason: a still one with a list for the model to design, a skipped one
 * that must not appear, and one with the author's own click and sound.
 */
const DECK = `<!doctype html><html lang="en"><head><title>Market day</title>
<link rel="stylesheet" href="/static/presentation/presentation-widget.css">
<script defer src="/static/presentation/presentation-widget.js"></script></head><body>
<div data-lx-visual="presentation@v1" data-lumivex-presentation>
<section data-lumivex-slide data-lumivex-canvas>
<div data-lumivex-box style="left:6%;top:9%;width:88%;height:16%"><h2>What we sell</h2></div>
<div data-lumivex-box style="left:6%;top:30%;width:76%;height:60%"><ul>${POINTS.map((point) => `<li>${point}</li>`).join('')}</ul></div>
<aside data-lumivex-notes hidden>Smile.</aside></section>
<section data-lumivex-slide data-lumivex-canvas data-lx-skip><div data-lumivex-box><h2>Prices</h2></div></section>
<section data-lumivex-slide data-lumivex-canvas data-lx-transition="fade 100ms">
<div data-lumivex-box style="left:6%;top:30%;width:76%;height:30%"><h1>Come and taste</h1></div>
<div data-lumivex-box data-lx-anim="appear click 100ms sound:chime" style="left:6%;top:70%;width:76%;height:20%"><p>Every Saturday</p></div>
</section></div></body></html>`;
const PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" width="800" height="600"><rect width="800" height="600" fill="teal"/></svg>';

/**
 * Starts a job with the plan's storyboard and waits for its end, whether it succeeds or not; the
 * caller checks the state.
 */
async function made(plan: VideoPlan, more: object = {}): Promise<VideoJobStatus> {
  const { json, status } = await films.ask('POST', 'jobs', { storyboard: plan.storyboard, ...more });
  expect(status).toBe(200);
  return ended(json.id);
}

/**
 * Asks ten times a second with no limit of its own, so a job that hangs is ended by the test's
 * timeout.
 */
async function ended(id: string): Promise<VideoJobStatus> {
  for (;;) {
    const { json } = await films.ask('GET', `jobs/${id}`);
    if (json.state !== 'running') return json;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
}

/**
 * The folder where films are worked on; it has to be empty once a job is over.
 */
const leftOver = () => readdirSync(join(films.root, '.lumivex', 'films'));

test('a deck becomes a film in which each point comes as it is spoken', { timeout: 180_000 }, async () => {
  films.put('Market/day.html', DECK);
  const { json: plan } = await films.ask('POST', 'plan', {
    paths: ['~local/Market/day.html'],
    uploads: [],
    brief: '',
  });
  // The skipped slide is gone, but the last one keeps its number in the deck, 2 and not 1.
  expect(plan.storyboard.scenes.map(({ visual }: { visual: object }) => visual)).toEqual([
    { kind: 'slide', slide: 0 },
    { kind: 'slide', slide: 2 },
  ]);
  expect(plan).toMatchObject({ notes: { s1: { 0: 'Smile.' } }, limits: { speech: 'ready', private: true } });
  expect(
    Object.values(plan.stills).every((still) => String(still).startsWith('data:image/jpeg;base64,/9j/')),
  ).toBe(true);

  // Answers in the model's place. The box id is read out of the task, which ties this to the
  // wording "list of 2 items", and the words before the JSON have to be tolerated.
  films.design = (task) => {
    const box = /- (\w+) list of 2 items/.exec(task)![1];
    const steps = [{ box, effect: 'appear', byParagraph: true, cue: 'apples' }];
    return `Here it is: ${JSON.stringify({ slides: [{ scene: 'c1', steps }] })}`;
  };
  const job = await made(plan);
  expect(job).toMatchObject({
    state: 'done',
    result: { path: '~local/Market/Market day.mp4', private: false },
  });
  expect(leftOver()).toEqual([]);
  // The row in the deck has no full stop; the narration made from it ends its sentence with one.
  expect((await films.ask('GET', `jobs/${job.id}/captions`)).bytes.toString()).toContain(`${POINTS[1]}.`);
  const { bytes, headers } = await films.ask('GET', `jobs/${job.id}/file`);
  expect(headers['Content-Disposition']).toContain('filename="Market day.mp4"');
  // An MP4 file begins with the four-byte size of its first box, followed by that box's type.
  expect(bytes.subarray(4, 8).toString()).toBe('ftyp');
  // What describes the film stands before it.
  expect(bytes.indexOf('moov')).toBeLessThan(bytes.indexOf('mdat'));
  // Without the programs the test passes on the checks so far.
  if (!hasFfmpeg) return;

  const path = join(films.root, 'Market/Market day.mp4');
  const about = JSON.parse(run('ffprobe', '-v', 'error', '-show_streams', '-of', 'json', path).toString());
  expect(about.streams).toMatchObject([
    {
      codec_name: 'h264',
      width: 1920,
      height: 1080,
      pix_fmt: 'yuv420p',
      color_range: 'tv',
      color_space: 'bt709',
    },
    { codec_name: 'aac', sample_rate: '48000' },
  ]);
  // Both lists are in frames at 30 a second, so they can be compared directly.
  const sounds = soundFrames(path);
  const changes = pictureFrames(path);
  // Each point, and the author's own click on the last slide.
  expect(sounds).toHaveLength(3);
  // Each sound needs a change of picture at most one frame away. Changes without a sound, such as
  // the move to the next slide, are allowed.
  for (const sound of sounds)
    expect(Math.min(...changes.map((frame) => Math.abs(frame - sound)))).toBeLessThanOrEqual(1);
});

test('without a voice a page and a picture are shown with captions; a film that is stopped leaves nothing', {
  timeout: 180_000,
}, async () => {
  films.put(
    'letter.html',
    '<!doctype html><title>Letter</title><h1>Dear all</h1><p>The market opens at nine.</p>',
  );
  films.put('Stall 1.svg', PICTURE);
  // Kept to be put back at the end, since a later test listens to a voice.
  const { speech } = films;
  films.speech = null;
  const body = { paths: ['~local/letter.html', '~local/Stall 1.svg'], uploads: [] };
  const { json: plan } = await films.ask('POST', 'plan', body);
  expect(plan.limits).toMatchObject({ voices: [], speech: 'none' });
  const { json: begun } = await films.ask('POST', 'jobs', { storyboard: plan.storyboard });
  // The empty body would be refused anyway; the 409 shows that the running job is looked at first.
  expect((await films.ask('POST', 'jobs', {})).json).toMatchObject({ statusCode: 409, code: 'video_busy' });
  // Waits until pictures are being made, so that the stop comes in the middle of the work.
  await expect
    .poll(async () => (await films.ask('GET', `jobs/${begun.id}`)).json.progress?.stage)
    .toBe('frames');
  await films.ask('POST', `jobs/${begun.id}/cancel`);
  expect(await ended(begun.id)).toEqual({ id: begun.id, state: 'cancelled' });
  // Market is left from the test before. No film, not even a part of one, may lie beside the
  // sources.
  expect(readdirSync(films.root).sort()).toEqual(['.lumivex', 'Market', 'Stall 1.svg', 'letter.html']);

  // Its folder gets another name meanwhile.
  await films.store.createFolder('', 'Clips');
  const wish = { storyboard: plan.storyboard, folderPath: '~local/Clips' };
  const { json: next } = await films.ask('POST', 'jobs', wish);
  // The job was given the old name, yet the film has to arrive under the new one, without the old
  // folder being made again.
  await films.store.rename('Clips', 'Films');
  expect(await ended(next.id)).toMatchObject({ state: 'done', result: { path: '~local/Films/Letter.mp4' } });
  expect(readdirSync(films.root)).not.toContain('Clips');
  expect(leftOver()).toEqual([]);
  films.speech = speech;
});

// Each row holds the route, the body, the status and the code. The path that climbs out of the
// folder is refused without a code.
test.each([
  ['plan', { paths: [], uploads: [] }, 400, 'empty'],
  ['plan', { paths: ['~local'] }, 404, 'source_gone'],
  ['plan', { paths: ['~local/gone.html'] }, 404, 'source_gone'],
  ['plan', { paths: ['~local/../etc'] }, 400, undefined],
  ['jobs', { storyboard: { version: 99, scenes: [], sources: [] } }, 400, 'bad_storyboard'],
  ['audition', { text: ' \n ' }, 400, 'empty'],
  ['audition', { text: 'Hello', lang: 'english' }, 503, 'voice_unavailable'],
])('POST %s with %j is answered with %i', async (path, body, status, code) => {
  const answer = await films.ask('POST', path, body);
  expect([answer.status, answer.json.code]).toEqual([status, code]);
});

test('a storyboard without scenes fails as its code says, and a line can be heard', async () => {
  const storyboard = {
    version: 1,
    title: '',
    lang: 'en',
    sources: [],
    scenes: [],
    voice: { role: 'man-1', lang: 'en' },
  };
  // The request itself is accepted and gives an id; the failure shows when the job is asked about.
  const { json } = await films.ask('POST', 'jobs', { storyboard });
  expect(await ended(json.id)).toEqual({ id: json.id, state: 'failed', code: 'no_scenes' });
  const heard = await films.ask('POST', 'audition', { text: 'Good morning', voice: 'man-1', lang: 'en-GB' });
  // The four letters with which a WAV file begins.
  expect(heard.bytes.subarray(0, 4).toString()).toBe('RIFF');
});

/**
 * Raw sound and pictures come back through the output, far more than the 1 MiB that Node allows by
 * default.
 */
const run = (program: string, ...args: string[]) => execFileSync(program, args, { maxBuffer: 2 ** 30 });

/** The frames in which something begins to be heard after a silence. */
function soundFrames(path: string): number[] {
  // One channel of 16-bit samples, so sample number at lies at byte at * 2.
  const raw = run('ffmpeg', '-v', 'error', '-i', path, '-ac', '1', '-ar', '48000', '-f', 's16le', '-');
  const frames: number[] = [];
  // Far enough back that a sound at the very first sample counts as a beginning.
  let last = -48_000;
  for (let at = 0; at * 2 < raw.length; at++) {
    if (Math.abs(raw.readInt16LE(at * 2)) < 800) continue;
    // A beginning needs more than 6000 samples, an eighth of a second, without sound before it.
    // With 1600 samples to a frame, sample 80,000 is frame 50.
    if (at - last > 6000) frames.push(at / 1600);
    last = at;
  }
  return frames;
}

/** The frames that differ from the one before, after some that didn't. */
function pictureFrames(path: string): number[] {
  // Small and grey is enough to see a change: a frame is 320 * 180 = 57,600 bytes, one for each
  // pixel.
  const [width, height] = [320, 180];
  const raw = run(
    'ffmpeg',
    '-v',
    'error',
    '-i',
    path,
    '-vf',
    `scale=${width}:${height},format=gray`,
    '-f',
    'rawvideo',
    '-',
  );
  const size = width * height;
  const frames: number[] = [];
  let last = -10;
  for (let frame = 1; frame * size < raw.length; frame++) {
    let changed = 0;
    for (let at = frame * size; at < (frame + 1) * size; at++)
      if (Math.abs(raw[at]! - raw[at - size]!) > 5) changed++;
    // Fewer than 20 pixels that differ by more than 5 are taken for traces of compression, not for
    // a change.
    if (changed < 20) continue;
    // A movement over several frames counts once, at its start: changes at 10, 11 and 12 give 10,
    // and the next to count is 17 or later.
    if (frame - last > 4) frames.push(frame);
    last = frame;
  }
  return frames;
}
