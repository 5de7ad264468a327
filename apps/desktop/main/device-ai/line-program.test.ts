/*
 * Runs the picture and speech engines against real child processes and checks what reaches the
 * caller. Before each test a small Node script is written into a fresh folder; it plays the
 * engine, and the prompt of each request decides whether it draws, fails, dies or hangs. The
 * script notes its start and each request in the file `seen`, so the tests can prove how many
 * programs ran and what they were asked, not only what came back. The remaining tests look at
 * sandbox arguments, the choice of a macOS voice, and a whole recording made with espeak-ng where
 * that is installed.
 */
import { execFileSync } from 'node:child_process';
import { chmodSync, existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { pictureEnginePaths } from './engine/paths.ts';
import { ImageEngine, type ImageEngineOptions } from './pictures/image-engine.ts';
import { AudioEngine, speechEnginePaths } from './speech/audio-engine.ts';
import { DeviceSpeech } from './speech/device-speech.ts';
import { parseSayVoices, pickSystemVoice } from './speech/system-voices.ts';

/** Its prompts tell it what to do. */
const ENGINE = `#!${process.execPath}
const { appendFileSync, writeFileSync } = require('node:fs');
const { createInterface } = require('node:readline');
const tell = (event) => console.log(JSON.stringify(event));
const note = (line) => appendFileSync(__dirname + '/seen', line + '\\n');
const config = JSON.parse(process.argv[process.argv.indexOf('--config') + 1]);
note('start');
if (config.family === 'broken') tell({ event: 'error', code: 'missing_models' });
else {
  console.log('not JSON');
  tell({ event: 'ready' });
}
let drawing;
createInterface({ input: process.stdin }).on('line', (line) => {
  const { op, id, prompt, out, width, height } = JSON.parse(line);
  note(op + ' ' + (prompt ?? ''));
  if (op === 'quit') process.exit();
  if (op === 'cancel') return prompt === 'deaf' || tell({ event: 'error', code: 'cancelled', id: drawing });
  drawing = id;
  if (prompt === 'die') process.exit(3);
  if (prompt === 'fail') return tell({ event: 'error', code: 'odd', id });
  if (prompt === 'slow') return tell({ event: 'step', id, step: 1, steps: 9 });
  tell({ event: 'step', id: 'other', step: 9, steps: 9 });
  tell({ event: 'step', id, step: 1, steps: 2 });
  writeFileSync(out, 'png');
  setTimeout(() => tell({ event: 'done', id, path: out, width, height }), 30);
});`;

let folder: string;
let engines: { stop(): void }[];
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-engine-'));
  writeFileSync(join(folder, 'engine.cjs'), ENGINE);
  // The script is started by its own path, through the first line that names the running Node
  // binary, so it has to be executable.
  chmodSync(join(folder, 'engine.cjs'), 0o755);
  engines = [];
});
afterEach(() => {
  // Stopped before the folder goes, because a script still at work would append to `seen` in
  // there.
  for (const engine of engines) engine.stop();
  rmSync(folder, { recursive: true });
});

/**
 * `options` are spread last and so win over the defaults. `family` travels to the script in its
 * `--config` argument; 'broken' makes it report missing models in place of 'ready'.
 */
function drawer(options: Partial<ImageEngineOptions> = {}, family = '') {
  const engine = new ImageEngine({
    outDir: join(folder, 'out'),
    binaryPath: join(folder, 'engine.cjs'),
    settings: { family, packDir: '/p' } as never,
    logger: { info() {}, warn() {} },
    ...options,
  });
  engines.push(engine);
  return engine;
}
/**
 * One entry for each start and each request, as the operation, a space and the prompt. Requests
 * without a prompt keep the space, as in 'cancel '; only at the very end of the file does `trim`
 * take it away, so a final 'quit ' reads 'quit'.
 */
const seen = () =>
  execFileSync('cat', [join(folder, 'seen')])
    .toString()
    .trim()
    .split('\n');
const picture = (prompt: string) => ({ prompt, width: 8, height: 4 });

test('pictures are drawn one after the other, by one program', async () => {
  const engine = drawer();
  const steps: number[][] = [];
  const [first, second] = await Promise.all([
    engine.draw(picture('a'), { onProgress: (...step) => steps.push(step) }),
    engine.draw(picture('b')),
  ]);
  // The script also sends step 9 of 9 under the id 'other'. That this is absent shows that events
  // of foreign ids are dropped.
  expect(steps).toEqual([[1, 2]]);
  expect(first).toMatchObject({ width: 8, height: 4, ms: {}, peak: 0 });
  expect(existsSync(second.path)).toBe(true);
  expect(seen()).toEqual(['start', 'gen a', 'gen b']);
});

test('what fails, fails alone: the next picture is drawn', async () => {
  const engine = drawer();
  await expect(engine.draw(picture('fail'))).rejects.toMatchObject({ code: 'failed' });
  await expect(engine.draw(picture('die'))).rejects.toMatchObject({ code: 'exited' });
  const stop = new AbortController();
  // The first step aborts the signal, so the cancel is sent while the program is surely at work on
  // 'slow'.
  const slow = engine.draw(picture('slow'), { signal: stop.signal, onProgress: () => stop.abort() });
  const waiting = engine.draw(picture('never'), { signal: stop.signal });
  await expect(slow).rejects.toMatchObject({ code: 'cancelled' });
  await expect(waiting).rejects.toMatchObject({ code: 'cancelled' });
  expect(await engine.draw(picture('c'))).toMatchObject({ width: 8 });
  // 'die' ends the first program, hence the second 'start'. 'never' shares the aborted signal and
  // is turned away before it is sent, so it leaves no line; 'c' is drawn by the same program that
  // was cancelled.
  expect(seen()).toEqual(['start', 'gen fail', 'gen die', 'start', 'gen slow', 'cancel ', 'gen c']);
});

test('a program without its models says so, each time', async () => {
  const engine = drawer({}, 'broken');
  for (let time = 0; time < 2; time++)
    await expect(engine.draw(picture('a'))).rejects.toMatchObject({ code: 'missing_models' });
  // The script goes on reading its input after the error, so it doesn't end by itself: the failed
  // start has to let go of it.
  expect(engine.running).toBe(false);
  await expect(drawer({ binaryPath: '/none' }).draw(picture('a'))).rejects.toMatchObject({ code: 'exited' });
});

test('a program that nobody needs ends, and another one starts', async () => {
  const engine = drawer({ idleMs: 50 });
  await engine.draw(picture('a'));
  await expect.poll(() => engine.running).toBe(false);
  await engine.draw(picture('b'));
  // Polled, since the old program handles 'quit' in its own time. Two programs write to the file,
  // so the order of their lines isn't fixed.
  await expect.poll(() => seen()).toEqual(expect.arrayContaining(['quit ', 'gen b']));
  expect(seen().filter((line) => line === 'start')).toHaveLength(2);
});

test('a sandboxed engine is told where it may go', () => {
  const { program, args } = drawer({ sandboxProfilePath: '/p.sb' }).command();
  expect([program, ...args.slice(0, 2)]).toEqual(['/usr/bin/sandbox-exec', '-f', '/p.sb']);
  expect(args).toContain('METAL_CACHE_DIR=/nonexistent/lumivex-user-cache/com.apple.metal');
});

test('our own sandboxes ask for no place that the engine isn’t told', () => {
  const place = { packaged: false, resources: '' };
  const own = { LX_IMAGE_SANDBOX: '1', LX_AUDIO_SANDBOX: '1' };
  const logger = { info() {}, warn() {} };
  const speaker = new AudioEngine({
    outDir: folder,
    binaryPath: '/e',
    settings: {},
    sandboxProfilePath: '/p',
    logger,
  });
  for (const [profile, { args }] of [
    [pictureEnginePaths(place, own).sandbox!, drawer({ sandboxProfilePath: '/p' }).command()],
    [speechEnginePaths(place, own).sandbox!, speaker.command()],
  ] as const) {
    // Collects each name that the profile reads as `(param "NAME")`.
    const asked = [...readFileSync(profile, 'utf8').matchAll(/\(param "(\w+)"\)/g)].map(([, name]) => name!);
    // Keeps the names of arguments like `NAME=/path` and drops the rest, such as '-D'. The engine
    // may be told more names than the profile asks for, but not fewer.
    const told = args.flatMap((arg) => /^(\w+)=/.exec(arg)?.[1] ?? []);
    expect(told).toEqual(expect.arrayContaining(asked));
  }
});

/**
 * Holds the awkward cases: names with spaces and brackets, and a last line without a language.
 */
const LISTING = `Alex                en_US    # Hello
Ava (Premium)       en_US    # Hello
Samantha (Enhanced) en_US    # Hello
Bells               en_US    # Ding
Luciana             pt_BR    # Olá
Satu                fi_FI    # Hei
no voice`;

test.each([
  ['en-GB', 'woman', 0, 'Ava (Premium)'],
  ['en', 'girl', 3, 'Samantha (Enhanced)'],
  ['en', 'man', 0, 'Alex'],
  ['pt-BR', 'boy', 0, 'Luciana'],
  ['fil', 'woman', 0, undefined],
] as const)('macOS speaks %s with a %s’s voice', (lang, kind, index, name) => {
  // 'en-GB' has to settle for a voice of en_US, while 'fil' must not be taken for fi_FI just
  // because it begins alike.
  expect(pickSystemVoice(parseSayVoices(LISTING), lang, kind, index)?.name).toBe(name);
});

const espeak = ['/usr/bin/espeak-ng', '/opt/homebrew/bin/espeak-ng'].find((path) => existsSync(path));

test.skipIf(!espeak)('a script is read aloud by several voices into one recording', async () => {
  const engine = new AudioEngine({
    outDir: join(folder, 'spoken'),
    binaryPath: process.execPath,
    settings: { espeak },
    launchArgs: [fileURLToPath(new URL('./speech/espeak-program.ts', import.meta.url))],
    logger: { info() {}, warn() {} },
  });
  engines.push(engine);
  const speech = new DeviceSpeech({ current: () => ({ engine, speaks: 'espeak' }), system: null });
  const { signal } = new AbortController();
  const events: Record<string, unknown>[] = [];
  const turns = [{ speaker: 'Ada', text: 'The last boat leaves at nine.' }, { pause: 1 }, { text: 'Hurry!' }];
  await speech.record(
    { lang: 'en-XX', cast: [{ name: 'Ada', voice: 'man' }], turns },
    (event) => events.push({ ...event }),
    signal,
  );
  // The pause counts as a turn too, so three turns give three events before the last one.
  expect(events.slice(0, -1)).toEqual([1, 2, 3].map((turn) => ({ phase: 'voicing', turn, turns: 3 })));
  const { m4a, sec, error } = events.at(-1)!;
  expect(error).toBeUndefined();
  expect(sec).toBeGreaterThan(2.5);
  // Bytes 4 to 8 of an MP4 file name its first box, 'ftyp'.
  expect(Buffer.from(m4a as string, 'base64').toString('latin1', 4, 8)).toBe('ftyp');
  expect(await speech.transcribe({ pcm: 'AAAA' }, signal)).toMatchObject({ status: 503 });
  await speech.record({ lang: 'xx', turns }, (event) => events.push({ ...event }), signal);
  // A language without a voice is told as a last event; `record` itself doesn't reject.
  expect(events.at(-1)).toEqual({ done: true, error: 'unsupported_language' });
});
