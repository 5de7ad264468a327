// What the computer can do with files besides opening them: onto the clipboard, and into a new mail. Whatever is handed over
// is an argument or an input of the program itself, and never read by a shell.
import { spawn } from 'node:child_process';
import { access, constants } from 'node:fs/promises';
import { delimiter, join } from 'node:path';
import { pathToFileURL } from 'node:url';

export interface SystemShare {
  /** Whether there is a program that takes files along with a new mail. */
  canMail(): Promise<boolean>;
  mail(paths: readonly string[], subject: string): Promise<void>;
  /** The files themselves. False where the system has no tool for it. */
  copy(paths: readonly string[]): Promise<boolean>;
}

export function systemShare(
  env: NodeJS.ProcessEnv = process.env,
  system: string = process.platform,
): SystemShare {
  const has = (program: string) => isThere(program, env);
  return {
    canMail: async () => system === 'darwin' || (system === 'linux' && (await has('xdg-email'))),
    async mail(paths, subject) {
      if (system === 'darwin') return run('open', ['-a', 'Mail', ...paths], env);
      const files = paths.flatMap((path) => ['--attach', path]);
      await run('xdg-email', [...(subject ? ['--subject', subject] : []), ...files], env);
    },
    async copy(paths) {
      if (system !== 'linux') return false;
      const list = paths.map((path) => `${pathToFileURL(path).href}\r\n`).join('');
      if (env.WAYLAND_DISPLAY && (await has('wl-copy'))) {
        await run('wl-copy', ['--type', 'text/uri-list'], env, list);
        return true;
      }
      if (!(await has('xclip'))) return false;
      await run('xclip', ['-selection', 'clipboard', '-t', 'text/uri-list'], env, list);
      return true;
    },
  };
}

async function isThere(program: string, { PATH = '' }: NodeJS.ProcessEnv): Promise<boolean> {
  const places = PATH.split(delimiter).filter(Boolean);
  const found = await Promise.all(
    places.map((place) =>
      access(join(place, program), constants.X_OK).then(
        () => true,
        () => false,
      ),
    ),
  );
  return found.includes(true);
}

/** Resolves once it has ended well. What holds the clipboard goes on by itself. */
function run(program: string, args: readonly string[], env: NodeJS.ProcessEnv, input = ''): Promise<void> {
  return new Promise((resolve, reject) => {
    const started = spawn(program, args, { env, stdio: ['pipe', 'ignore', 'ignore'] });
    started.on('error', reject);
    started.on('exit', (code) => (code === 0 ? resolve() : reject(new Error(`${program} ended with ${code}`))));
    started.stdin.on('error', () => {});
    started.stdin.end(input);
  });
}
