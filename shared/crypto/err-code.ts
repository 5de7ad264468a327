// An error in one word for the log, which must never hold what a person wrote or where it lies.

export function errCode(error: unknown): string {
  const { code, status, name } = Object(error) as { code?: unknown; status?: unknown; name?: unknown };
  if (typeof code === 'string' && /^[A-Z0-9_]{2,40}$/.test(code)) return code;
  if (typeof status === 'number') return `HTTP_${status}`;
  return typeof name === 'string' && /^[A-Za-z]{2,40}$/.test(name) ? name : 'Error';
}
