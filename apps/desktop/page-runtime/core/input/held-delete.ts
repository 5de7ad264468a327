/**
 * A key that is held down stops at the things that it has deleted: the words beside which the caret stands then are no part of them.
 * Where a menu has deleted them, the next press ends this at once.
 */
export function endHeldDelete(): void {
  const end = new AbortController();
  addEventListener(
    'keydown',
    (event) => {
      if (!event.repeat) {
        end.abort();
        return;
      }
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    { capture: true, signal: end.signal },
  );
}
