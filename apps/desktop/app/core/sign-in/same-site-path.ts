// Where a sign-in may lead on: to a page of this site, and never to its API, whoever wrote the address that asked for it.

/** The path, query and fragment that `next` stands for, or the other path for everything that leads elsewhere. */
export function sameSitePath(next: unknown, otherwise = '/app'): string {
  if (typeof next !== 'string' || !next.startsWith('/') || next.includes('\\')) return otherwise;
  if (!URL.canParse(next, location.origin)) return otherwise;
  // "//host" and a tab after the first slash both begin like a path and name another site.
  const url = new URL(next, location.origin);
  // "/.//host" is a path of this site until its dot is gone.
  const isOwn = url.origin === location.origin && !/^\/(?:\/|api\/)/.test(url.pathname);
  return isOwn ? url.pathname + url.search + url.hash : otherwise;
}
