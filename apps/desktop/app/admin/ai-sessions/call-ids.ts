// The id by which the service names a call to an AI.

type Fields = Readonly<Record<string, unknown>>;

/** The fields of a JSON object; null for a list and anything else. */
export function fieldsOf(value: unknown): Fields | null {
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : null;
}

/** The requests that a step's input holds; none where there is no such list. */
export function requestsIn(input: unknown): readonly unknown[] {
  const requests = fieldsOf(input)?.requests;
  return Array.isArray(requests) ? requests : [];
}

/** That of the first of several requests. Undefined when a step's input or output carries none. */
export function callIdOf(value: unknown): string | undefined {
  const ids = [fieldsOf(requestsIn(value)[0])?.callId, fieldsOf(value)?.callId];
  return ids.find((id) => typeof id === 'string' && id !== '') as string | undefined;
}

export function stepCallId({ input, output }: { input?: unknown; output?: unknown }): string | undefined {
  return callIdOf(input) ?? callIdOf(output);
}
