/**
 * A press that did something tells here what becomes of the click that follows it. The browser sends that click right
 * after the release; a flag that is older belongs to a click that never came.
 */

const VALID_MS = 400;

let suppressNextClickAt = Number.NEGATIVE_INFINITY;
let editorIgnoreNextClickAt = Number.NEGATIVE_INFINITY;

/** Nobody hears the next click. */
export function suppressNextClick(): void {
  suppressNextClickAt = performance.now();
}

/** The page hears the next click; the editor does nothing with it. */
export function editorIgnoreNextClick(): void {
  editorIgnoreNextClickAt = performance.now();
}

/** What is to become of the click that was made then: a busy page hears of it late. Asking uses the flags up. */
export function takeClickFlags(at: number): { suppressed: boolean; ignored: boolean } {
  const flags = {
    suppressed: at - suppressNextClickAt < VALID_MS,
    ignored: at - editorIgnoreNextClickAt < VALID_MS,
  };
  suppressNextClickAt = editorIgnoreNextClickAt = Number.NEGATIVE_INFINITY;
  return flags;
}
