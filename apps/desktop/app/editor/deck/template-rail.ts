// Remembers for which new deck the rail shall offer designs as soon as the deck is open.

let waitingFor: string | null = null;

/** `path` is the drive path of a deck that is about to open. */
export function requestTemplateRail(path: string): void {
  waitingFor = path;
}

/** True once for each request. */
export function takeTemplateRequest(path: string | null): boolean {
  if (!path || path !== waitingFor) return false;
  waitingFor = null;
  return true;
}
