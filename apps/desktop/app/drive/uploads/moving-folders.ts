// Folders that get another path while something is on its way into them.
import { afterMove } from '#shared/files/drive-path.ts';

const moves: [oldPath: string, newPath: string][] = [];
const holds = new Set<Promise<void>>();

export function noteMovedFolder(oldPath: string, newPath: string): void {
  moves.push([oldPath, newPath]);
}

/** For what sets out later: answers the path that the folder has by then. */
export function folderLater(path: string): () => string {
  const before = moves.length;
  return () => moves.slice(before).reduce((now, [from, to]) => afterMove(now, from, to), path);
}

/** Nothing more sets out until the function that it answers is called. */
export function holdUploads(): () => void {
  const { promise, resolve } = Promise.withResolvers<void>();
  holds.add(promise);
  return () => {
    holds.delete(promise);
    resolve();
  };
}

/** Settles once nothing is held back. */
export async function untilLetGo(): Promise<void> {
  while (holds.size > 0) await Promise.all(holds);
}
