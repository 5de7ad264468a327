// What a film takes of the program's own thread while somebody types and saves.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Measure } from '#shared/measure.ts';
import { DIST, ROOT } from '../../../../scripts/folders.ts';
import { startFilms } from './test-films.ts';

/** The reference: what counts as a stall. */
const STALL_MS = 100;

export const measures: Measure[] = [
  {
    name: 'the longest work without a break while a film is made, ms of the main thread',
    async run() {
      const films = await startFilms(join(DIST, 'static'));
      try {
        films.put('deck.html', readFileSync(join(ROOT, 'apps/desktop/templates/pitch-deck/src/index.html')));
        const { json: plan } = await films.ask('POST', 'plan', { paths: ['~local/deck.html'], uploads: [] });
        const scenes = plan.storyboard.scenes.slice(0, 3);
        const watch = watchThread();
        const { json: job } = await films.ask('POST', 'jobs', { storyboard: { ...plan.storyboard, scenes } });
        for (let state = 'running'; state === 'running'; ) {
          await new Promise((resolve) => setTimeout(resolve, 200));
          state = (await films.ask('GET', `jobs/${job.id}`)).json.state;
          if (state === 'failed') throw new Error('the film has failed');
        }
        return { ours: watch.longest(), reference: STALL_MS, aim: { under: STALL_MS } };
      } finally {
        await films.end();
      }
    },
  },
];

/** By the time that the thread was at work: on a busy machine it also waits for its turn. */
function watchThread(): { longest(): number } {
  const worked = () => {
    const { user, system } = process.threadCpuUsage();
    return (user + system) / 1000;
  };
  let last = worked();
  let longest = 0;
  const timer = setInterval(() => {
    const now = worked();
    longest = Math.max(longest, now - last);
    last = now;
  }, 2);
  return {
    longest() {
      clearInterval(timer);
      return longest;
    },
  };
}
