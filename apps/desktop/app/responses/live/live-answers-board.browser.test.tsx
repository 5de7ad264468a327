import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LiveAnswersBoard } from './live-answers-board.tsx';

test('a page is gone only once the service says so; until it answers, it is asked again', async () => {
  const findPage = vi.fn(async (): Promise<string | null> => null).mockRejectedValueOnce(new Error('500'));
  const target = { filePath: 'ada/Quiz.html', present: false, q: 0 };
  await render(<LiveAnswersBoard target={target} findPage={findPage} onClose={() => {}} />);
  await expect.element(page.getByText(/We keep trying/)).toBeVisible();
  await expect.element(page.getByText(/can’t be found/)).not.toBeInTheDocument();
  await expect.element(page.getByText(/can’t be found/), { timeout: 6000 }).toBeVisible();
});
