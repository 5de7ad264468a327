// Starts the engine and its guard, and tells one process from a later one that has the same id.
import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { promisify } from 'node:util';
import { powershellProgram } from '../../seal/powershell.ts';
import { guardCommand } from './guard.ts';
import { type Command, type SandboxPlaces, sandboxCommand } from './sandbox.ts';

export interface ProcessRuntime {
  /** Nothing when no such process lives. */
  identity(pid: number): Promise<string | undefined>;
  kill(pid: number, signal: NodeJS.Signals): void;
  /** Its errors can be read; the environment is ours with these additions. */
  launch(
    engine: string,
    args: readonly string[],
    places: SandboxPlaces,
    env: Record<string, string>,
  ): ChildProcess;
  /** Ends the engine when this program dies. Gives the function that lets go of it. */
  guard(pid: number): () => void;
}

const run = promisify(execFile);
/** They have a group of their own, so that Ctrl+C in a terminal ends them through us. */
const detached = process.platform !== 'win32';

export function processRuntime(sandboxProfile?: string): ProcessRuntime {
  return {
    identity: (pid) => identityOf(pid).catch(() => undefined),
    kill(pid, signal) {
      try {
        process.kill(pid, signal);
      } catch {
        // It has gone already.
      }
    },
    launch(engine, args, places, env) {
      const command = sandboxProfile
        ? sandboxCommand(sandboxProfile, engine, args, places)
        : programCommand(engine, args);
      return spawn(command.program, command.args, {
        detached,
        windowsHide: true,
        stdio: ['ignore', 'ignore', 'pipe'],
        env: { ...process.env, ...env },
      });
    },
    guard(pid) {
      const { program, args } = guardCommand(pid);
      const guard = spawn(program, args, { detached, windowsHide: true, stdio: ['pipe', 'ignore', 'ignore'] });
      guard.on('error', () => {});
      guard.stdin.on('error', () => {});
      return () => guard.stdin.end('x');
    },
  };
}

/** A script is run by our own Node.js, whatever the system would make of it. */
export function programCommand(program: string, args: readonly string[]): Command {
  return /\.[cm]?[jt]s$/.test(program)
    ? { program: process.execPath, args: [program, ...args] }
    : { program, args: [...args] };
}

async function identityOf(pid: number): Promise<string | undefined> {
  if (process.platform === 'linux') {
    const [stat, boot] = await Promise.all([
      readFile(`/proc/${pid}/stat`, 'utf8'),
      readFile('/proc/sys/kernel/random/boot_id', 'utf8'),
    ]);
    // The name, in brackets, can hold anything.
    const fields = stat.slice(stat.lastIndexOf(')') + 2).split(' ');
    return fields[0] === 'Z' ? undefined : `${boot.trim()} ${fields[19]}`;
  }
  if (process.platform === 'win32') {
    const script = `(Get-Process -Id ${pid}).StartTime.ToFileTimeUtc()`;
    const { stdout } = await run(powershellProgram(), ['-NoProfile', '-NonInteractive', '-Command', script], {
      windowsHide: true,
    });
    return stdout.trim() || undefined;
  }
  const { stdout } = await run('ps', ['-o', 'stat=,lstart=', '-p', `${pid}`], { env: { LC_ALL: 'C' } });
  const [, state, started] = /^\s*(\S+)\s+(.+?)\s*$/.exec(stdout) ?? [];
  return state?.startsWith('Z') ? undefined : started;
}
