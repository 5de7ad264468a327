// A request that is given up after a while, or when its caller needs it no more.

export async function fetchWithin(
  address: string,
  ms: number,
  { signal, ...options }: RequestInit = {},
): Promise<Response> {
  const timer = new AbortController();
  const give = () => timer.abort();
  const clock = setTimeout(give, ms);
  signal?.addEventListener('abort', give);
  if (signal?.aborted) give();
  try {
    const response = await fetch(address, { ...options, signal: timer.signal });
    // The body counts, too.
    return new Response(await response.blob(), response);
  } finally {
    clearTimeout(clock);
    signal?.removeEventListener('abort', give);
  }
}

export function isAbort(error: unknown): boolean {
  return (error as Error)?.name === 'AbortError';
}
