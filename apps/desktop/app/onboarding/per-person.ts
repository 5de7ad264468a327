// What a device remembers of each person who works on it, in one entry of its storage: a JSON object by their ids, of twelve
// people at most.

const MOST_PEOPLE = 12;

/** Undefined where nothing is kept, and for a text that nobody can read. */
export function readOfPerson(text: string | null | undefined, userId: string | null | undefined): unknown {
  const kept = keptIn(text);
  return userId && Object.hasOwn(kept, userId) ? kept[userId] : undefined;
}

/**
 * The text to keep from now on. Somebody new comes last, and the first ones make room; whoever is there already keeps their
 * place, or `moves` last, too.
 */
export function writeOfPerson(
  text: string | null | undefined,
  userId: string,
  value: unknown,
  { moves = false } = {},
): string {
  const kept = keptIn(text);
  if (moves) delete kept[userId];
  const people = Object.entries({ ...kept, [userId]: value });
  const others = people.filter(([id]) => id !== userId);
  const leaving = new Set(others.slice(0, Math.max(0, people.length - MOST_PEOPLE)).map(([id]) => id));
  return JSON.stringify(Object.fromEntries(people.filter(([id]) => !leaving.has(id))));
}

/** By the ids of the people. */
export function keptIn(text: string | null | undefined): Record<string, unknown> {
  try {
    const kept: unknown = JSON.parse(text ?? '');
    return typeof kept === 'object' && kept !== null && !Array.isArray(kept) ? { ...kept } : {};
  } catch {
    return {};
  }
}
