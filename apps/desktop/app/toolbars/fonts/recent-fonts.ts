// The fonts that were chosen last on this device, newest first.
import { deviceStorage } from '../../core/host/device-storage.ts';

export const RECENT_MAX = 5;
const KEY = 'lx_font_recents';

export function recentFonts(): string[] {
  try {
    const kept: unknown = JSON.parse(deviceStorage()?.getItem(KEY) ?? '[]');
    return Array.isArray(kept) ? kept.filter((value) => typeof value === 'string') : [];
  } catch {
    return [];
  }
}

/** The page's own font is no choice to come back to. */
export function rememberFont(value: string): void {
  if (!value) return;
  const all = [value, ...recentFonts().filter((each) => each !== value)].slice(0, RECENT_MAX);
  try {
    deviceStorage()?.setItem(KEY, JSON.stringify(all));
  } catch {
    // The choice stands without it.
  }
}
