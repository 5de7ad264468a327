// People are told of asks where they look, as each of them wants it.
import { expect, test } from 'vitest';
import { lineOf, playOnService, WORKSPACE } from './test-road.ts';

const mails: string[] = [];
playOnService({ sendMail: (to, text) => void mails.push(`${to}: ${text}`) });

test('who wants no word of an ask gets none, and a mail only while no device of theirs is there', async () => {
  const [ada, ben] = [await lineOf('ada'), await lineOf('ben')];
  const asks = async () => {
    const body = { workspaceId: WORKSPACE, scope: 'person', toUserId: 'ben', text: 'the lease' } as const;
    await ada.ask('POST /teammate/asks', {}, { body });
  };
  const bell = async (): Promise<string[]> => {
    const notices = await (await ben.fetch('/notifications?limit=9')).json();
    return notices.map(({ type }: { type: string }) => type).filter((type: string) => type === 'teammate_ask');
  };
  await asks();
  expect(await bell()).toHaveLength(1);
  expect(mails.filter((mail) => mail.startsWith('ben@lumivex.test: Ada Lindqvist has asked'))).toHaveLength(1);
  await ben.ask('PATCH /teammate/alerts', {}, { body: { askedMe: false, missedAskEmail: false } });
  await asks();
  expect([await bell(), mails]).toMatchObject([{ length: 1 }, { length: 1 }]);
});
