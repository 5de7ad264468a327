// How the history of the browser follows the stack of sheets: it goes back only over entries that the app itself has added.

/** The names of the open sheets, the lowest first. Empty when none is open. */
export type StepStack = readonly string[];

export type Move = { kind: 'none' | 'push' | 'replace' } | { kind: 'go'; delta: number };

/** `pushed` entries were added for the stack, up to the current one. */
export function planMove(from: StepStack, to: StepStack, pushed: number): Move {
  const more = to.length - from.length;
  const isSameBelow = from.slice(0, to.length).every((name, at) => name === to[at]);
  if (!isSameBelow || more > 1) return { kind: 'replace' };
  if (more === 0) return { kind: 'none' };
  if (more === 1) return { kind: 'push' };
  return pushed >= -more ? { kind: 'go', delta: more } : { kind: 'replace' };
}
