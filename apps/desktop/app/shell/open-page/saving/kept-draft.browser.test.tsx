import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { clearDraft, loadDrafts, persistDraft, readDraft } from '../../../drive/files/drafts/page-draft.ts';
import { settleKeptDraft } from './kept-draft.ts';

const PATH = 'ws/plan.html';
const withWords = (words: string) => `<!DOCTYPE html><html><body><p id="a">${words}</p></body></html>`;

afterEach(() => {
  clearDraft(PATH);
  vi.unstubAllGlobals();
});

test('where only one of two texts can stand, no key that is pressed as the question comes chooses it', async () => {
  const content = withWords('We meet on Friday.');
  vi.stubGlobal('veskarune', { readFile: async () => ({ success: true, content }) });
  await render(<NoticeHost />);
  await loadDrafts();
  persistDraft(PATH, withWords('We meet on Monday.'), withWords('We meet.'));
  const outcome = settleKeptDraft(PATH, { content });
  const question = page.getByTestId('restore-draft');
  await expect.element(question).toBeVisible();
  await expect.poll(() => question.element().contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('so on{Enter}');
  expect([question.query() !== null, readDraft(PATH)?.content]).toEqual([
    true,
    withWords('We meet on Monday.'),
  ]);
  await question.getByRole('button').first().click();
  expect((await outcome)?.kind).toBe('discarded');
});
