// A request that is given up after a while, or when its caller needs it no more.

/** Its body counts, too. */
export function fetchWithin(
  address: string,
  ms: number,
  { signal, ...options }: RequestInit = {},
): Promise<Response> {
  const late = AbortSignal.timeout(ms);
  return fetch(address, { ...options, signal: signal ? AbortSignal.any([signal, late]) : late });
}

export function isAbort(error: unknown): boolean {
  const name = (error as Error)?.name;
  return name === 'AbortError' || name === 'TimeoutError';
}
