// The versions of the program: one comes on each second Tuesday.
import { SERVICE_VERSION } from '../../../platform/service-version.ts';
import { chanceOf } from '../chance-of.ts';
import { DAY_MS } from '../event-days.ts';
import type { Release } from '../product-events.ts';

const HOUR_MS = 3600_000;
const FIRST = Date.UTC(2025, 6, 1, 9);
const EVERY_MS = 14 * DAY_MS;

export function releasesUntil(now: number): readonly Release[] {
  return Array.from({ length: releaseAt(now) + 1 }, (_, index) => {
    const version = versionOf(index);
    const isNewest = index === releaseAt(now);
    return { at: FIRST + index * EVERY_MS, version, name: isNewest ? SERVICE_VERSION : version };
  });
}

/** Its number, from 0. */
export function releaseAt(time: number): number {
  return Math.max(0, Math.floor((time - FIRST) / EVERY_MS));
}

/** The one that a window has which was opened then: some are open for days. */
export function versionAt(time: number, openForDays = 0): string {
  return versionOf(releaseAt(time - openForDays * DAY_MS));
}

/** Of those who begin to make something, so many more give up than finish. One release in six mends much of it. */
export function givenUpAt(time: number): number {
  return GIVEN_UP[releaseAt(time - HOUR_MS) % GIVEN_UP.length]!;
}
const GIVEN_UP = [0.62, 0.66, 0.24, 0.3, 0.35, 0.6];

/** Such as "1.38.0-a3f91c2b". */
function versionOf(index: number): string {
  const hash = Math.floor(chanceOf('release', index) * 16 ** 8).toString(16);
  return `1.${index}.0-${hash.padStart(8, '0')}`;
}
