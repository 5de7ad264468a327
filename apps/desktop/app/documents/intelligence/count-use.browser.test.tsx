/*
 * Renders a component that does nothing but call the hook, moves it through a series of props, and
 * compares the recorded events in order.
 */
import { expect, it, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { trackEditorAi } from '../../core/analytics/editor-ai-census.ts';
import { useCountedLooks } from './count-use.ts';

// With `spy` the module keeps its own code and its calls are recorded.
vi.mock('../../core/analytics/editor-ai-census.ts', { spy: true });

function Page({ path, isOpen, issues }: { path: string; isOpen: boolean; issues: number }) {
  useCountedLooks(path, issues > 0, isOpen, { issues, ideas: 1 });
  return null;
}

it('counts the chip once for a page, and each opening with what was found by then', async () => {
  const { rerender, unmount } = await render(<Page path="a" isOpen={false} issues={0} />);
  await rerender(<Page path="a" isOpen={false} issues={2} />);
  await rerender(<Page path="a" isOpen issues={3} />);
  // Neither the fall to 0 issues while open nor the chip's return on the same page adds an event.
  await rerender(<Page path="a" isOpen issues={0} />);
  await rerender(<Page path="a" isOpen={false} issues={4} />);
  // Page and opening change in one render; the chip's effect stands first in the hook, so its
  // event comes first.
  await rerender(<Page path="b" isOpen issues={4} />);
  await unmount();
  const told = vi.mocked(trackEditorAi).mock.calls.map(([{ action, issues }]) => [action, issues]);
  const [open, close] = [(issues: number) => ['sheet_opened', issues], ['sheet_closed', undefined]];
  expect(told).toEqual([['chip_shown', undefined], open(3), close, ['chip_shown', undefined], open(4), close]);
});
