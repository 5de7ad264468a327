// Runs every check: types, lint, format and the build, then all tests, and last the scenarios. Words given choose the tests whose
// path holds one of them.
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join, relative } from 'node:path';
import { ROOT } from './folders.ts';

const words = process.argv.slice(2);
const REPORT = join(ROOT, 'node_modules', '.lumivex-test-report.json');
const HOW = { stdio: 'inherit', shell: process.platform === 'win32' } as const;
/** More failed files than these, of some 1,500, are no accident. */
const MOST_RUN_AGAIN = 8;

const isWell =
  (await runTogether([
    ['tsc', '-b'],
    ['biome', 'ci', '--diagnostic-level=error'],
    [process.execPath, join(import.meta.dirname, 'build.ts'), '--if-changed'],
  ])) &&
  runTests(['--project', 'node', '--project', 'browser']) &&
  runTests(['--project', 'program', '--maxWorkers', String(scenariosAtOnce())]);
process.exit(isWell ? 0 : 1);

/** A scenario starts a program and a browser of its own: more than these only wait for each other. Outside CI others work, too. */
function scenariosAtOnce(): number {
  return process.env.CI ? Math.max(3, availableParallelism() >> 1) : 3;
}

/** In CI a file that fails is run once more from its start. One that passes then is named: it has a race to be found. */
function runTests(options: string[]): boolean {
  rmSync(REPORT, { force: true });
  const reporters = ['--reporter=default', '--reporter=json', `--outputFile.json=${REPORT}`];
  if (run('vitest', ['run', ...options, '--passWithNoTests', ...reporters, ...words])) return true;
  const failed = failedFiles();
  if (!process.env.CI || failed.length === 0 || failed.length > MOST_RUN_AGAIN) return false;
  if (!run('vitest', ['run', ...options, '--no-file-parallelism', ...failed])) return false;
  process.on('exit', () => console.warn(`UNSTEADY, passed only when run again: ${failed.join(', ')}`));
  return true;
}

function failedFiles(): string[] {
  if (!existsSync(REPORT)) return [];
  const files: { name: string; status: string }[] = JSON.parse(readFileSync(REPORT, 'utf8')).testResults;
  return files.filter(({ status }) => status === 'failed').map(({ name }) => relative(ROOT, name));
}

/** None of them uses the whole machine. */
async function runTogether(commands: [command: string, ...args: string[]][]): Promise<boolean> {
  const ended = commands.map(async ([command, ...args]) => {
    const [status] = await once(spawn(command, args, HOW), 'exit');
    return status === 0;
  });
  return (await Promise.all(ended)).every(Boolean);
}

function run(command: string, args: string[]): boolean {
  return spawnSync(command, args, HOW).status === 0;
}
