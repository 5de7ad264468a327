/*
 * Runs the queue with short timers in place of films, and reads from one shared list which of them
 * began and ended, and in which order.
 */
import { expect, test } from 'vitest';
import type { ExplainerFilm } from './explainer-film.ts';
import { FilmJobs } from './film-jobs.ts';

test('one film is made at a time, and one that waits can be stopped', async () => {
  const jobs = new FilmJobs();
  const made: string[] = [];
  const want = (film: string) =>
    jobs.begin('ada', async () => {
      made.push(`${film} begins`);
      await new Promise((resolve) => setTimeout(resolve, 5));
      made.push(`${film} ends`);
      return {} as ExplainerFilm;
    });
  const all = [want('first'), want('second'), want('third')];
  // The second still waits behind the first, so its work must never be called.
  jobs.cancel(all[1]!);
  await expect.poll(() => all.map(({ state }) => state)).toEqual(['done', 'cancelled', 'done']);
  expect(made).toEqual(['first', 'third'].flatMap((film) => [`${film} begins`, `${film} ends`]));
  // Cancelled by end before its turn: the list keeps the four entries of the first and third.
  want('late');
  await jobs.end();
  expect(made).toHaveLength(4);
});
