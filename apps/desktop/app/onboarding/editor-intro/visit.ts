// What this device remembers of the intro: the features that each person has been shown, and the kinds of pages that were
// introduced in the visit of now.
import { store, stored } from '../../core/host/device-storage.ts';
import { readOfPerson, writeOfPerson } from '../per-person.ts';
import { type IntroKind, isIntroKind } from './features.ts';

const SEEN_KEY = 'lx_intro_seen';
const VISIT_KEY = 'lx_intro_visit';
const VISIT_MS = 30 * 60_000;

interface Visit {
  userId: string;
  at: number;
  kinds: IntroKind[];
}

export function readIntroKinds(
  text: string | null | undefined,
  userId: string | null | undefined,
  now: number,
): IntroKind[] {
  if (!text || !userId) return [];
  try {
    const visit = JSON.parse(text) as Partial<Record<keyof Visit, unknown>> | null;
    if (visit?.userId !== userId || typeof visit.at !== 'number' || !withinVisit(visit.at, now)) return [];
    return Array.isArray(visit.kinds) ? visit.kinds.filter(isIntroKind) : [];
  } catch {
    return [];
  }
}

export function withinVisit(at: number, now: number): boolean {
  return at <= now && now - at < VISIT_MS;
}

export function readVisitKinds(userId: string): IntroKind[] {
  return readIntroKinds(stored(VISIT_KEY), userId, Date.now());
}

export function readMirror(userId: string): string[] {
  const seen = readOfPerson(stored(SEEN_KEY), userId);
  return Array.isArray(seen) ? seen.filter((id) => typeof id === 'string') : [];
}

export function rememberIntro(userId: string, kind: IntroKind, ids: readonly string[]): void {
  const visit: Visit = { userId, at: Date.now(), kinds: [...new Set([...readVisitKinds(userId), kind])] };
  store(VISIT_KEY, JSON.stringify(visit));
  store(SEEN_KEY, writeOfPerson(stored(SEEN_KEY), userId, [...new Set([...readMirror(userId), ...ids])]));
}
