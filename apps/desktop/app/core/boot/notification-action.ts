// The button of a web notification: what it does, and the token that proves that it was pressed.

/** "send:TOKEN"; without a token, the word alone. */
export function swAction(act: string, at?: string | null): string {
  return at ? `${act}:${at}` : act;
}

/** Null for what is no such text. */
export function splitSwAction(action: unknown): { act: string; at: string | null } | null {
  const [, act, at = null] = (typeof action === 'string' && /^([a-z]+)(?::([\w.-]+))?$/.exec(action)) || [];
  return act ? { act, at } : null;
}
