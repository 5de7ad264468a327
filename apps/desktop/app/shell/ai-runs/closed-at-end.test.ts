import { expect, test } from 'vitest';
import { closedAtEnd } from './closed-at-end.ts';

test('what was opened last is closed first, and hears how it ended, also when the work breaks off', async () => {
  const heard: string[] = [];
  const run = (end: () => string) =>
    closedAtEnd<string>(async (atEnd) => {
      atEnd((how) => heard.push(`page ${how}`));
      atEnd((how) => heard.push(`stream ${how}`));
      return end();
    });
  expect(await run(() => 'done')).toBe('done');
  const broken = run(() => {
    throw new Error('broken');
  });
  await expect(broken).rejects.toThrow('broken');
  expect(heard).toEqual(['stream done', 'page done', 'stream undefined', 'page undefined']);
});
