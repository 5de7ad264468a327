/*
 * Plays a talk of one message, and then of three, against the scripted reply, with a tool that
 * notes its inputs, to show that nothing is made until the person has answered the question.
 */
import { expect, test } from 'vitest';
import type { DeviceTurn } from '#shared/chat/device-turn.ts';
import { scriptedReply } from './scripted-reply.ts';

test('who wants to be asked first is asked, and then gets what they wanted', async () => {
  const made: Record<string, unknown>[] = [];
  const reply = (...said: string[]) => {
    const history = said.map((content, at) => ({ role: at % 2 ? 'assistant' : 'user', content }));
    return scriptedReply(
      { history, making: '', vars: {}, tools: [] } as unknown as DeviceTurn,
      async (_, input) => {
        made.push(input);
        return 'Handed over';
      },
    );
  };
  const wish = 'Make a form. First ask me what I want to know. Then make it short.';
  const { text } = await reply(wish);
  expect([text, made]).toEqual(['Gladly. Tell me first what you want to know.', []]);
  // The type comes from the first message and the title from the last.
  await reply(wish, text, 'Who comes, for our summer party');
  expect(made).toMatchObject([{ type: 'webpage', title: 'Summer party' }]);
});
