/** The click that ends a drag is about nothing that lies under it. To be called when the pointer is released. */
export function passOverClick(): void {
  const end = new AbortController();
  addEventListener('click', (event) => event.stopImmediatePropagation(), { signal: end.signal, capture: true });
  setTimeout(() => end.abort());
}

/** Escape gives up what the pointer is doing. To be called when it begins; `signal` is aborted at its end. */
export function cancelByEscape(signal: AbortSignal, cancel: () => void): void {
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopImmediatePropagation();
      cancel();
      // The pointer is still down.
      addEventListener('pointerup', passOverClick, { once: true, capture: true });
    },
    { signal, capture: true },
  );
}
