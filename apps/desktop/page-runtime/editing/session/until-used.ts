/**
 * For what sets the selection a moment later, once the page has been laid out: on a busy machine a key can come first, and what
 * is selected after that would be typed over by the next one.
 */
export function untilUsed(): AbortController {
  const waiting = new AbortController();
  for (const type of ['keydown', 'beforeinput', 'mousedown']) {
    addEventListener(type, () => waiting.abort(), { capture: true, signal: waiting.signal });
  }
  return waiting;
}
