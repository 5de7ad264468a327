import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import {
  clearDraft,
  loadDrafts,
  moveDraft,
  persistDraft,
  readDraft,
} from '../../../drive/files/drafts/page-draft.ts';
import { type FrameTarget, setEditorFrame } from '../../../editor/frame/frame-target.ts';
import { closeOpenFile } from '../close-page.ts';
import { livePage } from '../live-page.ts';
import { handleOpenFilePath } from '../open-file-path.ts';
import { offerConflictDraft, settleKeptDraft } from './kept-draft.ts';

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

test('nobody is asked about words whose save was still on its way when the page was loaded again', async () => {
  const typed = withWords('We meet on Monday.');
  const readFile = vi.fn(async () => ({ success: true, content: typed }));
  readFile.mockResolvedValueOnce({ success: true, content: withWords('We meet.') });
  vi.stubGlobal('veskarune', { readFile });
  await loadDrafts();
  persistDraft(PATH, typed, withWords('We meet.'));
  const outcome = await settleKeptDraft(PATH, { content: withWords('We meet.') });
  expect([outcome, readDraft(PATH)]).toMatchObject([{ kind: 'restored', content: typed }, null]);
});

test.each([
  ['Restore my text', ['on Monday', { command: 'pressKeys', value: '\by at ten' }]],
  // There, the Backspace would take a letter that somebody else has written.
  ['Keep the file', [{ command: 'pressKeys', value: 'y at ten' }]],
])('what is typed before the question is seen stands in the text that was chosen: %s', async (name, keys) => {
  const content = withWords('We meet on Friday.');
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content, permissions: { write: true } }),
  });
  const sent: unknown[][] = [];
  const frame = Object.assign(document.createElement('iframe'), {
    send: (...message: unknown[]) => void sent.push(message),
    isReady: true,
  }) as unknown as FrameTarget;
  document.body.append(frame);
  setEditorFrame(frame);
  await render(<NoticeHost />);
  await handleOpenFilePath(PATH);
  persistDraft(PATH, withWords('We meet on Monday'), withWords('We meet.'));
  frame.focus();
  // Two saves have met the same conflict.
  const settled = Promise.all([offerConflictDraft(livePage()!), offerConflictDraft(livePage()!)]);
  const question = page.getByTestId('restore-draft');
  await expect.poll(() => question.query()?.contains(document.activeElement)).toBe(true);
  await userEvent.keyboard('{Backspace}y at teb{Backspace}n{Enter}');
  expect(sent.filter(([channel]) => channel === 'toolbar:action')).toEqual([]);
  await question.getByRole('button', { name }).click();
  await settled;
  const told = sent.filter(([channel]) => channel === 'set-content' || channel === 'toolbar:action');
  expect(
    told.map(([channel, what]) => (channel === 'set-content' ? /on \w+/.exec(String(what))?.[0] : what)),
  ).toEqual(keys);
  await closeOpenFile({ discard: true });
  setEditorFrame(null);
  frame.remove();
});

const withLines = (...lines: string[]) =>
  `<!DOCTYPE html><html><body>${lines.map((line, at) => `<p data-lumivex-ele-id="p${at}">${line}</p>`).join('')}</body></html>`;

test.each([
  ['Restore my text', 'while the page is open', 'on Monday'],
  ['Keep the file', 'while the page is open', 'on Friday'],
  ['Restore my text', 'when it opens again', 'on Monday'],
  ['Keep the file', 'when it opens again', 'on Friday'],
])(
  '“%s”, asked %s, is about the words that both have changed: all else of both stays',
  async (name, when, day) => {
    let content = withLines('We meet on Friday.', 'Bring chairs.', 'And six tents.');
    vi.stubGlobal('veskarune', {
      readFile: async () => ({ success: true, content, permissions: { write: true } }),
      writeFile: async (_path: string, text: string) => {
        content = text;
        return { success: true };
      },
    });
    await render(<NoticeHost />);
    await loadDrafts();
    const isOpen = when === 'while the page is open';
    if (isOpen) await handleOpenFilePath(PATH);
    const typed = withLines('We meet on Monday.', 'Bring chairs and tea.', 'And tents.');
    persistDraft(PATH, typed, withLines('We meet.', 'Bring chairs.', 'And tents.'));
    const settled = isOpen ? offerConflictDraft(livePage()!) : handleOpenFilePath(PATH);
    await page.getByTestId('restore-draft').getByRole('button', { name }).click();
    await settled;
    const both = withLines(`We meet ${day}.`, 'Bring chairs and tea.', 'And six tents.');
    expect(livePage()!.text()).toBe(both);
    await closeOpenFile();
    await expect.poll(() => [content, readDraft(PATH)]).toEqual([both, null]);
  },
);

test('of two drafts only one can be given back: the page opens with the words of both', async () => {
  let content = withLines('one', 'and', 'two');
  let writes = 0;
  vi.stubGlobal('veskarune', {
    readFile: async () => ({ success: true, content, permissions: { write: true } }),
    writeFile: async (_path: string, text: string) => {
      if (writes++ > 0) throw new Error('Failed to fetch');
      content = text;
      return { success: true };
    },
  });
  await render(<NoticeHost />);
  await loadDrafts();
  persistDraft(PATH, withLines('one', 'and', 'two there'), content);
  moveDraft(readDraft(PATH)!, { window: 'other' });
  persistDraft(PATH, withLines('one here', 'and', 'two'), content);
  const opening = handleOpenFilePath(PATH);
  for (const count of [0, 1]) {
    await page.getByTestId('restore-draft').getByRole('button', { name: 'Restore my text' }).click();
    await expect.poll(() => writes).toBeGreaterThan(count);
  }
  await opening;
  expect(
    livePage()!
      .text()
      .replace(/<[^>]*>/g, ' '),
  ).toMatch(/one here +and +two there/);
  await closeOpenFile({ discard: true });
});
