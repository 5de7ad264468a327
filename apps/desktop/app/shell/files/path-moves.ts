// Tells whoever works on an item for a while when it gets another path, in this window or by somebody else.
import { afterMove } from '#shared/files/drive-path.ts';

type Hear = (oldPath: string, newPath: string) => void;

const hearing = new Set<Hear>();
const hearingOfEnds = new Set<(path: string) => void>();
const holding = new Set<() => () => void>();
/** All that there have been in this window. */
const moves: [oldPath: string, newPath: string][] = [];

/** Answers how to leave. */
export function onPathMove(hear: Hear): () => void {
  hearing.add(hear);
  return () => void hearing.delete(hear);
}

/** For what is done later, if at all: answers the path that the item has by then. */
export function pathLater(path: string): () => string {
  const before = moves.length;
  return () => moves.slice(before).reduce((now, [from, to]) => afterMove(now, from, to), path);
}

/** Hears of what the person deletes in this window. Answers how to leave. */
export function onPathGone(hear: (path: string) => void): () => void {
  hearingOfEnds.add(hear);
  return () => void hearingOfEnds.delete(hear);
}

/** For work that must not go on while an item gets another path, or goes. `hold` answers what lets it go on. Answers how to leave. */
export function pauseDuringMoves(hold: () => () => void): () => void {
  holding.add(hold);
  return () => void holding.delete(hold);
}

/** Answers how to end the pause. */
export function pauseForMove(): () => void {
  const goOn = [...holding].map((hold) => hold());
  const { promise: moved, resolve } = Promise.withResolvers<void>();
  underWay.add(moved);
  return () => {
    for (const end of goOn) end();
    underWay.delete(moved);
    resolve();
  };
}

const underWay = new Set<Promise<void>>();

/** The same after the moves that this window has begun. Until they end, nobody here knows the item's new path. */
export async function onceMoved(pathNow: () => string): Promise<string> {
  await Promise.all(underWay);
  return pathNow();
}

export function tellOfPathMove(oldPath: string, newPath: string): void {
  moves.push([oldPath, newPath]);
  for (const hear of [...hearing]) hear(oldPath, newPath);
}

export function tellOfPathGone(path: string): void {
  for (const hear of [...hearingOfEnds]) hear(path);
}
