// Whoever has just typed in a field may go on typing after the field has lost the keyboard: those letters answer nothing.

const PAUSE_MS = 2000;

let typedAt = Number.NEGATIVE_INFINITY;

/** Until the function that it answers is called. */
export function noteTyping(): () => void {
  const note = (): void => {
    typedAt = performance.now();
  };
  document.addEventListener('input', note, true);
  return () => document.removeEventListener('input', note, true);
}

export function hasTypedLately(): boolean {
  return performance.now() - typedAt < PAUSE_MS;
}
