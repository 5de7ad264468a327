// Which keys zoom the page that is being edited. The shell and the document frame ask the same function, so that a key
// does the same wherever the person's hands are.
import type { ZoomAction } from './frame-channels.ts';

/** What a keyboard event tells about its key. */
export interface ZoomKeyPress {
  key: string;
  code: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
}

/** The zoom that a key asks for, or null: Ctrl with plus, minus or zero, on an Apple system Command. */
export function zoomKeyAction(press: ZoomKeyPress, isApple: boolean): ZoomAction | null {
  const { key, code, ctrlKey, metaKey, altKey } = press;
  if (altKey || (isApple ? !metaKey || ctrlKey : !ctrlKey)) return null;
  if (key === '=' || key === '+' || code === 'Equal' || code === 'NumpadAdd') return 'in';
  if (key === '-' || key === '_' || code === 'Minus' || code === 'NumpadSubtract') return 'out';
  if (key === '0' || code === 'Digit0' || code === 'Numpad0') return 'reset';
  return null;
}

/** Whether a browser runs on an Apple system. It is given its `navigator`. */
export function isAppleSystem({ platform, userAgent }: { platform?: string; userAgent?: string }): boolean {
  return /Mac|iPhone|iPad/.test(platform || userAgent || '');
}
