// Tells whoever works on an item for a while when it gets another path, in this window or by somebody else.

type Hear = (oldPath: string, newPath: string) => void;

const hearing = new Set<Hear>();

/** Answers how to leave. */
export function onPathMove(hear: Hear): () => void {
  hearing.add(hear);
  return () => void hearing.delete(hear);
}

export function tellOfPathMove(oldPath: string, newPath: string): void {
  for (const hear of [...hearing]) hear(oldPath, newPath);
}
