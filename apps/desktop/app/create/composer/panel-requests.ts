// What the person has typed into Vyr's panel stays in the tab until Vyr has done it: closing the panel, a reload or a run that fails
// takes no words away. Each place that can be asked about has a request of its own.
import { keepText, keptText } from '../../core/form/unsent-text.ts';

const PREFIX = 'lx_unsent_request:';

/** The materials that go with each, as long as the window lives. */
const materials = new Map<string, readonly string[]>();

export function requestAt(place: string): string {
  return keptText(PREFIX + place);
}

export function keepRequestAt(place: string, text: string): void {
  keepText(PREFIX + place, text.trim() && text);
}

export function materialsAt(place: string): readonly string[] {
  return materials.get(place) ?? [];
}

export function keepMaterialsAt(place: string, ids: readonly string[]): void {
  materials.set(place, ids);
}

/** Unless the person has begun another one there meanwhile. */
export function forgetRequestAt(place: string, sent: string): void {
  if (requestAt(place).trim() !== sent.trim()) return;
  keepRequestAt(place, '');
  keepMaterialsAt(place, []);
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
