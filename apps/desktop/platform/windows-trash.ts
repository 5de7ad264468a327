// The recycle bin of Windows. The program that reaches it takes half a second to begin: it is given all that has been asked for by then.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startAndLeave } from './start-and-leave.ts';

interface AskedPath {
  path: string;
  resolve(): void;
  reject(error: unknown): void;
}

const asked: AskedPath[] = [];
let isTaking = false;

export function moveToTrash(path: string): Promise<void> {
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
