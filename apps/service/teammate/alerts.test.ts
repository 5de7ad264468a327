// People are told of asks where they look, as each of them wants it.
import { expect, test } from 'vitest';
import { lineOf, playOnService, WORKSPACE } from './test-road.ts';

/**
 * Lets Ada ask Ben on a played service and checks what reaches him by bell and by mail. Sent mails
 * gather in `mails`, where the first test counts them while Ben is connected, gone, and then
 * without alerts. The second test follows two asks in the bell while one is cancelled.
 */
const mails: string[] = [];
playOnService({ sendMail: (to, text) => void mails.push(`${to}: ${text}`) });

test('who wants no word of an ask gets none, and a mail only while nothing of theirs is open', async () => {
  const [ada, ben] = [await lineOf('ada'), await lineOf('ben')];
  const asks = async () => {
    const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text: 'the lease' } as const;
    await ada.ask('POST /teammate/asks', {}, { body });
  };
  const bell = async (line = ben): Promise<number> => {
    const notices = await (await line.fetch('/notifications?limit=50')).json();
    return notices.filter(({ type }: { type: string }) => type === 'teammate_ask').length;
  };
  const mailed = () =>
    mails.filter((mail) => mail.startsWith('ben@lumivex.test: Ada Lindqvist has asked')).length;
  // A fixed pause, as there is nothing to poll for when no mail is expected.
  const isGone = () => new Promise((resolve) => setTimeout(resolve, 200));

  // Were Ben not yet connected, the first ask would already send a mail.
  await expect.poll(() => ben.connected).toBe(true);
  await asks();
  expect([await bell(), mailed()]).toEqual([1, 0]);
  ben.end();
  // He is there until the service has heard that he isn't.
  const isMailed = async () => {
    // Each poll asks once more, so the number of notices isn't known beforehand. That is why
    // `told` is counted afterwards.
    await asks();
    return mailed();
  };
  await expect.poll(isMailed).toBe(1);

  const later = await lineOf('ben');
  const told = await bell(later);
  await later.ask('PATCH /teammate/alerts', {}, { body: { askedMe: false, missedAskEmail: false } });
  later.end();
  await isGone();
  await asks();
  // The last ask has added neither a notice nor a mail.
  expect([await bell(await lineOf('ben')), mailed()]).toEqual([told, 1]);
});

test('the bell shows which asks still wait', async () => {
  const [ada, ben] = [await lineOf('ada'), await lineOf('ben')];
  const ids: string[] = [];
  for (const text of ['the lease', 'the offer']) {
    const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text } as const;
    ids.push((await ada.ask('POST /teammate/asks', {}, { body })).ask.id);
  }
  const waiting = async () => {
    const notices = (await (await ben.fetch('/notifications')).json()) as {
      resourceId: string;
      isRead: boolean;
    }[];
    return ids.filter((id) => notices.some(({ resourceId, isRead }) => resourceId === id && !isRead));
  };
  expect(await waiting()).toEqual(ids);
  await ada.ask('POST /teammate/asks/:ask/cancel', { ask: ids[0]! });
  // The cancelled ask no longer has an unread notice, though Ben never opened it.
  expect(await waiting()).toEqual([ids[1]]);
  for (const line of [ada, ben]) line.end();
});
