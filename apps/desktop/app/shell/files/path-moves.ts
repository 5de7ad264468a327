// Tells whoever works on an item for a while when it gets another path, in this window or by somebody else.

type Hear = (oldPath: string, newPath: string) => void;

const hearing = new Set<Hear>();
const hearingOfEnds = new Set<(path: string) => void>();
const holding = new Set<() => () => void>();

/** Answers how to leave. */
export function onPathMove(hear: Hear): () => void {
  hearing.add(hear);
  return () => void hearing.delete(hear);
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
  return () => {
    for (const end of goOn) end();
  };
}

export function tellOfPathMove(oldPath: string, newPath: string): void {
  for (const hear of [...hearing]) hear(oldPath, newPath);
}

export function tellOfPathGone(path: string): void {
  for (const hear of [...hearingOfEnds]) hear(path);
}
