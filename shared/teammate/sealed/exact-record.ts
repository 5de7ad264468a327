/** The fields of an object that has none but these; null for anything else. */
export function exactRecord<Name extends string>(
  value: unknown,
  names: readonly Name[],
): Partial<Record<Name, unknown>> | null {
  if (!value || typeof value !== 'object' || Array.isArray(value)) return null;
  const isKnown = Object.keys(value).every((name) => (names as readonly string[]).includes(name));
  return isKnown ? value : null;
}

/** The object that was filled up to a fixed size; null for bytes of another size, and for anything else. */
export function recordIn(bytes: Uint8Array | null | undefined, size: number): Record<string, unknown> | null {
  if (bytes?.length !== size) return null;
  try {
    const record = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes));
    return record && typeof record === 'object' && !Array.isArray(record) ? record : null;
  } catch {
    return null;
  }
}
