// Whether a failure says that the network is away, and waiting until it is back.

const CUT = new Set(
  (
    'TypeError TimeoutError AbortError NetworkError ECONNREFUSED ECONNRESET ENOTFOUND ENETUNREACH EHOSTUNREACH ETIMEDOUT ' +
    'EAI_AGAIN EPIPE HTTP_502 HTTP_503 HTTP_504 OFFLINE NETWORK unreachable'
  ).split(' '),
);
const BUSY: ReadonlySet<unknown> = new Set([502, 503, 504]);

export function isNetworkCut(failure: unknown): boolean {
  if (globalThis.navigator?.onLine === false) return true;
  const { status, code, error, name } = Object(failure) as Record<string, unknown>;
  const told = String(code ?? error ?? name ?? '');
  return BUSY.has(status) || CUT.has(told) || /^UND_ERR_[A-Z_]+$/.test(told);
}

/** At most so long. Answers how long it was, in ms. */
export function untilOnline(most: number): Promise<number> {
  const since = performance.now();
  return new Promise((resolve) => {
    const go = () => {
      clearTimeout(timer);
      removeEventListener('online', go);
      resolve(Math.max(1, Math.round(performance.now() - since)));
    };
    const timer = setTimeout(go, most);
    addEventListener('online', go);
  });
}
