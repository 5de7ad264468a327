import { expect, test } from 'vitest';
import type { ExplainerFilm } from './explainer-film.ts';
import { FilmJobs } from './film-jobs.ts';

test('one film is made at a time, and whoever wants many doesn’t hold up the others', async () => {
  const jobs = new FilmJobs();
  const made: string[] = [];
  const want = (id: string, film: string, isGuest = false) =>
    jobs.begin({ id, isGuest }, async () => {
      made.push(`${film} begins`);
      await new Promise((resolve) => setTimeout(resolve, 5));
      made.push(`${film} ends`);
      return {} as ExplainerFilm;
    });
  const all = [want('g1', 'first', true), want('g2', 'second', true), want('g3', 'third', true)];
  all.push(want('ada', 'hers'));
  jobs.cancel(all[1]!);
  await expect.poll(() => all.map(({ state }) => state)).toEqual(['done', 'cancelled', 'done', 'done']);
  const order = ['first', 'hers', 'third'];
  expect(made).toEqual(order.flatMap((film) => [`${film} begins`, `${film} ends`]));
  want('ada', 'late');
  await jobs.end();
  expect(made).toHaveLength(6);
});
