// Folders that the person has picked in a dialog since the program began. They may lie anywhere: on another disk, on a stick.
import { isAbsolute, relative, resolve, sep } from 'node:path';
import { resolveInside } from '../files/inside-folder.ts';

export class PickedFolders {
  readonly #folders = new Set<string>();

  add(folder: string): void {
    this.#folders.add(resolve(folder));
  }

  has(folder: string): boolean {
    return this.#folders.has(resolve(folder));
  }

  /** Where something lies in one of them that the person can see there; null for everything else. Throws for what is behind a link. */
  find(path: unknown): string | null {
    if (typeof path !== 'string' || path.includes('\0')) return null;
    for (const folder of this.#folders) {
      const inner = relative(folder, resolve(path));
      if (!inner || inner.startsWith('..') || isAbsolute(inner)) continue;
      const place = resolveInside(folder, inner.replaceAll(sep, '/'));
      // Keys and passwords are kept in hidden folders.
      if (!place.split(sep).some((name) => name.startsWith('.'))) return place;
    }
    return null;
  }
}
