/** The click that ends a drag is about nothing that lies under it. To be called when the pointer is released. */
export function passOverClick(): void {
  const end = new AbortController();
  addEventListener('click', (event) => event.stopImmediatePropagation(), { signal: end.signal, capture: true });
  setTimeout(() => end.abort());
}
