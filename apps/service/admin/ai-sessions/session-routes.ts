// The AI's sessions as the staff look into them.
import type { AiSessionDetail, AiSessionList } from '#shared/service/admin/ai-sessions.ts';
import type { Routes, World } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { staff } from '../staff-route.ts';
import { callIdOf, sessionSteps } from './session-steps.ts';
import { sessionOf, sessionRow, sessionRun, sessionRuns } from './sessions.ts';

const MOST_SESSIONS = 50;

export function aiSessionStaffRoutes(world: World): Routes {
  return {
    'GET /sys-admin/agentic-test/sessions': staff('admin', ({ query }): AiSessionList => {
      const runs = sessionRuns(world, Date.now(), query.get('page') ?? '');
      // The cut comes after the filter by `page`, so up to 50 of the matching runs are listed, not
      // the matches among the first 50.
      return { sessions: runs.slice(0, MOST_SESSIONS).map(sessionRow) };
    }),

    'GET /sys-admin/agentic-test/sessions/:session': staff('admin', ({ param }): AiSessionDetail | Response => {
      // One `now` serves the lookup and the steps, so both judge by the same moment what is kept
      // and what has happened.
      const now = Date.now();
      const run = sessionRun(world, param('session'), now);
      if (!run) return refusal(404, 'There is no such session. They are kept for a week.');
      const steps = sessionSteps(world, run, now);
      // `callId` is read from the first finished step, so the steps have to be worked out before
      // the session can be answered.
      return { session: { ...sessionOf(run), callId: callIdOf(steps) }, steps };
    }),
  };
}
