// Lets the program start with the computer. On Linux desktops a small file says so; of other systems, this program knows no way.
import { mkdir, readFile, rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { atomicWrite, codeOf } from '../../files/atomic-write.ts';

export interface StartsAtLogin {
  get(): Promise<boolean>;
  set(on: boolean): Promise<void>;
}

/**
 * With another service, or another workspace, the program would open as a stranger; without its browser, nowhere; and without
 * its engines, this computer would have no AI of its own. Keys don't belong into a file that anybody may read.
 */
const TAKEN_ALONG =
  /^(?:LX_(?:SERVICE_ORIGIN|WORKSPACE|USER_DATA|DESKTOP_PORT|DIST|BROWSER)|LX_(?:DEVICE|IMAGE|AUDIO)_(?!.*(?:KEY|TOKEN|SECRET|PASSWORD)).+|XDG_CONFIG_HOME)$/;

/** `command` is how this start was called. */
export function linuxLoginEntry(
  command: readonly string[] = [process.execPath, ...process.argv.slice(1, 2)],
  env: NodeJS.ProcessEnv = process.env,
): StartsAtLogin {
  const folder = join(env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'autostart');
  const path = join(folder, 'lumivex.desktop');
  return {
    async get() {
      try {
        // The system's own settings switch it off in here.
        return !/^(?:Hidden\s*=\s*true|X-GNOME-Autostart-enabled\s*=\s*false)\s*$/im.test(
          await readFile(path, 'utf8'),
        );
      } catch (error) {
        if (codeOf(error) === 'ENOENT') return false;
        throw error;
      }
    },
    async set(on) {
      if (!on) return rm(path, { force: true });
      await mkdir(folder, { recursive: true });
      const settings = Object.entries(env).flatMap(([name, value]) =>
        value && TAKEN_ALONG.test(name) ? [`${name}=${value}`] : [],
      );
      const called = settings.length ? ['/usr/bin/env', ...settings, ...command] : command;
      const lines = [
        '[Desktop Entry]',
        'Type=Application',
        'Name=Lumivex',
        `Exec=${called.map(quoted).join(' ')}`,
      ];
      await atomicWrite(path, `${lines.join('\n')}\n`);
    },
  };
}

/** An argument inside quotes; the file's own rules take away one of two backslashes before that. */
function quoted(argument: string): string {
  const inQuotes = argument.replace(/["`$\\]/g, '\\$&').replaceAll('%', '%%');
  return `"${inQuotes.replaceAll('\\', '\\\\').replaceAll('\n', '\\n')}"`;
}
