/** Anything can be thrown. */
export function messageOf(error: unknown): string {
  const message = (error as Error | null)?.message;
  return typeof message === 'string' ? message : String(error ?? '');
}
