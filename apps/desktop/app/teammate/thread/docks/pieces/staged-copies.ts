// A copy of a file whose private numbers are covered waits for one ask alone: another ask would get the file itself.

const staged = new Map<string, Set<string>>();

export function noteStaged(targetId: string, ref: string): void {
  staged.set(targetId, new Set([...(staged.get(targetId) ?? []), ref]));
}

export function dropStaged(targetId: string, ref: string): void {
  staged.get(targetId)?.delete(ref);
}

export function isStaged(targetId: string, ref: string): boolean {
  return staged.get(targetId)?.has(ref) ?? false;
}
