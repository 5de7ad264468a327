// How long staff wait for the longest run that the service keeps.
import { createElement } from 'react';
import { createRoot } from 'react-dom/client';
import type { Measure } from '#shared/measure.ts';
import { CREATE_FLOW_LOG_LIMITS, type CreateFlowEvent } from '#shared/service/create-runs.ts';
import '../../../core/kit/look.css';
import './create-flows.css';
import { RunView } from './replay.tsx';

/**
 * Times the drawing of a replay with as many events as the limit allows, next to one with 10. Each
 * round makes its events, mounts RunView in a new element and waits for the lines to appear. The
 * first round only warms things up, and its time is dropped. The run itself is fixed and still
 * going, so the facts above the events are the same in every round.
 */
const RUN = {
  id: 'run',
  cs: null,
  flow: 'deck-ai',
  entry: 'menu',
  startedAt: new Date(0).toISOString(),
  endedAt: null,
  outcome: null,
  leftAt: null,
  sender: 'person',
  country: null,
  version: null,
} as const;

export const measures: Measure[] = [
  {
    name: `the replay of a run with ${CREATE_FLOW_LOG_LIMITS.events} events, ms`,
    async run() {
      // The console has long been drawing when somebody opens a run.
      await timeToShow(10);
      const ours = await timeToShow(CREATE_FLOW_LOG_LIMITS.events);
      return { ours, reference: await timeToShow(10), aim: { under: 200 }, note: 'the reference has 10' };
    },
  },
];

/** Until there are more lines than have room. */
async function timeToShow(count: number): Promise<number> {
  // Numbers start at 1 and differ, as the replay uses them for its keys. Times go up by 900 ms
  // from the run's start at 0, so the third event is at 1800.
  const events = Array.from({ length: count }, (_, index): CreateFlowEvent => {
    const payload = { v: 1, step: 'viewers', index, name: 'the one at the end of the second row' };
    return { type: 'action', kind: 'template_select', payload, seq: index + 1, at: index * 900 };
  });
  const place = document.body.appendChild(document.createElement('div'));
  // Stops once 60 lines are there, or all of a shorter run, and the layout has been forced by
  // reading the box. RunView draws up to 80 at first, so the later batches aren't waited for.
  const since = performance.now();
  createRoot(place).render(createElement(RunView, { run: RUN, events }));
  while (place.querySelectorAll('li').length < Math.min(count, 60)) await new Promise(requestAnimationFrame);
  place.getBoundingClientRect();
  return performance.now() - since;
}
