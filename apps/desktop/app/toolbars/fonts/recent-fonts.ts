// The fonts that were chosen last on this device, newest first.
import { store, storedTexts } from '../../core/host/device-storage.ts';

export const RECENT_MAX = 5;
const KEY = 'lx_font_recents';

export function recentFonts(): string[] {
  return storedTexts(KEY);
}

/** The page's own font is no choice to come back to. */
export function rememberFont(value: string): void {
  if (!value) return;
  const all = [value, ...recentFonts().filter((each) => each !== value)].slice(0, RECENT_MAX);
  store(KEY, JSON.stringify(all));
}
