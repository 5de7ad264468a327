/*
 * Checks what `sendAsk` puts into the body of its request, and that it refuses an answer whose
 * targets weren't asked for. A mocked service stands between the two: each case names the owners
 * the answer will claim, and gets back the body that was sent. Text and reason go in with spaces
 * around them, so the expected bodies also prove the trimming.
 */
import { expect, test, vi } from 'vitest';
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import { sendAsk } from './asking.ts';
import type { AskInput } from './teammate-host.ts';

const ASKED = { workspaceId: 'ws', text: ' the lease ', reason: ' tax ' };

/** The service says that the ask went to `owners`. */
async function sent(input: Partial<AskInput>, ...owners: string[]) {
  const targets = owners.map((ownerId) => ({ id: ownerId, ownerId }));
  const ask = vi.fn(async (..._: unknown[]) => ({ ask: { id: 'a', targets } }));
  await sendAsk(ask as unknown as AskTeammate, { ...ASKED, ...input } as AskInput, 'pc', { warn() {} });
  const { body } = ask.mock.calls[0]![2] as { body: object };
  return body;
}

test('an ask carries what belongs to it, and went to whom it was for', async () => {
  const about = { workspaceId: 'ws', text: 'the lease', deviceId: 'pc' };
  const toBen = { scope: 'person', toUserId: 'ben' } as const;
  expect(await sent(toBen, 'ben')).toEqual({ ...about, ...toBen, reason: 'tax' });
  expect(await sent({ scope: 'self' }, 'ada')).toEqual({ ...about, scope: 'self' });
  // An empty list of people is left out of the body and limits nobody, so the answer may name
  // `ben`.
  expect(await sent({ scope: 'people', toUserIds: [] }, 'ben')).toEqual({
    ...about,
    scope: 'people',
    reason: 'tax',
  });
  expect(await sent({ scope: 'team' }, 'ben', 'chiara')).toMatchObject({ scope: 'team' });

  await expect(sent(toBen, 'chiara')).rejects.toMatchObject({ code: 'NOT_AN_ASK' });
  // One stranger among the targets is enough: `ben` was asked, `chiara` wasn't, and the whole
  // answer is refused.
  const toBoth = sent({ scope: 'people', toUserIds: ['ben', 'dana'] }, 'ben', 'chiara');
  await expect(toBoth).rejects.toMatchObject({ code: 'NOT_AN_ASK' });
});
