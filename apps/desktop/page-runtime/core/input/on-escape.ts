/** Until `signal` is aborted, Escape does this and nothing else. */
export function onEscape(signal: AbortSignal, run: () => void): void {
  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopImmediatePropagation();
    run();
  };
  addEventListener('keydown', onKey, { signal, capture: true });
}
