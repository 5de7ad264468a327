import type { PhoneRelease } from '#shared/service/health.ts';
import { isOlder } from '../../../core/phone/mobile-config.ts';

/** Null when the phone has the newest program, or nobody knows a newer one. */
export function phoneUpdate(
  shell: string,
  release: Partial<PhoneRelease> | undefined,
): { newer: string; storeUrl: string } | null {
  const { latest, storeUrl } = release ?? {};
  return latest && storeUrl && isOlder(shell, latest) ? { newer: latest, storeUrl } : null;
}
