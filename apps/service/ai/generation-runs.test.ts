import { expect, test } from 'vitest';
import type { AiRequest } from '#shared/service/generation.ts';
import { GenerationRuns } from './generation-runs.ts';

test('the staff count all runs, also those whose words are gone; a person sees the newest', () => {
  const runs = new GenerationRuns();
  for (let index = 0; index < 60; index++) {
    const messages = [{ role: 'user', content: 'Plan a fair' }];
    const asked = { callId: 'chat.file-create', messages, context: { filePath: `ws/${index}/index.html` } };
    runs.askedBy('ada', asked as AiRequest);
    const progress = runs.begin(asked as AiRequest, () => {});
    progress.writes('<p>The fair</p>');
    progress.ended('done');
  }
  const all = runs.all();
  const call = { callId: 'chat.file-create', tokensIn: 3, tokensOut: 4 };
  expect(all).toHaveLength(60);
  expect(all.every(({ endedAt, owner }) => endedAt && owner === 'ada')).toBe(true);
  expect([all[0], all[59]]).toMatchObject([{ call, reply: '<p>The fair</p>' }, { call }]);
  expect(all[59]).not.toHaveProperty('reply');
  expect(JSON.stringify(all[59])).not.toContain('Plan a fair');
  expect(runs.list('ada')).toHaveLength(50);
});

test('one that is still written can be stopped however many have begun since', () => {
  const runs = new GenerationRuns();
  const stopped: string[] = [];
  for (let index = 0; index < 60; index++) {
    const asked = { callId: 'chat.file-create', messages: [], context: { filePath: `ws/${index}.html` } };
    runs.begin(asked as unknown as AiRequest, () => stopped.push(asked.context.filePath));
  }
  const { run } = runs.all().find((one) => one.run.filePath === 'ws/2.html')!;
  expect(runs.kill(run.id)).toEqual({ killed: true, priorStatus: 'RUNNING' });
  expect(stopped).toEqual(['ws/2.html']);
});
