// What a device calls itself, and what the one is that a page runs on.
import type { ConfirmedKind } from '#shared/teammate/records/trust.ts';

export type DeclaredDevice = 'browser' | 'mac' | 'windows' | 'computer' | 'iphone' | 'phone';
export type ThisDevice = 'phone' | 'browser' | 'mac' | 'windows' | 'linux' | 'computer';

interface Declared {
  kind?: string;
  platform?: string;
}

const MAC = ['mac', 'darwin'];
const WINDOWS = ['windows', 'win32'];

export function declaredKindOf({ kind, platform = '' }: Declared): ConfirmedKind {
  if (kind === 'agent' || [...MAC, ...WINDOWS, 'linux'].includes(platform)) return 'computer';
  return platform === 'web' ? 'browser' : 'phone';
}

export function declaredDevice({ kind, platform = '' }: Declared): DeclaredDevice {
  const declared = declaredKindOf({ kind, platform });
  if (declared === 'phone') return platform === 'ios' ? 'iphone' : 'phone';
  if (declared === 'browser') return 'browser';
  if (MAC.includes(platform)) return 'mac';
  return WINDOWS.includes(platform) ? 'windows' : 'computer';
}

/** `self` is what runs the screen: "computer" where the computer's own program does. */
export function thisDevice({
  self,
  nativeShell,
  platform,
  userAgent = '',
}: {
  self: string;
  nativeShell?: boolean;
  platform?: string;
  userAgent?: string;
}): ThisDevice {
  if (self !== 'computer') return nativeShell ? 'phone' : 'browser';
  const named = platform?.toLowerCase();
  if (named ? MAC.includes(named) : /Macintosh|Mac OS X/.test(userAgent)) return 'mac';
  if (named ? WINDOWS.includes(named) : userAgent.includes('Windows')) return 'windows';
  if (named ? named === 'linux' : userAgent.includes('Linux')) return 'linux';
  return 'computer';
}
