// Room for the window's buttons on a Mac, where a program of our own draws up to the top edge.
import { shellPlatform } from '../phone/share-and-touch.ts';
import { isElectronRuntime } from './host.ts';

/** In px, from the left edge of a screen's own top bar. */
export const MAC_TITLEBAR_INSET = 76;

export function macTitlebar(): boolean {
  return navigator.userAgent.includes('Mac') && (isElectronRuntime() || shellPlatform() !== null);
}
