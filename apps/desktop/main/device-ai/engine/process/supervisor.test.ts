// Real processes: a killed engine fails one answer, and a killed program leaves no engine.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EngineSupervisorOptions } from './supervisor.ts';
import { EngineSupervisor } from './supervisor.ts';

/**
 * The scripted engine is started as a program of its own, so signals, exit codes and log lines are
 * those of a real process.
 */
const scripted = fileURLToPath(new URL('../test-engine.ts', import.meta.url));
let folder: string;
let options: EngineSupervisorOptions;
let supervisor: EngineSupervisor | undefined;

// Each test gets a fresh folder, so no PID record or socket of one test can be met by the next.
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lx-supervisor-'));
  const modelPath = join(folder, 'model.gguf');
  writeFileSync(modelPath, 'GGUF');
  const answers = join(folder, 'answers.json');
  // With 20 ms before each token, the 500 tokens that the first test allows could take up to 10
  // seconds, which leaves time to kill the engine halfway. Prompts without "slowly" match no line
  // and get the plain answer at once.
  writeFileSync(answers, JSON.stringify([{ in: 'slowly', answer: 'word '.repeat(900), msPerToken: 20 }]));
  vi.stubEnv('LX_SCRIPTED_ANSWERS', answers);
  options = {
    userDataPath: folder,
    binaryPath: scripted,
    engine: { modelPath, slots: 2, ctxPerSlot: 4096, kvType: 'q8_0' },
  };
});
// Stopping comes before the folder goes, because the supervisor still removes its PID record from
// it while the engine ends.
afterEach(async () => {
  await supervisor?.stop();
  supervisor = undefined;
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Makes a new supervisor from the shared options and keeps it for `afterEach`. The variable holds
 * just the latest one, so a test that has a running engine stops it before it calls this again.
 */
const start = (changed: Partial<EngineSupervisorOptions> = {}) => {
  supervisor = new EngineSupervisor({ ...options, ...changed }, { logger: { info() {}, warn() {} } });
  return supervisor;
};
/**
 * The path has to be the one the supervisor uses, since some tests write a record here by hand
 * before they start it.
 */
const record = () => join(folder, 'ai-device', 'engine.pid');
/**
 * Signal 0 sends nothing and throws when the process is gone. On Linux a killed process that
 * nobody has waited for still takes the signal, so state "Z", which follows the name in brackets
 * in its stat file, counts as dead. Where there is no /proc, opening the file fails although the
 * process lives, so a failed open means alive there. On Linux it means that the process went away
 * between the two steps.
 */
const isAlive = (pid: number) => {
  try {
    process.kill(pid, 0);
    return !/\) Z /.test(readFileSync(`/proc/${pid}/stat`, 'utf8'));
  } catch (error) {
    return (error as NodeJS.ErrnoException).syscall === 'open' && process.platform !== 'linux';
  }
};
const within = { timeout: 30_000, interval: 20 };

test('a killed engine fails one answer, and the next works', async () => {
  const engine = start();
  const states: string[] = [];
  // Listening begins before `start`, because "starting" is told synchronously within that call.
  engine.onState((state) => states.push(state));
  const client = await engine.start();
  expect(client.info).toMatchObject({ slots: 2, ctxPerSlot: 4096, kvType: 'q8_0', opensReasoning: false });
  // The scripted engine prints a KV buffer of 48 MiB, and two slots share it: 48 / 2 = 24 MiB.
  expect(engine.cost.kvBytesPerSlot).toBe(24 * 2 ** 20);
  const exits: unknown[] = [];
  client.onExit((code) => exits.push(code));
  const ask = async (text: string, onPiece = () => {}) =>
    client.complete({ slot: 0, tokens: await client.tokenize(text), maxTokens: 500 }, onPiece);
  // The kill comes with the first piece, so the answer has begun and can't be complete.
  const killed = ask('slowly', () => process.kill(engine.pid!, 'SIGKILL'));
  await expect(killed).rejects.toThrow();
  // What the engine told of itself stays readable between a crash and the restart; `stop` is what
  // clears it.
  expect(client.info.slots).toBe(2);
  // The state can still be "ready" from before the crash if its exit hasn't been noticed yet. That
  // is why the question after this is also repeated until it succeeds.
  await vi.waitFor(() => expect(engine.state).toBe('ready'), within);
  await vi.waitFor(() => ask('again'), within);
  // One crash is told once, and with no code, because a signal ended the process.
  expect(exits).toEqual([undefined]);
  // Taken before `stop`, which leaves the supervisor without a pid.
  const { pid } = engine;
  await engine.stop();
  expect([isAlive(pid!), existsSync(record())]).toEqual([false, false]);
  // The crash shows as a second "starting", without "error" or "stopped" in between.
  expect(states).toEqual(['starting', 'ready', 'starting', 'ready', 'stopping', 'stopped']);
  await expect(client.tokenize('a')).rejects.toThrow('Engine is not ready');
}, 90_000);

test('a killed program leaves no engine, and the next one starts', async () => {
  // The supervisor runs in a separate program here, since the test can't kill its own process.
  // That program prints the engine's pid as soon as the engine is ready.
  const code = `
    const { EngineSupervisor } = await import(${JSON.stringify(new URL('./supervisor.ts', import.meta.url).href)});
    const supervisor = new EngineSupervisor(${JSON.stringify(options)}, { logger: { info() {}, warn() {} } });
    await supervisor.start();
    console.log(supervisor.pid);`;
  const path = join(folder, 'program.mjs');
  writeFileSync(path, code);
  const program = spawn(process.execPath, [path], { stdio: ['ignore', 'pipe', 'inherit'] });
  const [said] = await once(program.stdout, 'data');
  const pid = Number(said);
  expect(isAlive(pid)).toBe(true);
  // SIGKILL gives the program no chance to call `stop` or to run its `finally` blocks, so the
  // engine has to end without its help.
  program.kill('SIGKILL');
  await vi.waitFor(() => expect(isAlive(pid)).toBe(false), within);
  // Nobody was left to remove the record, so the next start has to deal with one whose owner and
  // engine are both gone.
  expect(existsSync(record())).toBe(true);
  await start().start();
}, 90_000);

test('an engine that was left behind is ended, and one that is owned stays', async () => {
  // An idle Node process plays the engine that was left behind. It does nothing by itself, so when
  // it ends, the supervisor has ended it.
  const left = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { stdio: 'ignore' });
  const { processRuntime } = await import('./process-runtime.ts');
  const identity = await processRuntime().identity(left.pid!);
  mkdirSync(join(folder, 'ai-device'));
  const write = (value: object) => writeFileSync(record(), JSON.stringify(value));
  const ownerIdentity = await processRuntime().identity(process.pid);
  // Owner pid and owner identity both fit this living process, so the engine counts as owned and
  // the start is refused.
  write({ ownerPid: process.pid, ownerIdentity, pid: left.pid, identity });
  await expect(start().start()).rejects.toThrow('already owned');
  const socketFile = 'e-0123abcd.sock';
  writeFileSync(join(folder, 'ai-device', socketFile), '');
  // The refused start has already made its slot folder, and `recursive` keeps an existing folder
  // from being an error.
  mkdirSync(join(folder, 'ai-device', 'slots'), { recursive: true });
  writeFileSync(join(folder, 'ai-device', 'slots', 'fork-1.bin'), '');
  // The owner's pid is in use but its identity differs, as when a pid is given out again, so the
  // record is stale. The engine's identity "x" doesn't fit the idle process either, so that
  // process must be left alone while the old socket and the slot copy are cleared away.
  write({ ownerPid: process.pid, ownerIdentity: 'an earlier one', pid: left.pid, identity: 'x', socketFile });
  await start().start();
  await supervisor?.stop();
  expect(isAlive(left.pid!)).toBe(true);
  expect([socketFile, 'slots/fork-1.bin'].map((name) => existsSync(join(folder, 'ai-device', name)))).toEqual([
    false,
    false,
  ]);
  // Now the engine's identity fits too, and the same process is ended.
  write({ ownerPid: process.pid, ownerIdentity: 'an earlier one', pid: left.pid, identity });
  await start().start();
  expect(isAlive(left.pid!)).toBe(false);
}, 90_000);

// The three records are JSON that breaks off, an owner pid of 0, and an engine pid without its
// identity. They are read before anything is launched, so the start fails with no process made.
test.each([
  ['{"ownerPid":', 'Cannot safely read engine PID record'],
  ['{"ownerPid":0}', 'Invalid PID record'],
  ['{"ownerPid":7,"ownerIdentity":"a","pid":8}', 'Incomplete PID record'],
])('a record that can’t be trusted starts nothing: %s', async (text, message) => {
  mkdirSync(join(folder, 'ai-device'));
  writeFileSync(record(), text);
  await expect(start().start()).rejects.toThrow(message);
  expect(supervisor?.state).toBe('error');
});

test('an engine that can’t do with the small cache gets the large one; one that never starts is a failure', async () => {
  // The wrapper exits at once when its arguments hold "q8_0", so the first run never gets ready
  // and the supervisor tries "f16". It hands its arguments and output streams to the scripted
  // engine and passes SIGTERM on, so that `stop` reaches the inner process too.
  const wrapper = join(folder, 'wrapper.mjs');
  writeFileSync(
    wrapper,
    `import { spawn } from 'node:child_process';
    if (process.argv.includes('q8_0')) process.exit(1);
    const engine = spawn(process.execPath, [${JSON.stringify(scripted)}, ...process.argv.slice(2)], { stdio: 'inherit' });
    process.on('SIGTERM', () => { engine.kill(); process.exit(); });`,
  );
  const client = await start({ binaryPath: wrapper }).start();
  expect(client.info.kvType).toBe('f16');
  await supervisor?.stop();
  const broken = join(folder, 'broken.mjs');
  // This one exits with either cache form, so the second failure is final. The path with "x" added
  // doesn't exist and fails before any launch.
  writeFileSync(broken, 'process.exit(1)');
  await expect(start({ binaryPath: broken }).start()).rejects.toMatchObject({ code: 'engine-failed' });
  await expect(start({ binaryPath: `${broken}x` }).start()).rejects.toMatchObject({ code: 'engine-missing' });
  expect(supervisor?.state).toBe('error');
}, 90_000);

test('an engine that the system must keep off the network starts only then', async () => {
  // `check` says no, `setUp` claims success, and `check` says no again. The second check decides,
  // so a set-up that reports success isn't enough.
  const seal = { check: vi.fn(async () => false), setUp: vi.fn(async () => true) };
  await expect(start({ seal }).start()).rejects.toMatchObject({ code: 'unsealed' });
  expect(seal.setUp).toHaveBeenCalledOnce();
});

test('a stop while the engine starts ends the start', async () => {
  const starting = start().start();
  // The pid is set after the launch and before the first health question, so the stop falls into
  // the time of waiting.
  await vi.waitFor(() => expect(supervisor?.pid).toBeDefined(), within);
  const pid = supervisor!.pid!;
  await supervisor?.stop();
  await expect(starting).rejects.toThrow('Engine stopped');
  // A start that was stopped rejects, but the state ends as "stopped" and not as "error".
  expect([isAlive(pid), supervisor?.state]).toEqual([false, 'stopped']);
}, 60_000);
