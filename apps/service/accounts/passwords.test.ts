/*
 * Measures how long checking passwords holds up the event loop: a timer notes its longest gap
 * while one right and twenty wrong passwords are checked at once.
 */
import { expect, test } from 'vitest';
import { hashOf, passwordFits } from './passwords.ts';
import type { Person } from './people.ts';

const person = async (password: string): Promise<Person> => ({
  id: 'mira',
  displayName: 'Mira',
  email: null,
  password: await hashOf(password),
});

test('whatever somebody gives as a password, and however often at once, others are answered meanwhile', async () => {
  // With 400,001 characters it is over `MOST_COMPOSED`, so it is hashed as typed; putting that
  // many alternating marks in order would block the thread.
  const accents = `a${'\u0301\u0316'.repeat(200_000)}`;
  let longest = 0;
  let last = performance.now();
  const answers = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  const mira = await person(accents);
  const tries = Array.from({ length: 20 }, () => passwordFits(mira, 'something else'));
  expect(await Promise.all([passwordFits(mira, accents), ...tries])).toEqual([true, ...tries.map(() => false)]);
  clearInterval(answers);
  expect(longest).toBeLessThan(1000);
});
