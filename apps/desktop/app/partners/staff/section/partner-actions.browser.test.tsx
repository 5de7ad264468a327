import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { PartnerActions } from './partner-actions.tsx';

test('whoever would lose something isn’t touched before staff have confirmed it', async () => {
  const done: string[] = [];
  const act = async (action: string) => void done.push(action);
  await render(
    <I18nProvider>
      <PartnerActions name="Chiara" status="APPROVED" act={act} onDone={() => {}} />
      <NoticeHost />
    </I18nProvider>,
  );
  await page.getByRole('button', { name: 'Suspend Chiara' }).click();
  const question = page.getByRole('dialog');
  await expect.element(question).toBeVisible();
  expect(done).toEqual([]);
  await question.getByRole('button', { name: 'Suspend' }).click();
  await expect.poll(() => done).toEqual(['suspend']);
});
