// The screens that open over the others, by the name under which `openOverlay` opens them. The start hands in the list,
// so that every area can ask for a screen without knowing it.
import type { ComponentType } from 'react';

export interface OverlayProps<About> {
  /** What it was opened with. */
  about: About;
  onClose(): void;
}

export type OverlayScreens = Readonly<Record<string, ComponentType<OverlayProps<never>>>>;

let screens: OverlayScreens = {};

export function installOverlayScreens(list: OverlayScreens): void {
  screens = list;
}

export function overlayScreen(name: string): OverlayScreens[string] | undefined {
  return Object.hasOwn(screens, name) ? screens[name] : undefined;
}

/** Whoever draws a door to an overlay asks first. */
export function hasScreen(name: string): boolean {
  return overlayScreen(name) !== undefined;
}
