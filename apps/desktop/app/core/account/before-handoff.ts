// What a guest leaves behind for another browser. By itself, as each start names it, and hardly anybody leaves.

let flush: (() => Promise<unknown>) | null = null;

/** What has to be saved before; null when there is nothing any more. */
export function saveBeforeHandoff(next: typeof flush): void {
  flush = next;
}

export async function flushBeforeHandoff(): Promise<void> {
  await flush?.();
}
