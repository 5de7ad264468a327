import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DraftStep } from './draft-step.tsx';

afterEach(() => {
  vi.unstubAllGlobals();
  sessionStorage.clear();
});

test('a plan that could not be sent stays on the screen, and can be sent again', async () => {
  const sent = vi.fn(async () => Response.json({ message: 'Bad Request' }, { status: 400 }));
  vi.stubGlobal('fetch', sent);
  const onAnswered = vi.fn();
  const sections = [{ heading: 'First', items: [] }];
  const pages = [{ path: 'w/index.html', title: 'Fair', sections }];
  const draft = { pages, upcoming: [], complete: true };
  const screen = await render(<DraftStep folderPath="w" draft={draft} onAnswered={onAnswered} />);
  await screen.getByTestId('draft-confirm').click();
  await vi.waitFor(() => expect(sent).toHaveBeenCalled());
  await expect.element(screen.getByTestId('draft-confirm')).not.toHaveAttribute('aria-busy', 'true');
  expect(onAnswered).not.toHaveBeenCalled();
  sent.mockImplementation(async () => Response.json({ success: true }));
  await screen.getByTestId('draft-confirm').click();
  await vi.waitFor(() => expect(onAnswered).toHaveBeenCalled());
});

test('what was put right in a plan is there again when the stream is, unless the plan is another one', async () => {
  const planOf = (heading: string) => {
    const pages = ['index', 'more'].map((name) => ({
      path: `w/${name}.html`,
      title: name,
      sections: [{ heading: name === 'index' ? heading : 'Stalls', items: [] }],
    }));
    return { pages, upcoming: [], complete: true };
  };
  const show = (heading: string) =>
    render(<DraftStep folderPath="w" draft={planOf(heading)} onAnswered={() => {}} />);
  const first = await show('First');
  await first.getByTestId('draft-add').click();
  await userEvent.keyboard('For the tired');
  await first.unmount();
  const again = await show('First');
  await expect.element(again.getByText('For the tired')).toBeVisible();
  await again.unmount();
  const other = await show('Another');
  await expect.element(other.getByText('Another')).toBeVisible();
  expect(other.getByText('For the tired').query()).toBeNull();
});
