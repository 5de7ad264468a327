// The face of the person who is signed in. Lists that the service sent with an older name or photo of theirs show this one.
import { createStore, useStore } from '../store.ts';

export interface ViewerFace {
  id: string;
  displayName: string | null;
  avatarUrl: string | null;
}

interface Faced {
  id?: string | null;
  displayName?: string | null;
  avatarUrl?: string | null;
}

const viewerFace = createStore<ViewerFace | null>(null);

/** Without an id, nobody is signed in. */
export function publishViewerFace(face: Faced | null | undefined): void {
  const next = face?.id
    ? { id: face.id, displayName: face.displayName ?? null, avatarUrl: face.avatarUrl ?? null }
    : null;
  viewerFace.update((now) => (isSameFace(now, next) ? now : next));
}

export function useViewerFace(): ViewerFace | null {
  return useStore(viewerFace);
}

/** Somebody else comes back as they are. */
export function withLiveFace<Person extends Faced>(person: Person, viewer: ViewerFace | null): Person {
  if (!viewer || person.id !== viewer.id) return person;
  return { ...person, displayName: viewer.displayName ?? person.displayName, avatarUrl: viewer.avatarUrl };
}

function isSameFace(a: ViewerFace | null, b: ViewerFace | null): boolean {
  return a?.id === b?.id && a?.displayName === b?.displayName && a?.avatarUrl === b?.avatarUrl;
}
