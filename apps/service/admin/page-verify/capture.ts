// For some pages the staff want to see everything that was sent to the AI, and what it answered. That ends by itself.
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { staff } from '../staff-route.ts';
import { touchedOf } from '../touched.ts';

const LONGEST_SEC = 7 * 86_400;

/** Until when everything is kept for a page; null when it isn't at that time. `pagePath` is its drive path. */
export function capturedUntil(world: World, pagePath: string, at: number): number | null {
  const { from, until } = touchedOf(world).of(`capture/${pagePath}`);
  return Number(from) <= at && at < Number(until) ? Number(until) : null;
}

export function captureStaffRoutes(world: World): Routes {
  return {
    'POST /sys-admin/agentic-test/capture': staff('admin', async ({ json }) => {
      const { pagePath, ttlSeconds } = await json();
      if (typeof pagePath !== 'string' || !pagePath) return refusal(400, 'Which page?');
      const seconds = Number(ttlSeconds);
      if (!(seconds > 0 && seconds <= LONGEST_SEC)) return refusal(400, 'That lasts a week at most.');
      const now = Date.now();
      const from =
        capturedUntil(world, pagePath, now) === null ? now : touchedOf(world).of(`capture/${pagePath}`).from;
      const until = now + seconds * 1000;
      touchedOf(world).change(`capture/${pagePath}`, { from, until });
      return { until: new Date(until).toISOString() };
    }),
  };
}
