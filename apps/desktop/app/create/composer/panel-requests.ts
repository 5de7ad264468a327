// What the person has typed into Vyr's panel stays in the tab until Vyr has done it: closing the panel, a reload or a run that fails
// takes no words away. Each place that can be asked about has a request of its own.
import { afterMove } from '#shared/files/drive-path.ts';
import { keepText, keptText, moveTexts } from '../../core/form/unsent-text.ts';

/** A name, as `placesWithRequest` gives them, or what the panel was opened about. */
export type AskedPlace = string | { folderPath: string; focusFile?: { path: string }; changesFolder?: boolean };

const PREFIX = 'lx_unsent_request:';

/** The materials that go with each, as long as the window lives. */
const materials = new Map<string, readonly string[]>();

export function unsentRequest(place: AskedPlace): string {
  return keptText(PREFIX + nameOf(place));
}

export function keepRequest(place: AskedPlace, text: string): void {
  keepText(PREFIX + nameOf(place), text.trim() && text);
}

/** Vyr gets this request. What was half-typed there about something else stays above it. */
export function keepSentRequest(place: AskedPlace, sent: string): void {
  const kept = unsentRequest(place).trim();
  if (!endsWithRequest(kept, sent)) keepRequest(place, kept ? `${kept}\n${sent}` : sent);
}

/** Whether it is all that was kept, or stands below something half-typed. */
export function endsWithRequest(kept: string, sent: string): boolean {
  const [all, last] = [kept.trim(), sent.trim()];
  return all === last || (last !== '' && all.endsWith(`\n${last}`));
}

export function unsentMaterials(place: AskedPlace): readonly string[] {
  return materials.get(nameOf(place)) ?? [];
}

export function keepMaterials(place: AskedPlace, ids: readonly string[]): void {
  materials.set(nameOf(place), ids);
}

/** Unless the person has begun another one there meanwhile. What was half-typed above it stays. */
export function forgetRequest(place: AskedPlace, sent: string): void {
  const [kept, done] = [unsentRequest(place).trim(), sent.trim()];
  if (!endsWithRequest(kept, done)) return;
  keepRequest(place, kept.slice(0, kept.length - done.length).trim());
  keepMaterials(place, []);
}

/** The places that have one. */
export function placesWithRequest(): string[] {
  try {
    return Object.keys(sessionStorage).flatMap((key) =>
      key.startsWith(PREFIX) ? [key.slice(PREFIX.length)] : [],
    );
  } catch {
    return [];
  }
}

/** An item has another path: what was begun about it, or in it, is found there. */
export function moveRequests(from: string, to: string): void {
  const nameNow = (name: string): string => {
    const at = name.indexOf(':') + 1;
    return name.slice(0, at) + afterMove(name.slice(at), from, to);
  };
  moveTexts(PREFIX, nameNow);
  for (const [name, ids] of [...materials]) {
    materials.delete(name);
    materials.set(nameNow(name), ids);
  }
}

function nameOf(place: AskedPlace): string {
  if (typeof place === 'string') return place;
  const { folderPath, focusFile, changesFolder } = place;
  return focusFile ? `file:${focusFile.path}` : `${changesFolder ? 'folder' : 'new'}:${folderPath}`;
}
