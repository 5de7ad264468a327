// How long a sheet of figures takes to answer for its longest range. Each sheet of the tables is asked.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Measure } from '#shared/measure.ts';
import { People } from '../../accounts/people.ts';
import type { World } from '../../serving/area.ts';
import { DAY_MS } from '../history/event-days.ts';
import { historyUntil } from '../history/history.ts';
import { answerTimes, slowestOf } from '../test-times.ts';
import { analyticsStaffRoutes } from './analytics-routes.ts';

const BEGINS = 'GET /sys-admin/';

export const measures: Measure[] = [
  {
    name: 'The slowest sheet of figures, once the past is there (ms)',
    async run() {
      workOutPast();
      const asked = sheets().map((path) => `${path}?days=90&people=everyone`);
      return slowestOf(asked, (await answerTimes(asked)).later, 50);
    },
  },
];

/** It is worked out ahead of staff, a day at a time: here all at once. */
function workOutPast(): void {
  const now = Date.now();
  const { runEvents: _, ...past } = historyUntil(now);
  for (const events of Object.values(past)) if (typeof events === 'function') events(now - 180 * DAY_MS);
}

/** Those that can be asked without naming anything. */
function sheets(): string[] {
  const folder = mkdtempSync(join(tmpdir(), 'lumivex-bench-'));
  const people = new People(join(folder, 'people.json'));
  const routes = analyticsStaffRoutes({ people, workspaces: [], options: { folder } } as unknown as World);
  rmSync(folder, { recursive: true });
  return Object.keys(routes)
    .filter((name) => name.startsWith(BEGINS) && !name.includes(':'))
    .map((name) => name.slice(BEGINS.length));
}
