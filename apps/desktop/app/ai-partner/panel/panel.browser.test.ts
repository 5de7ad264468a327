import { createElement } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../core/window-events.ts';
import { setOpenedPage } from '../../editor/frame/page-opening.ts';
import { takeFrameReport } from '../../editor/reports/frame-reports.ts';
import { followPageState } from '../../editor/reports/page-state.ts';
import { injectAiPromptComment, isAiPromptRecordingEnabled } from '../prompts/recording.ts';
import { buildContextKey, classFirstExamples, joinServerSuffix } from '../prompts/suggestions.ts';
import { AIPanel } from './ai-panel.tsx';
import {
  applySuggestion,
  clearConversation,
  panelState,
  sendChatMessage,
  stopAnswer,
  unsentWords,
} from './conversation.ts';
import { elementForAI, readFreshOuterHTML, selectorOf } from './element-now.ts';
import { PanelMessageView } from './message-views.tsx';
import {
  computeDiff,
  extractHtmlFromResponse,
  extractMultiEditsFromResponse,
  summarizeAssistantContent,
} from './replies.ts';

const SELECTED = { cssSelector: 'p', tagName: 'P', attributes: {}, outerHTML: '<p>Old words</p>' };
let markup: string;
let asked: { context: { materialIds?: string[] } };
let say: (line: object) => void;
let hangUp: () => void;
const owner = {
  readFresh: async () => ({ outerHTML: markup }),
  onAIStatusChange: vi.fn(),
  applyHtml: vi.fn(async () => true),
  onApplyMultiEdits: vi.fn(),
  onAddLogEntry: vi.fn(),
};

beforeEach(() => {
  markup = SELECTED.outerHTML;
  vi.stubGlobal('fetch', async (_address: string, { body: sent }: RequestInit) => {
    if (sent) asked = JSON.parse(String(sent));
    const body = new ReadableStream({
      start(stream) {
        say = (line) => stream.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(line)}\n\n`));
        hangUp = () => stream.close();
      },
    });
    return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
  });
});
afterEach(() => {
  clearConversation();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});
const last = () => panelState.get().messages.at(-1)!;

async function ask(answer: string, isWhole = true, selected = [SELECTED]): Promise<void> {
  say = undefined as never;
  await sendChatMessage('Shorter', selected, owner);
  await expect.poll(() => typeof say).toBe('function');
  say({ type: 'chunk', text: answer });
  if (isWhole) say({ type: 'end' });
  hangUp();
  await expect.poll(() => panelState.get().isStreaming).toBe(false);
}

test('an answer lands when it is taken, and not over words that were typed meanwhile', async () => {
  await ask('Here: ```html\n<p>New</p>\n```');
  expect(last()).toMatchObject({ suggestedHtml: '<p>New</p>', error: null });
  expect(owner.applyHtml).not.toHaveBeenCalled();
  markup = '<p>Old words and mine</p>';
  await applySuggestion(last().id, owner);
  expect(owner.applyHtml).not.toHaveBeenCalled();
  expect(last().error).toBeTruthy();
  markup = '<p>Old <b>words</b></p>';
  await applySuggestion(last().id, owner);
  expect(owner.applyHtml).not.toHaveBeenCalled();
  markup = '<p data-x="1">Old words</p>';
  await applySuggestion(last().id, owner);
  expect(owner.applyHtml).toHaveBeenCalledWith('p', '<p>New</p>');
  expect(last().isApplied).toBe(true);
});

test('what is stopped while the element is still being read is never asked', async () => {
  say = undefined as never;
  let read = () => {};
  const readFresh = () => new Promise<typeof SELECTED>((done) => (read = () => done(SELECTED)));
  const sending = sendChatMessage('Shorter', [SELECTED], { ...owner, readFresh });
  await expect.poll(() => last()?.content).toBe('Shorter');
  stopAnswer();
  read();
  await sending;
  expect(panelState.get()).toMatchObject({ isStreaming: false, messages: [] });
  expect(unsentWords.get()).toBe('Shorter');
  expect(owner.onAddLogEntry).not.toHaveBeenCalled();
});

test('an answer that is stopped at the foot of the screen leaves Vyr free for the next request', async () => {
  say = undefined as never;
  await sendChatMessage('Shorter', [SELECTED], owner);
  await expect.poll(() => typeof say).toBe('function');
  say({ type: 'chunk', text: 'Two things' });
  await expect.poll(() => owner.onAIStatusChange.mock.lastCall?.[0]).toBe(true);
  sendWindowEvent(STOP_AI_EVENT);
  expect(owner.onAIStatusChange.mock.lastCall).toEqual([false, '']);
  expect(panelState.get()).toMatchObject({ isStreaming: false, messages: [{}, { content: 'Two things' }] });
});

test('what was said stays when the page gets another name or begins afresh, and not in another page', async () => {
  const asks = { onPageChange: vi.fn(), onWordsChange: vi.fn(), onClose: vi.fn() };
  const shown = { ...owner, ...asks, folderPath: null, hasOwnKeys: false, isRefused: () => false };
  const panel = (name: string, opening: number) =>
    createElement(AIPanel, { ...shown, filePath: `w/${name}.html`, opening });
  const screen = await render(panel('Plan', 1));
  await ask('Two things');
  const said = panelState.get().messages.length;
  await screen.rerender(panel('Plan B', 1));
  await screen.rerender(panel('Plan B', 2));
  expect(panelState.get().messages).toHaveLength(said);
  await screen.rerender(panel('Notes', 3));
  expect(panelState.get().messages).toEqual([]);
});

test('several elements change together, and not over words that were typed while the answer came', async () => {
  const two = [SELECTED, { ...SELECTED, cssSelector: 'h1' }];
  const answer = '[{"selector":"p","newHtml":"<p>New</p>"},{"selector":"h1","newHtml":"<h1>New</h1>"}]';
  const asking = ask(answer, true, two);
  await expect.poll(() => panelState.get().messages.length).toBe(2);
  markup = '<p>Old words and mine</p>';
  await asking;
  await expect.poll(() => last().error).toBeTruthy();
  expect(owner.onApplyMultiEdits).not.toHaveBeenCalled();
  await ask(answer, true, two);
  await expect.poll(() => last().isApplied).toBe(true);
  expect(owner.onApplyMultiEdits.mock.lastCall?.[0]).toHaveLength(2);
});

test('the panel is about the words that were selected before it was opened, however many', async () => {
  onTestFinished(followPageState());
  takeFrameReport('ai-target', { kind: 'text', label: 'five long years '.repeat(5), tag: 'p' });
  const asks = { onPageChange: vi.fn(), onWordsChange: vi.fn() };
  const shown = { filePath: 'w/Plan.html', folderPath: null, hasOwnKeys: false, isRefused: () => false };
  await render(createElement(AIPanel, { ...owner, ...asks, ...shown, onClose: vi.fn() }));
  const send = page.getByTestId('ai-panel').getByRole('button').last().element();
  expect(send.getBoundingClientRect().right).toBeLessThanOrEqual(window.innerWidth);
  await page.getByTestId('ai-panel-prompt').fill('In capitals');
  await userEvent.keyboard('{Enter}');
  expect(asks.onWordsChange).toHaveBeenCalledWith('In capitals');
  expect(asks.onPageChange).not.toHaveBeenCalled();
});

test('a pinned element comes before what is selected, and a folder is asked about where no page is open', async () => {
  onTestFinished(followPageState());
  takeFrameReport('ai-target', { kind: 'text', label: 'five years', tag: 'p' });
  const asks = { onPageChange: vi.fn(), onWordsChange: vi.fn(), onAIFolderWork: vi.fn(), onClose: vi.fn() };
  const shown = { folderPath: 'w/Fair', hasOwnKeys: false, isRefused: () => false, ...asks };
  const ask = async (words: string) => {
    await page.getByTestId('ai-panel-prompt').fill(words);
    await userEvent.keyboard('{Enter}');
  };
  const pinned = await render(
    createElement(AIPanel, { ...owner, ...shown, filePath: 'w/Plan.html', pinned: SELECTED }),
  );
  await ask('Shorter');
  await expect.poll(() => panelState.get().messages[1]?.about?.selector).toBe('p');
  expect(asks.onWordsChange).not.toHaveBeenCalled();
  await pinned.unmount();
  takeFrameReport('ai-target', null);
  await render(createElement(AIPanel, { ...owner, ...shown, filePath: null }));
  await ask('Friendlier');
  expect(asks.onAIFolderWork).toHaveBeenCalledWith('w/Fair', 'Friendlier');
});

test('what was asked of Vyr in the workspace, and what came of it, stands in the panel, the latest first', async () => {
  const activity = [
    { id: '1', type: 'user' as const, content: 'User request: A plan for the fair', timestamp: Date.now() },
    { id: '2', type: 'result' as const, content: 'Made “Fair”', timestamp: Date.now() },
  ];
  const shown = { filePath: null, folderPath: null, hasOwnKeys: false, isRefused: () => false, activity };
  const asks = { onPageChange: vi.fn(), onWordsChange: vi.fn(), onClose: vi.fn() };
  await render(createElement(AIPanel, { ...owner, ...asks, ...shown }));
  const lines = page.getByTestId('ai-activity').getByRole('listitem').elements();
  expect(lines.map((line) => line.firstElementChild!.textContent)).toEqual([
    'Made “Fair”',
    'A plan for the fair',
  ]);
});

test('an answer in words is there to its end, with its line breaks', async () => {
  const content = 'Two things are missing.\nThe date, and who signs.';
  const answer = { ...({ id: '1', role: 'assistant', content, timestamp: 0 } as const), streaming: false };
  const message = { ...answer, suggestedHtml: null, error: null };
  const { container } = await render(createElement(PanelMessageView, { message, onApply: vi.fn() }));
  expect(container.textContent.trim()).toBe(content);
});

test('files go along with a request, and one that can’t be had keeps nobody from asking', async () => {
  const takeMaterials = vi.fn(async () => ({ ids: ['m'], names: ['plan.txt'] }));
  void sendChatMessage('Shorter', [SELECTED], { ...owner, takeMaterials });
  await expect.poll(() => asked?.context.materialIds).toEqual(['m']);
  expect(owner.onAddLogEntry.mock.lastCall?.[0].content).toBe('Shorter\n📎 plan.txt');
  clearConversation();
  takeMaterials.mockRejectedValueOnce(new Error('offline'));
  void sendChatMessage('Shorter', [SELECTED], { ...owner, takeMaterials });
  await expect.poll(() => asked.context.materialIds).toBeUndefined();
});

test('what is stopped before it goes stands in the field again, with its files', async () => {
  const files = Promise.withResolvers<{ ids: string[]; names: string[] }>();
  const giveBackMaterials = vi.fn();
  const shown = {
    filePath: null,
    folderPath: null,
    hasOwnKeys: false,
    isRefused: () => false,
    pinned: SELECTED,
  };
  const asks = { onPageChange: vi.fn(), onWordsChange: vi.fn(), onClose: vi.fn() };
  const given = { takeMaterials: () => files.promise, giveBackMaterials };
  await render(createElement(AIPanel, { ...owner, ...asks, ...shown, ...given }));
  const field = page.getByTestId('ai-panel-prompt');
  await field.fill('Shorter');
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('');
  stopAnswer();
  await expect.element(field).toHaveValue('Shorter');
  expect(panelState.get().messages).toEqual([]);
  files.resolve({ ids: ['m'], names: ['plan.txt'] });
  await expect.poll(() => giveBackMaterials.mock.lastCall).toEqual([['m']]);
});

test('a request is about the page for which it was asked, and about no other', async () => {
  const opened = (name: string) => setOpenedPage({ filePath: `ws/${name}.html`, text: () => '' });
  onTestFinished(() => setOpenedPage(null));
  const files = Promise.withResolvers<{ ids: string[]; names: string[] }>();
  opened('Letter');
  const sending = sendChatMessage('Shorter', [SELECTED], { ...owner, takeMaterials: () => files.promise });
  clearConversation();
  opened('Contract');
  files.resolve({ ids: ['m'], names: ['plan.txt'] });
  await sending;
  expect([panelState.get().messages, owner.onAddLogEntry.mock.calls]).toEqual([[], []]);
  expect(currentNotices().toasts.at(-1)?.message).toContain('Letter');
});

test('an answer that broke off never lands', async () => {
  await ask('```html\n<p>New</p>\n```', false);
  expect(last().suggestedHtml).toBeNull();
  expect(last().error).toBeTruthy();
});

test('what was only seen in part can’t be replaced', async () => {
  const cut = `<p>${'x'.repeat(10_237)}`;
  expect(elementForAI(null, cut, 'P')).toMatchObject({ source: 'snapshot', blind: true });
  expect(elementForAI(null, cut.slice(1, -1).replace(/^/, '<'), 'P').blind).toBe(false);
  expect(elementForAI('<div>', '<div>x</div>', 'DIV').source).toBe('snapshot');
  expect(elementForAI('<img src="a">', 'x', 'IMG').source).toBe('fresh');
  expect(await readFreshOuterHTML(() => new Promise(() => {}), 'p', 10)).toBeNull();
  expect(selectorOf({ ...SELECTED, outerHTML: '<p data-lumivex-ele-id="a&quot;]">' })).toContain(
    'data-veskarune-id',
  );
});

test.each([
  ['```html\n<p>a</p>\n```', '<p>a</p>'],
  ['```\n<p>a</p>\n```', '<p>a</p>'],
  ['```\nprose\n```', null],
  ['<p>a</p>', '<p>a</p>'],
  ['I cannot.', null],
])('the markup in %j is %j', (reply, html) => expect(extractHtmlFromResponse(reply)).toBe(html));

test('lists of edits, differences and summaries', () => {
  const edits = '[{"selector":"a","newHtml":"x"},{"selector":"b"},{"selector":"c","newHtml":""}]';
  expect(extractMultiEditsFromResponse(edits)?.map(({ cssSelector }) => cssSelector)).toEqual(['a', 'c']);
  expect(extractMultiEditsFromResponse('[]')).toBeNull();
  const unreadable: string[] = [];
  for (const reply of ['No list at all', '[{"selector": "a", ]'])
    expect(extractMultiEditsFromResponse(reply, (message) => unreadable.push(message))).toBeNull();
  expect(unreadable).toHaveLength(1);
  const shown = (a: string, b: string) => computeDiff(a, b).map(({ type, content }) => type[0] + content);
  expect(shown('a\nb\nc', 'a\nx\nc')).toEqual(['ua', 'rb', 'ax', 'uc']);
  expect(shown('a\nb\nc\nd', 'b\nd\ne')).toEqual(['ra', 'ub', 'rc', 'ud', 'ae']);
  expect(summarizeAssistantContent('```html\n<p>\n```', false)).toBe('Generated HTML');
  expect(summarizeAssistantContent('Done. More.', false)).toBe('Done.');
});

test('a page carries its prompt once, as a comment that can’t end early', () => {
  const marked = injectAiPromptComment(
    '<html><head lang="a"><title>x</title></head></html>',
    'a --> <script> $&',
  );
  expect(marked).toMatch(/^<html><head lang="a">\n<!-- lumivex-ai-prompt: \{[^<>]*\} --><title>/);
  expect(marked).toContain('$&');
  expect(injectAiPromptComment(marked, 'again')).toBe(marked);
  expect(injectAiPromptComment('<header>x</header>', 'a')).toMatch(/^<!-- lumivex-ai-prompt/);
});

test('whether prompts are recorded is asked until somebody says so', async () => {
  const answers = [new Response('', { status: 500 }), Response.json({ promptRecording: false })];
  const asked = vi.fn(async () => answers.shift()!);
  vi.stubGlobal('fetch', asked);
  expect(await Promise.all([isAiPromptRecordingEnabled(), isAiPromptRecordingEnabled()])).toEqual([true, true]);
  expect([await isAiPromptRecordingEnabled(), await isAiPromptRecordingEnabled()]).toEqual([false, false]);
  expect(asked).toHaveBeenCalledTimes(2);
});

test('examples and continuations', () => {
  expect(buildContextKey('ai-panel', 'en', {})).toBe('');
  expect(buildContextKey('ai-panel', 'EN', { folderName: 'x'.repeat(200) })).toBe(
    `ai-panel|en||${'x'.repeat(120)}||`,
  );
  expect(classFirstExamples(['a', 'b'], ['1'])).toEqual(['a', '1', 'b']);
  expect([
    joinServerSuffix('Make', 'it'),
    joinServerSuffix('Make ', ' it '),
    joinServerSuffix('a,', 'b'),
  ]).toEqual([' it', 'it', 'b']);
});
