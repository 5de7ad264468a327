import { expect, test } from 'vitest';
import { type FollowedJob, followJob } from './follow-job.ts';

/** Each letter is an answer, "!" a failure and "." the end. What is written is what was waited and heard. */
async function play(
  answers: string,
  options: Partial<FollowedJob<string, string>> = {},
): Promise<[string, unknown]> {
  const told: string[] = [];
  const rest = [...answers];
  const end = await followJob<string, string>({
    everyMs: 5,
    ask: async () => {
      const next = rest.shift()!;
      if (next === '!') throw new Error(`no answer, ${rest.length} left`);
      return next;
    },
    hear(state) {
      told.push(state);
      return state === '.' ? 'ended' : undefined;
    },
    pause: async (ms) => void told.push(String(ms)),
    ...options,
  }).catch((failure: Error) => failure.message);
  return [told.join(' '), end];
}

test.each<[string, string, Partial<FollowedJob<string, string>>, string, unknown]>([
  ['at once, then in its pace', 'ab.', {}, 'a 5 b 5 .', 'ended'],
  ['a first wait of its own', 'a.', { firstMs: 1 }, '1 a 5 .', 'ended'],
  ['failures end nothing', 'a!!b.', {}, 'a 5 5 5 b 5 .', 'ended'],
  ['too many in a row do', 'a!b!!.', { mostMisses: 2 }, 'a 5 5 b 5 5', 'no answer, 1 left'],
  ['a failure may tell the end', 'a!b', { missed: () => 'gone' }, 'a 5', 'gone'],
  [
    'slower after failures',
    'a!b.',
    { everyMs: ({ looks, misses }) => looks + 10 * misses },
    'a 1 12 b 3 .',
    'ended',
  ],
  ['only so often', 'abcd.', { mostLooks: 2 }, 'a 5 b', undefined],
])('%s', async (_, answers, options, told, end) => {
  expect(await play(answers, options)).toEqual([told, end]);
});

test('nobody hears what comes once nobody waits, and no wait is sat out', async () => {
  const stop = new AbortController();
  const late = Promise.withResolvers<string>();
  const heard: string[] = [];
  const hear = (state: string) => void heard.push(state);
  const following = followJob({ ask: () => late.promise, hear, everyMs: 1, signal: stop.signal });
  stop.abort();
  late.resolve('late');
  expect(await following).toBeUndefined();

  const second = new AbortController();
  const pausing = followJob({ ask: async () => 'seen', hear, everyMs: 1e9, signal: second.signal });
  await Promise.resolve();
  setTimeout(() => second.abort());
  expect([await pausing, heard]).toEqual([undefined, ['seen']]);
});
