/*
 * Checks what surrounds the engine without starting one: its arguments, its sandbox, its paths,
 * the memory read from its log, the hash of its model and whether a prompt ends inside the model's
 * thoughts. Platform and environment are handed to the functions as arguments, so a case can name
 * a system other than the one it runs on. Cases that need real files share one temporary folder,
 * made on loading and removed after the last test.
 */
import { createHash } from 'node:crypto';
import { appendFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { endsInReasoning } from '../layout/reasoning.ts';
import { AllocationLog, allocationMetadata, parseEngineCost } from './engine-cost.ts';
import { modelSha256 } from './model-hash.ts';
import { enginePaths } from './paths.ts';
import { engineArgs } from './process/arguments.ts';
import { sandboxCommand } from './process/sandbox.ts';

const MIB = 2 ** 20;
const folder = mkdtempSync(join(tmpdir(), 'lx-engine-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));

test('the engine is told its size and its place', () => {
  const capacity = { modelPath: 'm.gguf', slots: 2, ctxPerSlot: 8192, kvType: 'q8_0' };
  const words = engineArgs(capacity, { port: 4000 }, '/slots').join(' ');
  // The context size is that of all slots together, 2 × 8192 = 16384, and the 4 checkpoints are
  // the default.
  expect(words).toContain('-np 2 -c 16384 -ctk q8_0 -ctv q8_0 --ctx-checkpoints 4 --cache-ram 0');
  expect(words).toMatch(/--slot-save-path \/slots .*--host 127\.0\.0\.1 --port 4000$/);
  // A count of 0 has to stay 0: the default of 4 is only for a count that isn't given. With a
  // socket and no port, the --port words are left out.
  const quiet = { ...capacity, backend: 'cpu', ctxCheckpoints: 0 };
  expect(engineArgs(quiet, { socketPath: '/e.sock' }, '/slots').join(' ')).toMatch(
    /--ctx-checkpoints 0 .*--host \/e\.sock -dev none --no-op-offload$/,
  );
  expect(() => engineArgs({ ...capacity, slots: 0 }, {}, '')).toThrow('Invalid engine capacity');
  expect(() => engineArgs({ ...capacity, ctxCheckpoints: -1 }, {}, '')).toThrow('Invalid checkpoint count');
});

// The kept part loses colour codes and whatever stands around it, and a checkpoint is put into a
// shorter form. The last two lines give null: one tells the size of several checkpoints together,
// the other names no kind of buffer.
test.each([
  [
    '\u001b[34m0.01.2 I load_tensors:   CPU_Mapped model buffer size =     0.49 MiB\u001b[0m',
    'load_tensors:   CPU_Mapped model buffer size =     0.49 MiB',
  ],
  ['llama_kv_cache_iswa: size = 512.00 MiB (  8192 cells)', 'llama_kv_cache_iswa: size = 512.00 MiB'],
  [
    'slot 0: created context checkpoint 1 of 4 (pos_min = 3, size = 62.813 MiB)',
    'context checkpoint size = 62.813 MiB',
  ],
  ['slot 0: erased all context checkpoint(s), size = 4 MiB', null],
  ['the prompt has a buffer size = 4 MiB', null],
])('of the log line %j only its size is kept', (line, kept) => {
  expect(allocationMetadata(line)).toBe(kept);
});

test('what the engine takes is read from its log', () => {
  // For four slots the two KV buffers make 1024 / 4 = 256 MiB each, and the recurrent state 4 / 4
  // = 1 MiB. The repeated CPU compute buffer counts once with its larger size, so 10 + 2 = 12 MiB.
  const log = [
    'load_tensors: CUDA0 model buffer size = 1.5 GiB',
    'llama_kv_cache: CUDA0 KV buffer size = 512.00 MiB',
    'llama_kv_cache: CPU KV buffer size = 512.00 MiB',
    'llama_memory_recurrent: CPU RS buffer size = 4 MiB',
    'sched_reserve: CPU compute buffer size = 10 MiB',
    'sched_reserve: CPU compute buffer size = 8 MiB',
    'sched_reserve: CUDA0 compute buffer size = 2 MiB',
    'context checkpoint size = 3 MiB',
  ];
  const cost = {
    weightsBytes: 1536 * MIB,
    kvBytesPerSlot: 256 * MIB,
    recurrentStateBytesPerSlot: MIB,
    computeBytes: 12 * MIB,
    checkpointBytes: 3 * MIB,
  };
  expect(parseEngineCost(log.join('\n'), 4)).toEqual(cost);
  const kept = new AllocationLog(4);
  // The smaller checkpoint comes last and must not take the place of the 3 MiB one.
  for (const line of [...log, 'context checkpoint size = 2 MiB']) kept.add(line);
  expect(kept.cost()).toEqual(cost);
  // No KV buffer is named here, so the summary is used, and its repetition must not double it:
  // 1024 / 4 = 256 MiB.
  const summary = 'llama_kv_cache: size = 1024 MiB\n';
  expect(parseEngineCost(summary + summary, 4).kvBytesPerSlot).toBe(256 * MIB);
  expect(() => parseEngineCost('', 0)).toThrow('Invalid slot count');
});

test('a model is known by its content, also after it has changed', async () => {
  const path = join(folder, 'model.gguf');
  writeFileSync(path, 'one');
  const sha = (text: string) => createHash('sha256').update(text).digest('hex');
  // The second call finds the promise of the first and waits for the same hash.
  expect(await Promise.all([modelSha256(path), modelSha256(path)])).toEqual([sha('one'), sha('one')]);
  // The longer file has another size, so its stamp differs even if the clock is too coarse to show
  // the change.
  appendFileSync(path, ' two');
  expect(await modelSha256(path)).toBe(sha('one two'));
  await expect(modelSha256(join(folder, 'none.gguf'))).rejects.toThrow('ENOENT');
});

test('the engine lies where the settings say, or in the packaged program', () => {
  const place = { packaged: true, resources: '/r' };
  // Only the engine is set, so the prompts come from the source tree. The dots in the pattern
  // match either kind of path separator.
  expect(enginePaths({ ...place, packaged: false }, { LX_DEVICE_ENGINE: '/e' }, 'linux')).toMatchObject({
    binaryPath: '/e',
    promptsRoot: expect.stringMatching(/apps.desktop.prompts$/),
  });
  // The key itself has to be missing on Windows, not just be empty.
  expect(enginePaths(place, {}, 'win32')).not.toHaveProperty('sandboxProfile');
  expect(enginePaths(place, {}, 'darwin').sandboxProfile).toBe(join('/r', 'engine', 'engine.sb'));
});

test('a sandbox is macOS’s, and only lets a socket through', () => {
  // Both refusals come before any path is looked up, so the names needn't exist.
  expect(() => sandboxCommand('p', 'e', [], 'inspect', 'linux')).toThrow('only available on macOS');
  expect(() => sandboxCommand('p', 'e', [], { slotFolder: '/' }, 'darwin')).toThrow('requires a UNIX socket');
  const [profile, engine] = ['p.sb', 'e'].map((name) => join(folder, name)) as [string, string];
  // Real files are needed from here on, because realpathSync throws for a missing path.
  for (const path of [profile, engine]) writeFileSync(path, '');
  const { args } = sandboxCommand(profile, engine, ['-v'], 'inspect', 'darwin');
  expect(args.slice(0, 4)).toEqual(['-f', profile, '-D', `ENGINE_BINARY=${engine}`]);
  // The engine and its own arguments come last, after all that is meant for the sandbox program.
  expect(args.slice(-2)).toEqual([engine, '-v']);
});

// Thoughts that were opened and closed again, as in the second text, don't count as open.
test.each([
  ['<|im_start|>assistant\n<think>\n', true],
  ['<|im_start|>assistant\n<think>\n\n</think>\n\n', false],
  ['<|im_start|>assistant\n', false],
])('an answer after %j begins in thoughts: %s', (text, isOpen) => {
  expect(endsInReasoning(text)).toBe(isOpen);
});
