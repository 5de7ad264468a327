// What the staff's first screen asks for again and again.
import { WINDOWS } from '#shared/service/admin/command-center.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { historyUntil, workAhead } from '../history/history.ts';
import { staff } from '../staff-route.ts';
import { issueGroupsAt } from './issue-groups.ts';
import { overviewAt } from './overview.ts';
import { personTimeline } from './person-timeline.ts';

/**
 * Both the default and the upper bound of `limit`.
 */
const MOST_GROUPS = 50;

export function commandCenterStaffRoutes(world: World): Routes {
  const { people } = world;
  return {
    'GET /sys-admin/command-center/overview': staff('admin', () => {
      // It is the first that they ask for, and what they open next reads months.
      void workAhead(Date.now());
      return overviewAt(world, Date.now());
    }),
    'GET /sys-admin/command-center/issue-groups': staff('admin', ({ query }) => {
      // Read once, so that the history and the window end at the same moment.
      const now = Date.now();
      // A missing or unknown window becomes the shortest one and isn't refused.
      const window = WINDOWS.find((one) => one === query.get('window')) ?? '1h';
      // No limit, a word or 0 all end up falsy and give 50. Otherwise fractions are cut and the
      // result is kept within 1 and 50: 7.9 gives 7, -3 gives 1 and 200 gives 50.
      const limit = Math.min(Math.max(Math.trunc(Number(query.get('limit'))) || MOST_GROUPS, 1), MOST_GROUPS);
      return issueGroupsAt(historyUntil(now), people, now, window, limit);
    }),
    'GET /sys-admin/command-center/people/:account': staff('admin', ({ param }) => {
      const person = people.find('id', param('account'));
      return person ? personTimeline(world, person, Date.now()) : refusal(404, 'There is no such account.');
    }),
  };
}
