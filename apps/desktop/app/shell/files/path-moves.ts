// Tells whoever works on an item for a while when it gets another path, in this window or by somebody else.

type Hear = (oldPath: string, newPath: string) => void;

const hearing = new Set<Hear>();
const holding = new Set<() => () => void>();

/** Answers how to leave. */
export function onPathMove(hear: Hear): () => void {
  hearing.add(hear);
  return () => void hearing.delete(hear);
}

/** For work that must not go on while an item gets another path. `hold` answers what lets it go on. Answers how to leave. */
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
