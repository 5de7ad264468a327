// The colours of one's own that were picked last on this device, newest first.
import { deviceStorage } from '../../core/host/device-storage.ts';
import { toHexColor } from '../../editor/popup/tools/tool-parts.tsx';

export const RECENT_COLORS_KEY = 'lx_recent_colors';
export const RECENT_COLORS_MAX = 9;

export function loadRecentColors(): string[] {
  try {
    const kept: unknown = JSON.parse(deviceStorage()?.getItem(RECENT_COLORS_KEY) ?? '[]');
    if (!Array.isArray(kept)) return [];
    const colors = kept.flatMap((each) => (typeof each === 'string' && toHexColor(each)) || []);
    return colors.slice(0, RECENT_COLORS_MAX);
  } catch {
    return [];
  }
}

export function rememberColor(color: string): void {
  const hex = toHexColor(color);
  if (!hex) return;
  const all = [hex, ...loadRecentColors().filter((each) => each !== hex)].slice(0, RECENT_COLORS_MAX);
  try {
    deviceStorage()?.setItem(RECENT_COLORS_KEY, JSON.stringify(all));
  } catch {
    // The colour is used all the same.
  }
}
