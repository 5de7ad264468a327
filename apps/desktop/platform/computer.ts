// The few things that the program asks of the operating system itself.
import { spawn } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { networkInterfaces, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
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

/** Settles when the file is there. Fails when this system has no trash for it. Many can be asked for at once. */
export async function moveToTrash(path: string, system: string = process.platform): Promise<void> {
  if (system === 'linux') return (await import('./linux-trash.ts')).moveToTrash(path);
  if (system !== 'darwin') return trashOnWindows(path);
  // Hundreds of programs at once would be too much for any computer.
  const done = lastOnMac.then(() => trashOnMac(path));
  lastOnMac = done.catch(() => {});
  return done;
}

let lastOnMac: Promise<void> = Promise.resolve();

function trashOnMac(path: string): Promise<void> {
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

interface AskedPath {
  path: string;
  resolve(): void;
  reject(error: unknown): void;
}

/** For the recycle bin. Its program takes half a second to begin: it is given all that has been asked for by then. */
const asked: AskedPath[] = [];
let isTaking = false;

function trashOnWindows(path: string): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  asked.push({ path, resolve, reject });
  if (!isTaking) void takeAsked();
  return promise;
}

async function takeAsked(): Promise<void> {
  isTaking = true;
  await new Promise(setImmediate);
  while (asked.length) {
    const taken = asked.splice(0);
    const paths = taken.map(({ path }) => path);
    const left = await recycle(paths).catch((error: unknown) => ({ paths, error }));
    for (const { path, resolve, reject } of taken)
      if (left.paths.includes(path)) reject(left.error);
      else resolve();
  }
  isTaking = false;
}

/** Answers which of them are still there. */
async function recycle(paths: readonly string[]): Promise<{ paths: readonly string[]; error: unknown }> {
  const folder = await mkdtemp(join(tmpdir(), 'lx-trash-'));
  const list = join(folder, 'paths.txt');
  try {
    await writeFile(list, paths.join('\n'));
    try {
      // The paths travel in a file: nothing in them can be read as a command.
      const more = { env: { LX_PATHS: list }, isAwaited: true };
      await startAndLeave('powershell', ['-NoProfile', '-Command', RECYCLE], more);
      return { paths: [], error: null };
    } catch (error) {
      return { paths: (await readFile(list, 'utf8')).split(/\r?\n/), error };
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Leaves in the list what couldn't go. */
const RECYCLE = `Add-Type -AssemblyName Microsoft.VisualBasic
$left = @()
foreach ($path in [IO.File]::ReadAllLines($env:LX_PATHS)) {
  try {
    $kind = if (Test-Path -LiteralPath $path -PathType Container) { 'Directory' } else { 'File' }
    [Microsoft.VisualBasic.FileIO.FileSystem]::"Delete$kind"($path, 'OnlyErrorDialogs', 'SendToRecycleBin')
  } catch { $left += $path }
}
[IO.File]::WriteAllLines($env:LX_PATHS, [string[]]$left)
if ($left.Count) { exit 1 }`;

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
