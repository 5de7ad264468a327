// What has become possible lately: a kind that this device couldn't have made when it was last looked at, such as videos that the
// service now allows, or pictures once their model is installed.
import { deviceStorage } from '../../core/host/device-storage.ts';

const KEY = 'lx_chat_possible';
const DAY_MS = 24 * 60 * 60_000;
const NEW_FOR_MS = 14 * DAY_MS;
/** Where the record holds the time of its beginning. */
const FIRST = 'since';

/** Of these kinds, those that are new. Whoever comes for the first time finds nothing new. */
export function newKindsOf(possible: readonly string[], now = Date.now()): string[] {
  const known: Record<string, number> = { [FIRST]: now, ...read() };
  // At the start, the service hasn't said everything yet.
  const isFirstDay = now - known[FIRST]! < DAY_MS;
  const dated = Object.fromEntries(possible.map((kind) => [kind, known[kind] ?? (isFirstDay ? 0 : now)]));
  if (possible.some((kind) => known[kind] === undefined)) keep({ ...known, ...dated });
  return possible.filter((kind) => now - dated[kind]! < NEW_FOR_MS);
}

/** By kind, when it was first possible; 0 for what always was. */
function read(): Record<string, number> | null {
  try {
    const kept: unknown = JSON.parse(deviceStorage()?.getItem(KEY) ?? 'null');
    return kept && typeof kept === 'object' ? (kept as Record<string, number>) : null;
  } catch {
    return null;
  }
}

function keep(known: Record<string, number>): void {
  try {
    deviceStorage()?.setItem(KEY, JSON.stringify(known));
  } catch {
    // Then it is found new again.
  }
}
