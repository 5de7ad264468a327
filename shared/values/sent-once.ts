// What is sent to be kept by others, such as a comment. Where its answer is lost, nobody knows whether it has arrived: sent once
// more, it has the id that it had before, and is kept once.

/** Calls `send` with the thing's id: a new one, unless the last sending of an equal thing has failed. */
export type SendOnce = <Answer>(thing: unknown, send: (id: string) => Promise<Answer>) => Promise<Answer>;

export function sentOnce(): SendOnce {
  const unheard = new Map<string, string>();
  return async (thing, send) => {
    const key = JSON.stringify(thing);
    const id = unheard.get(key) ?? newSentId();
    unheard.set(key, id);
    const answer = await send(id);
    unheard.delete(key);
    return answer;
  };
}

export function isSentId(value: unknown): value is string {
  return typeof value === 'string' && /^sent-[0-9a-f]{24}$/.test(value);
}

function newSentId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  return `sent-${Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')}`;
}
