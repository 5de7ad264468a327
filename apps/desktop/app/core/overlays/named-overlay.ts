// One overlay under its name, with the type of what it is opened with: its doors open it through this, and its screen
// takes the same type.

import { hasScreen } from './known-screens.ts';
import { closeOverlay, openOverlay, openOverlays } from './open-overlays.ts';

export interface NamedOverlay<About> {
  open(about: About): void;
  close(): void;
  /** What it is open with; null while it is closed. */
  get(): About | null;
  /** Whoever draws a door to it asks first. */
  hasScreen(): boolean;
}

export function namedOverlay<About = true>(name: string): NamedOverlay<About> {
  return {
    open: (about) => openOverlay(name, about),
    close: () => closeOverlay(name),
    get: () => (openOverlays.get().get(name) as About | undefined) ?? null,
    hasScreen: () => hasScreen(name),
  };
}
