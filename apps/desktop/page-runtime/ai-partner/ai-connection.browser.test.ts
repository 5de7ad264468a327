/*
 * Checks that drawings may ask an AI only after the shell has sent a setting that allows it.
 */
import { expect, test } from 'vitest';
import { replaceHost } from '../core/frame/host-link.ts';
import { aiPartner } from '../core/neighbours/ai-partner.ts';
import { connection, installAiConnection } from './ai-connection.ts';

test('a drawing asks no AI before the shell has told that the person agrees', async () => {
  const setting = { enabled: true, ai: true, pagePath: 'a', locale: 'en', rows: {} };
  // Device calls are answered with an error, as where there is no AI on the computer; `connection`
  // settles all the same.
  const hear = replaceHost((channel, [call]) => {
    if (channel === 'ai-device:call') hear('ai-device:answer', [{ ...(call as object), error: 'none here' }]);
  });
  installAiConnection();
  await connection;
  // Asked before any setting has come.
  const mayAsk = [aiPartner.canAskDiagram()];
  for (const told of [{ mayAsk: false }, { mayAsk: true }]) {
    hear('ai-partner:configure', [{ ...setting, ...told }]);
    mayAsk.push(aiPartner.canAskDiagram());
  }
  expect(mayAsk).toEqual([false, false, true]);
});
