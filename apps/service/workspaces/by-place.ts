// What the service remembers of a workspace's items until it ends. It belongs to the workspace, whatever address that gets:
// nobody who takes an old address finds it there.
import { isInside } from '#shared/files/drive-path.ts';
import { isSeen } from '../sharing/seen-store.ts';
import type { Place, WorkspaceBelonging } from './belongings.ts';
import type { Workspace } from './sample-workspaces.ts';

export class ByPlace<T> {
  readonly #kept = new Map<string, T>();

  get(place: Place): T | undefined {
    return this.#kept.get(keyOf(place));
  }

  set(place: Place, value: T): void {
    this.#kept.set(keyOf(place), value);
  }

  delete(place: Place): void {
    this.#kept.delete(keyOf(place));
  }

  /** For an area that wants it to go where the items go. */
  followed(name: string, workspace: Workspace): WorkspaceBelonging {
    return {
      name,
      moved: (from, to) => {
        const [old, now] = [keyOf({ workspace, rel: from }), keyOf({ workspace, rel: to })];
        for (const [key, value] of [...this.#kept]) {
          if (!isInside(key, old)) continue;
          this.#kept.delete(key);
          this.#kept.set(now + key.slice(old.length), value);
        }
      },
    };
  }
}

/** The place that a drive path names, whether or not anything is there. What is closed to whoever has asked is none. */
export function placeAt(workspaces: readonly Workspace[], path: string): Place | null {
  const [slug, ...rest] = path.split('/');
  const workspace = workspaces.find((one) => one.slug === slug);
  const place = workspace && { workspace, rel: rest.join('/') };
  return place && isSeen(workspace.store, place.rel) ? place : null;
}

function keyOf({ workspace, rel }: Place): string {
  return `${workspace.id}/${rel}`;
}
