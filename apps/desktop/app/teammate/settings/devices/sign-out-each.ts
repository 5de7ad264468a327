// Signs several devices out, one after another. One that refuses doesn't hold up the others.

export interface SignedOut {
  done: string[];
  failed: string[];
  /** Why the first of them couldn't be signed out. */
  firstError?: unknown;
}

export async function signOutEach(
  ids: readonly string[],
  signOut: (id: string) => Promise<void>,
): Promise<SignedOut> {
  const result: SignedOut = { done: [], failed: [] };
  for (const id of ids) {
    try {
      await signOut(id);
      result.done.push(id);
    } catch (error) {
      if (!result.failed.length) result.firstError = error;
      result.failed.push(id);
    }
  }
  return result;
}
