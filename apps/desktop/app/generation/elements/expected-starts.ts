// The placeholders that the shell itself has the page start. Their requests need no press: what had to be settled first, such as an account,
// takes a while.

const expected = new Set<unknown>();

/** `payload` is what the page is sent, with the placeholder's id. */
export function expectStart(payload: unknown): void {
  expected.add((payload as { pendingId?: unknown } | null)?.pendingId);
}

/** True once. */
export function wasExpected(pendingId: string): boolean {
  return expected.delete(pendingId);
}
