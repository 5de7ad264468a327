// The service knows pages by ids as well as by paths. Here an id is the drive path in another dress. One that is to outlive the
// page's name also says since when the path is the page's: whatever gets that name later is another page.

export function pageIdOf(path: string): string {
  return `page-${Buffer.from(path, 'utf8').toString('base64url')}`;
}

/** `since` is in milliseconds since the epoch. */
export function lastingIdOf(path: string, since: number): string {
  return pageIdOf(`${path}\n${since}`);
}

/** For a lasting id, the path that its page had when it was given out. */
export function pathOfPageId(id: unknown): string {
  return partsOf(id)[0]!;
}

/** Since when the path is the page's; null for an id that doesn't outlive it. */
export function sinceOfPageId(id: unknown): number | null {
  const since = partsOf(id)[1];
  return since === undefined ? null : Number(since);
}

function partsOf(id: unknown): string[] {
  return Buffer.from(String(id).replace(/^page-/, ''), 'base64url')
    .toString('utf8')
    .split('\n');
}
