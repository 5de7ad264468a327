// The form of the ids that the service gives out.

export function isUuid(text: unknown): text is string {
  return typeof text === 'string' && /^[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}$/i.test(text);
}
