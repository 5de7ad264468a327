// Runs every check: types, lint and format, then all tests. Any words given are passed to the test runner.
import { spawnSync } from 'node:child_process';

const steps: [string, string[]][] = [
  ['tsc', ['-b']],
  ['biome', ['ci', '--diagnostic-level=error']],
  ['vitest', ['run', ...process.argv.slice(2)]],
];

for (const [command, args] of steps) {
  const done = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (done.status !== 0) process.exit(done.status ?? 1);
}
