// How long staff wait for the timeline of a session whose prompts hold whole workspaces.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { Measure } from '#shared/measure.ts';
import type { AiStep } from '#shared/service/admin/ai-sessions.ts';
import '../../core/kit/look.css';
import { SessionTimeline } from './timeline.tsx';

const STEPS = 50;
/**
 * One line has 57 characters, so a prompt has 57 × 1800 = 102,600, and 50 steps hold about 5.1
 * million.
 */
const PROMPT = 'A line of a page “with” what <b>people</b> have written.\n'.repeat(1800);

export const measures: Measure[] = [
  {
    name: 'the timeline of a session with 5 MB of prompts, ms',
    // The first run's time is thrown away: it bears the cost of code that runs for the first time,
    // which would otherwise be counted against the long prompts.
    async run() {
      // The console has long been drawing when somebody opens a session.
      await timeToShow('Go on');
      const ours = await timeToShow(PROMPT);
      return {
        ours,
        reference: await timeToShow('Go on'),
        aim: { under: 300 },
        note: 'the reference has short ones',
      };
    },
  },
];

async function timeToShow(system: string): Promise<number> {
  const steps = Array.from({ length: STEPS }, (_, seq): AiStep => {
    const input = { requests: [{ callId: `call-${seq}`, system, user: 'Go on' }] };
    return { seq, type: 'final-request', ts: new Date(seq * 1000).toISOString(), input };
  });
  const place = document.body.appendChild(document.createElement('div'));
  // The clock starts after the steps and their place are made, so that only drawing is timed.
  const since = performance.now();
  createRoot(place).render(createElement(SessionTimeline, { steps }));
  // React draws a new root some time after render returns, so each frame looks whether all 50
  // steps are there.
  while (place.querySelectorAll('.sas-step').length < STEPS) await new Promise(requestAnimationFrame);
  // Asking for the size makes the browser lay the page out now, which brings the layout into the
  // measured time.
  place.getBoundingClientRect();
  return performance.now() - since;
}
