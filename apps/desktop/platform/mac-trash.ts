// The trash of macOS, which takes one file at a time.
import { startAndLeave } from './start-and-leave.ts';

let last: Promise<void> = Promise.resolve();

export function moveToTrash(path: string): Promise<void> {
  // Hundreds of programs at once would be too much for any computer.
  const done = last.then(() => trash(path));
  last = done.catch(() => {});
  return done;
}

function trash(path: string): Promise<void> {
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
