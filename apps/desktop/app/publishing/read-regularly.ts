// Reads again and again what changes elsewhere, for as long as somebody can see it.

/** At once, then `everyMs` after each read has ended, until the function that it answers is called. `read` never fails. */
export function readRegularly(read: () => Promise<unknown>, everyMs: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isOver = false;
  const turn = async (): Promise<void> => {
    if (!document.hidden) await read();
    if (!isOver) timer = setTimeout(turn, everyMs);
  };
  const catchUp = (): void => {
    if (!document.hidden) void read();
  };
  void turn();
  document.addEventListener('visibilitychange', catchUp);
  return () => {
    isOver = true;
    clearTimeout(timer);
    document.removeEventListener('visibilitychange', catchUp);
  };
}
