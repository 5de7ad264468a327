// What the service says about phone programs: what they may not do for now, and how old they may be.
import { disableNativeCaps, nativeInfo } from './bridge.ts';

export interface MobileConfig {
  disabledCaps?: unknown;
  ios?: PlatformConfig;
  android?: PlatformConfig;
}

interface PlatformConfig {
  /** The app's page in the platform's store. */
  storeUrl?: string;
  /** The lowest version of the phone program that the service still works with. */
  minShell?: string;
}

/** Outside the phone program, and without a configuration, nothing changes. */
export function applyMobileConfig(config: MobileConfig | null): {
  belowFloor: boolean;
  storeUrl: string | null;
} {
  const info = nativeInfo();
  if (!info || !config) return { belowFloor: false, storeUrl: null };
  disableNativeCaps(Array.isArray(config.disabledCaps) ? config.disabledCaps.map(String) : []);
  const { minShell, storeUrl } = config[info.platform] ?? {};
  return { belowFloor: isOlder(info.shell, minShell ?? ''), storeUrl: storeUrl ?? null };
}

/** Compares number by number: 1.9 is older than 1.10. */
export function isOlder(version: string, floor: string): boolean {
  const [own, lowest] = [version, floor].map((text) =>
    text.split('.').map((part) => Number.parseInt(part, 10) || 0),
  );
  for (let i = 0; i < lowest!.length; i++) {
    const difference = (own![i] ?? 0) - lowest![i]!;
    if (difference !== 0) return difference < 0;
  }
  return false;
}
