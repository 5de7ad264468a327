// For tests of what a power cut or a crash leaves behind: runs code in a program of its own and ends it without a word.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';

/** `code` is a module that calls `begin()` when it starts what is to be cut off, and never ends by itself. */
export async function runAndKill(code: string, afterMs: number): Promise<void> {
  const begin = "const begin = () => process.stdout.write('begun');\n";
  const program = spawn(process.execPath, ['--input-type=module', '--eval', begin + code], {
    cwd: import.meta.dirname,
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  let said = '';
  program.stderr.on('data', (text) => (said += text));
  const ended = once(program, 'exit');
  await Promise.race([once(program.stdout, 'data'), ended]);
  await wait(afterMs);
  if (program.exitCode !== null) throw new Error(`The program ended by itself: ${said.slice(0, 2000)}`);
  program.kill('SIGKILL');
  await ended;
}
