// Whom the address of something published goes to.
const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** Those that were added, and whatever is typed and not added yet. Each once. */
export function recipientsOf(added: readonly string[], typed: string): string[] {
  const last = typed.trim().toLowerCase();
  return [...new Set(last ? [...added, last].filter(isAddress) : added)];
}

export function isAddress(text: string): boolean {
  return ADDRESS.test(text);
}
