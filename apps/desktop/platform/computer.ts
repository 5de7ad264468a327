// The few things that the program asks of the operating system itself.
import { spawn } from 'node:child_process';
import { networkInterfaces } from 'node:os';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';

/** Hands an address to the program that the person has chosen for it. */
export function openInBrowser(url: string, system: string = process.platform): Promise<void> {
  if (!URL.canParse(url)) return Promise.reject(new Error('This is no address'));
  const { href } = new URL(url);
  if (system === 'darwin') return startAndLeave('open', [href]);
  // Not through a shell: "&" in an address would begin a second command.
  if (system === 'win32') return startAndLeave('rundll32', ['url.dll,FileProtocolHandler', href]);
  return startAndLeave('xdg-open', [href]);
}

/** Hands a file to the program that the person has chosen for its kind. The system runs what can be run. */
export function openFile(path: string, system: string = process.platform): Promise<void> {
  return openInBrowser(pathToFileURL(path).href, system);
}

/** Opens the folder, with the file picked in it where the system's file manager can do that. */
export async function showInFolder(path: string, system: string = process.platform): Promise<void> {
  if (system === 'darwin') return startAndLeave('open', ['-R', path]);
  // It takes the quotes as they stand, and no name here can hold one.
  if (system === 'win32') return startAndLeave('explorer', [`/select,"${path}"`], { isVerbatim: true });
  // A comma would begin a second file.
  const file = pathToFileURL(path).href.replaceAll(',', '%2C');
  const place = 'org.freedesktop.FileManager1';
  const call = ['--session', '--print-reply', `--dest=${place}`, '/org/freedesktop/FileManager1'];
  try {
    await startAndLeave('dbus-send', [...call, `${place}.ShowItems`, `array:string:${file}`, 'string:']);
  } catch {
    await openFile(dirname(path), system);
  }
}

/** Settles when the file is there. Fails when this system has no trash for it. */
export async function moveToTrash(path: string, system: string = process.platform): Promise<void> {
  if (system === 'linux') return (await import('./linux-trash.ts')).moveToTrash(path);
  if (system === 'darwin') {
    return startAndLeave('/usr/bin/trash', [path], { isAwaited: true }).catch((error) => {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
      // On older systems only the file manager can do it.
      const lines = [
        'on run {place}',
        'set thing to (POSIX file place) as alias',
        'tell application "Finder" to delete thing',
        'end run',
      ];
      return startAndLeave('osascript', [...lines.flatMap((line) => ['-e', line]), path], { isAwaited: true });
    });
  }
  // The path travels as a variable: nothing in it can be read as a command.
  const script = `Add-Type -AssemblyName Microsoft.VisualBasic
$kind = if (Test-Path -LiteralPath $env:LX_PATH -PathType Container) { 'Directory' } else { 'File' }
[Microsoft.VisualBasic.FileIO.FileSystem]::"Delete$kind"($env:LX_PATH, 'OnlyErrorDialogs', 'SendToRecycleBin')`;
  const more = { env: { LX_PATH: path }, isAwaited: true };
  return startAndLeave('powershell', ['-NoProfile', '-Command', script], more);
}

/** Whether this computer has a network at all. */
export function isOnline(): boolean {
  return Object.values(networkInterfaces()).some((addresses) =>
    addresses?.some((address) => !address.internal),
  );
}

/** On Linux a window needs a screen to be on; the other systems always have one. */
export function hasScreen(env: NodeJS.ProcessEnv = process.env, system: string = process.platform): boolean {
  return system !== 'linux' || Boolean(env.DISPLAY || env.WAYLAND_DISPLAY);
}

/** Resolves when the program has started well: it ended with 0, or still runs after a moment if its end isn't awaited. */
function startAndLeave(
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
