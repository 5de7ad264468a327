/*
 * Runs the chips in a real browser, where focus, keys and file inputs behave as they do for a
 * person. Rows are rendered with mocked handlers, pressed by their visible names, and judged by
 * which handler was called with what. The chips come from the real lists and pickers, so changed
 * wording or order shows up here too. One test renders nothing and checks the record of tried
 * kinds in localStorage.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import '../../core/kit/look.css';
import { ChatNextSteps, ChatStarters } from './chip-rows.tsx';
import { type ChatMode, ChatModeChoice, type ModeChoice, modeChoicesOf } from './mode-choice.tsx';
import { pickNextSteps } from './next-steps.ts';
import { STARTERS } from './starters.ts';
import { markTried, noteTried, readTried } from './tried.ts';

// Takes down what a test rendered, so that lookups across the whole document in the next test find
// only its own elements.
afterEach(() => cleanup());

/**
 * New mocks for each test, so that call counts start at zero.
 */
const handlers = () => ({ onSend: vi.fn(), onAttach: vi.fn(), onSave: vi.fn(), onResend: vi.fn() });

test('a starter sends its message, or goes along with the files that are picked, twice if need be', async () => {
  const on = handlers();
  const markTried = vi.fn();
  const { rerender } = await render(<ChatStarters chips={STARTERS} handlers={on} markTried={markTried} />);
  await page.getByRole('button', { name: 'Make a quiz' }).click();
  await page.getByRole('button', { name: 'Plan my week' }).click();
  expect(on.onSend.mock.calls.map(([text]) => text)).toEqual([
    expect.stringMatching(/^Make a quiz\. First ask me/),
    expect.stringMatching(/^Help me plan my week\./),
  ]);
  // Quiz was pressed as well, but only "plan" is noted at the press.
  expect(markTried.mock.calls).toEqual([['plan']]);

  // The input is hidden, so no role finds it.
  const picker = document.querySelector<HTMLInputElement>('input[type="file"]')!;
  expect(picker.accept.split(',')).toContain('.docx');
  // Keeps the real file dialog shut. The press still stores the message that will go along with
  // the files.
  const opened = vi.spyOn(picker, 'click').mockReturnValue();
  await page.getByRole('button', { name: 'Start from a file' }).click();
  expect(opened).toHaveBeenCalledOnce();
  // The chip is pressed once but files arrive twice: the input empties itself after each change,
  // and the stored message stays for the second round.
  for (const round of [1, 2]) {
    await userEvent.upload(picker, [new File(['a'], 'a.txt'), new File(['b'], 'b.txt')]);
    await vi.waitFor(() => expect(on.onAttach).toHaveBeenCalledTimes(round));
  }
  const [files, text] = on.onAttach.mock.calls[1]!;
  expect(files.map(({ name }: File) => name)).toEqual(['a.txt', 'b.txt']);
  expect(text).toMatch(/^Read what I have attached/);

  await rerender(<ChatStarters chips={STARTERS} handlers={{ ...on, disabled: true }} />);
  await expect.element(page.getByRole('button', { name: 'Make a quiz' })).toBeDisabled();
});

test('a suggested reply is sent as it stands', async () => {
  const on = handlers();
  const chips = pickNextSteps({ replies: ['When does it leave?'], unsavedFile: true });
  await render(<ChatNextSteps chips={chips} handlers={on} />);
  await page.getByRole('button', { name: 'When does it leave?' }).click();
  await page.getByRole('button', { name: 'Save to Files' }).click();
  // Comparing the whole list also proves that the save chip sent nothing.
  expect(on.onSend.mock.calls).toEqual([['When does it leave?']]);
  expect(on.onSave).toHaveBeenCalledOnce();
});

/**
 * "Write it with Vyr" comes first in the result although it is second here: the cowrite choice
 * leads, whatever the order of the replies.
 */
const CHOICES = modeChoicesOf(['Auto: build it', 'Write it with Vyr'])!;

/**
 * Keeps the picked mode as a parent must; with a fixed `picked`, the arrow keys would move the
 * focus but not the mark.
 */
function Choice({ onChoose }: { onChoose(choice: ModeChoice): void }) {
  const [picked, pick] = useState<ChatMode>('cowrite');
  return <ChatModeChoice choices={CHOICES} picked={picked} onPick={pick} onChoose={onChoose} />;
}

test('what a conversation has made counts as tried', () => {
  localStorage.removeItem('lx_chat_tried');
  const at = '2026-03-01T10:00:00.000Z';
  const made = (kind: 'page' | 'upload', messageId: string) =>
    ({ kind, messageId, fileKind: 'page', createdAt: at }) as ChatArtifact;
  // Only message "a" says that it made a presentation. So the page from "a" counts as slides, the
  // one from "b" as a page, and the upload stays an upload although it also belongs to "a".
  const messages = [{ id: 'a', createFlow: { outputType: 'presentation' } }] as ChatMessage[];
  markTried('plan', 5);
  noteTried({ messages, artifacts: [made('page', 'a'), made('page', 'b'), made('upload', 'a')] });
  const time = Date.parse(at);
  expect(readTried()).toEqual({ plan: 5, slides: time, page: time, upload: time });
});

test('arrow keys go round the choice, and Tab stops at it once', async () => {
  const onChoose = vi.fn();
  await render(<Choice onChoose={onChoose} />);
  const focused = () => document.activeElement?.textContent;
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Write it with Vyr');
  // From position 0 of 2, right goes to 1, down wraps round to 0, and up wraps back to 1. A letter
  // key moves nothing.
  for (const [key, text] of [
    ['ArrowRight', 'Auto: build it'],
    ['ArrowDown', 'Write it with Vyr'],
    ['ArrowUp', 'Auto: build it'],
    ['a', 'Auto: build it'],
  ]) {
    await userEvent.keyboard(`{${key}}`);
    // Focus and the mark for the picked choice must move together.
    expect([focused(), document.querySelector('[aria-current="true"]')?.textContent]).toEqual([text, text]);
  }
  await userEvent.keyboard('{Enter}');
  expect(onChoose.mock.calls).toEqual([[{ mode: 'build', text: 'Auto: build it' }]]);
  // The choice that isn't picked has a tabIndex of -1, so Tab leaves the row.
  await userEvent.keyboard('{Tab}');
  expect(focused()).not.toBe('Write it with Vyr');
});
