/**
 * The shell passes on the keys for selected objects that it catches. A press that the frame has just handled itself comes
 * back that way too, as an echo. One clock serves all such keys.
 */
export const BOX_KEY_ECHO_MS = 400;

export function noteBoxKey(): void {
  handledAt = performance.now();
}

export function isBoxKeyEcho(): boolean {
  return performance.now() - handledAt < BOX_KEY_ECHO_MS;
}

let handledAt = Number.NEGATIVE_INFINITY;
