// Runs every check: types, lint and format, all tests, and last the scenarios over a fresh build. Words given choose
// the tests whose path holds one of them.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';

const words = process.argv.slice(2);
const steps: [string, string[]][] = [
  ['tsc', ['-b']],
  ['biome', ['ci', '--diagnostic-level=error']],
  ['vitest', ['run', '--project', 'node', '--project', 'browser', '--passWithNoTests', ...words]],
  [process.execPath, [join(import.meta.dirname, 'build.ts'), '--if-changed']],
  // A scenario starts a program and a browser of its own: more than a few at once only wait for each other.
  ['vitest', ['run', '--project', 'program', '--maxWorkers', '3', '--passWithNoTests', ...words]],
];

for (const [command, args] of steps) {
  const done = spawnSync(command, args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (done.status !== 0) process.exit(done.status ?? 1);
}
