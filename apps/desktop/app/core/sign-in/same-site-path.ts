// Where a sign-in may lead on: to a path of this site, whoever wrote the address that asked for it.

/** The path, query and fragment that `next` stands for, or the other path for everything that leads elsewhere. */
export function sameSitePath(next: unknown, otherwise = '/app'): string {
  if (typeof next !== 'string' || !next.startsWith('/') || !URL.canParse(next, location.origin))
    return otherwise;
  // "//host", "/\host" and a tab after the first slash all begin like a path and name another site.
  const url = new URL(next, location.origin);
  // "/.//host" is a path of this site until its dot is gone.
  const isOwn = url.origin === location.origin && !url.pathname.startsWith('//');
  return isOwn ? url.pathname + url.search + url.hash : otherwise;
}
