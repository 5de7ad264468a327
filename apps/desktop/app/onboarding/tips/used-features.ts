// Which features each person has used: in this visit, and on this device before.
import { readOfPerson, writeOfPerson } from '../per-person.ts';

export const TIP_USED_KEY = 'lx_tip_used';

const usedNow = new Set<string>();

export function usedFeatures(userId: string | null | undefined): ReadonlySet<string> {
  return new Set([...usedNow, ...keptOf(stored(), userId)]);
}

export function noteUsed(feature: string, userId: string | null | undefined): void {
  if (usedNow.has(feature)) return;
  usedNow.add(feature);
  if (!userId) return;
  try {
    localStorage.setItem(TIP_USED_KEY, writeTipUsed(stored(), userId, feature));
  } catch {
    // It holds for this visit.
  }
}

/** The text to keep from now on. */
export function writeTipUsed(text: string | null, userId: string, feature: string): string {
  const features = new Set([...keptOf(text, userId), feature]);
  return writeOfPerson(text, userId, [...features], { moves: true });
}

function keptOf(text: string | null, userId: string | null | undefined): string[] {
  const kept = readOfPerson(text, userId);
  return Array.isArray(kept) ? kept.filter((one) => typeof one === 'string') : [];
}

function stored(): string | null {
  try {
    return localStorage.getItem(TIP_USED_KEY);
  } catch {
    return null;
  }
}
