// The few things that the program asks of the operating system itself.
import { networkInterfaces } from 'node:os';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { startAndLeave } from './start-and-leave.ts';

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

/** Settles when the file is there. Fails when this system has no trash for it. Many can be asked for at once. */
export async function moveToTrash(path: string, system: string = process.platform): Promise<void> {
  if (system === 'linux') return (await import('./linux-trash.ts')).moveToTrash(path);
  if (system === 'darwin') return (await import('./mac-trash.ts')).moveToTrash(path);
  return (await import('./windows-trash.ts')).moveToTrash(path);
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
