import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { DraftStep } from './draft-step.tsx';

afterEach(() => vi.unstubAllGlobals());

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
