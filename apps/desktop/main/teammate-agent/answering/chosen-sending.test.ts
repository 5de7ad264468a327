import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { AgentCore, SendOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { chosenSending } from './chosen-sending.ts';
import type { List } from './offered-lists.ts';

test('what can’t go fails before its list is written, and is open again', async () => {
  const list = { value: { state: 'open' }, keep: () => setTimeout(20) } as unknown as List;
  const core = {
    ended: new AbortController().signal,
    sending: { send: () => Promise.reject(new AgentError('changed', 409)) },
  } as unknown as AgentCore;
  const line = () => expect.unreachable();
  await chosenSending(core, { line, tellFailure: line, attendTo: line }).begin(list, {} as SendOrder);
  expect(list.value.state).toBe('open');
});
