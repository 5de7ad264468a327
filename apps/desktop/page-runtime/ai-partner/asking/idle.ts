/** Waits until the browser has nothing better to do, but not for long. */
export function idle(): Promise<unknown> {
  return new Promise((resolve) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve, { timeout: 300 });
    else setTimeout(resolve, 1);
  });
}
