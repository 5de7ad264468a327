import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { flushEditorWriting } from '../reports/writing-flush.ts';
import { MotionNotes } from './motion-notes.tsx';

async function open(notes = 'Breathe.') {
  const onWrite = vi.fn<(text: string) => void>();
  const { getByRole, rerender, unmount } = await render(<MotionNotes notes={notes} onWrite={onWrite} />);
  const field = getByRole('textbox');
  await userEvent.click(field);
  await userEvent.keyboard('{End} Then ask.');
  const show = (next: string) => rerender(<MotionNotes notes={next} onWrite={onWrite} />);
  return { onWrite, unmount, show, field };
}

it('hands over notes that were typed a moment ago when the panel closes, and when the page is saved', async () => {
  const closed = await open();
  await closed.unmount();
  expect(closed.onWrite.mock.calls).toEqual([['Breathe. Then ask.']]);

  const saved = await open();
  void flushEditorWriting(() => {});
  expect(saved.onWrite.mock.calls).toEqual([['Breathe. Then ask.']]);
});

it('leaves alone what a colleague made of the notes since', async () => {
  const { onWrite, show, unmount, field } = await open();
  await expect.poll(() => onWrite.mock.calls.length, { timeout: 3000 }).toBe(1);
  await show('Breathe. Then ask.');
  await show('Breathe. Then ask twice.');
  await expect.element(field).toHaveValue('Breathe. Then ask twice.');
  await unmount();
  expect(onWrite).toHaveBeenCalledTimes(1);
});
