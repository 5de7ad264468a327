// An ask that is still on its way has an id of this client: "local:" and the id under which the service is asked. Asked
// twice under it, the service makes one ask.

const LOCAL = 'local:';

export function newLocalId(): string {
  return LOCAL + crypto.randomUUID();
}

export function isLocalId(id: string): boolean {
  return id.startsWith(LOCAL);
}

/** Undefined for an id of the service. */
export function requestIdOf(id: string): string | undefined {
  return isLocalId(id) ? id.slice(LOCAL.length) : undefined;
}
