/*
 * Checks the two ways in which a sending can fail: in `begin`, when the send itself is refused,
 * and in `carryOut`, when a chosen file is gone. Both tests build the core and the list by hand
 * with just the fields that their path reads, so a path that strays fails on a missing field.
 * Callbacks that mustn't be called are `expect.unreachable()`.
 */
import { setTimeout } from 'node:timers/promises';
import { expect, test } from 'vitest';
import type { ReceivedAsk } from '#shared/teammate/records/asks.ts';
import type { AgentCore, SendOrder } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { chosenSending } from './chosen-sending.ts';
import type { List } from './offered-lists.ts';

test('what can’t go fails before its list is written, and is open again', async () => {
  // `keep` takes 20 ms while `send` rejects at once, so the failure is handled while `begin` still
  // waits for its own write.
  const list = { value: { state: 'open' }, keep: () => setTimeout(20) } as unknown as List;
  const core = {
    ended: new AbortController().signal,
    sending: { send: () => Promise.reject(new AgentError('changed', 409)) },
  } as unknown as AgentCore;
  const line = () => expect.unreachable();
  await chosenSending(core, { line, tellFailure: line, attendTo: line, offerAnew: line }).begin(
    list,
    {} as SendOrder,
  );
  // `begin` sets "sending" before it waits for `keep`; set afterwards, it would overwrite the
  // "open" of the failure.
  expect(list.value.state).toBe('open');
});

test('what has moved since it was offered is looked for again', async () => {
  // With no files, `isLocked` needs no rules and `unchanged` throws `gone` before it reads
  // anything.
  const value = { state: 'open', requesterId: null, files: {} };
  const list = { value, keep: async () => {} } as unknown as List;
  const core = {
    ended: new AbortController().signal,
    person: { userId: 'ada' },
    search: { read: async () => null },
  } as unknown as AgentCore;
  const ask = { id: 'ask', requester: { userId: 'ben' }, target: { id: 'target' } } as ReceivedAsk;
  const told: string[] = [];
  const tellFailure = async (_: ReceivedAsk, error: unknown) =>
    void told.push(`failed: ${(error as AgentError).code}`);
  const offerAnew = (askId: string) => void told.push(`looks again for ${askId}`);
  const line = () => expect.unreachable();
  const { carryOut } = chosenSending(core, { line, tellFailure, attendTo: line, offerAnew });
  await carryOut(ask, list, { files: [{ ref: 'lease', sha256: '' }], mode: 'item' }, 'mac');
  // The order counts: the failure is told first, then the list is reopened, then the new look
  // begins.
  expect(told).toEqual(['failed: gone', 'looks again for ask']);
});
