// Starts another program of the computer, which goes on without this one.
import { spawn } from 'node:child_process';

/** Resolves when the program has started well: it ended with 0, or still runs after a moment if its end isn't awaited. */
export function startAndLeave(
  program: string,
  args: string[],
  { env, isVerbatim, isAwaited }: StartOptions = {},
): Promise<void> {
  return new Promise((resolve, reject) => {
    const started = spawn(program, args, {
      stdio: 'ignore',
      detached: true,
      // What other programs compile is none of this one's.
      env: { ...process.env, NODE_COMPILE_CACHE: undefined, ...env },
      windowsVerbatimArguments: isVerbatim,
    });
    const moment = isAwaited ? undefined : setTimeout(resolve, 3000);
    started.on('error', reject);
    started.on('exit', (code) => {
      clearTimeout(moment);
      if (code) reject(new Error(`${program} ended with ${code}`));
      else resolve();
    });
    if (!isAwaited) started.unref();
  });
}

interface StartOptions {
  env?: Record<string, string>;
  isVerbatim?: boolean;
  isAwaited?: boolean;
}
