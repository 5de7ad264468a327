// From the press on the contractors' tasks to their list, in the staff's console, with very many of them. The reference opens
// the list of jobs, which are few.
import type { Page } from 'playwright-core';
import { startSampleService } from '../e2e/sample-service.ts';

/**
 * Fills a sample service with 25 × 200 = 5,000 tasks, then has one page switch between two lists,
 * round after round. Each switch is timed inside the page, and the middle time of each list is the
 * result.
 */
const JOBS = 25;
const TASKS = 200;
const ROUNDS = 7;

export const measures = [
  {
    name: `from the press on ${JOBS * TASKS} tasks to their list, ms`,
    async run() {
      const service = await startSampleService({ sendMail() {} });
      try {
        const page = await service.open('ada', '/sys-admin/contractors?view=applications');
        const post = async (route: string, body: object) =>
          (await service.ask(page, `/sys-admin/contractors/jobs${route}`, body)).json();
        const numbers = {
          deliverableCount: TASKS,
          payPerTaskCents: 1999,
          maxContractors: 1,
          completionDays: 14,
        };
        const jobs = Array.from({ length: JOBS }, (_, at) => ({ title: `Job ${at}`, ...numbers }));
        const jobIds = (await Promise.all(jobs.map((job) => post('', job)))).map(({ id }) => id);
        // Needs the ids of jobs that already exist, so it waits for all the posts above.
        await post('/assign-many', { jobIds, contractorId: 'ben', goal: '' });
        const [ours, reference]: number[][] = [[], []];
        for (let round = 0; round < ROUNDS; round++) {
          // Going through Jobs first makes each press on Tasks a change of view.
          reference!.push(await until(page, 'Jobs', JOBS));
          // The clock stops at the first 100 rows, not at all 5,000.
          ours!.push(await until(page, 'Tasks', 100));
        }
        return { ours: middle(ours!), reference: middle(reference!), aim: { under: 300 } };
      } finally {
        await service.end();
      }
    },
  },
];

/** From a press to the picture in which so many rows stand. */
async function until(page: Page, view: string, rows: number): Promise<number> {
  const door = `[aria-label="What is shown"] [aria-label="${view}"]`;
  // Waits before the clock starts, as the script below presses without checking that the door is
  // there.
  await page.locator(door).waitFor();
  // Timed in the page, so the way between test and browser doesn't count. It looks once right
  // after the press, then once a frame, without a limit.
  return page.evaluate(
    `new Promise((resolve) => {
      const began = performance.now();
      document.querySelector('${door}').click();
      const look = () =>
        document.querySelectorAll('[aria-label="${view.toLowerCase()}"] > li').length >= ${rows}
          ? resolve(performance.now() - began)
          : requestAnimationFrame(look);
      look();
    })`,
  );
}

/**
 * Sorts the given array in place. Of 7 times it takes index 3, so a single slow round hardly
 * matters.
 */
function middle(times: number[]): number {
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!;
}
