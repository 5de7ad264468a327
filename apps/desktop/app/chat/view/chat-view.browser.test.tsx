// The screen of the chat: what is sent and what comes back, the menu of a conversation, and a list that stays at its end.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ChatEvent, ChatSendBody } from '#shared/chat/chat-events.ts';
import type { ChatMessage } from '#shared/chat/chat-thread.ts';
import { setDeviceRoutes } from '../../core/ai/ai-routing.ts';
import { requestChatPrefill } from '../../core/chat-prefill.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { chatApi } from '../client/chat-api.ts';
import { targetOf } from '../client/targets.ts';
import { chat, enterWorkspace, newConversation, openThread, threadKey } from '../store/chat-store.ts';
import { changeDraft, draftOf, type HeldAttachment } from '../store/drafts.ts';
import { forgetChats } from '../store/forget-chats.ts';
import { flowOf } from '../video/flow-state.ts';
import { ChatView, type ChatViewProps } from './chat-view.tsx';
import { sayAgain, say as sayText } from './say.ts';
import '../../core/kit/look.css';

const now = () => new Date().toISOString();
const thread = (id: string, title = id) => ({ id, title, pinned: false, lastMessageAt: now() });
/**
 * A complete message without extras. Tests spread it and override what matters to them, such as
 * `status` or `createFlow`.
 */
const message = (id: string, role: 'user' | 'assistant', content: string): ChatMessage => ({
  id,
  role,
  content,
  status: 'complete',
  createdAt: now(),
  createFlow: null,
  replyTo: null,
  replies: [],
  errorCode: null,
});

/**
 * Shared by all tests, so its mocks are the same functions throughout. `satisfies` checks the
 * object against the props but keeps the mock types, which lets tests read
 * `props.onStartCreate.mock`. `onGoThread` leads to the real store: an empty id begins a new
 * conversation.
 */
const props = {
  workspace: { id: 'w', slug: 'w' },
  kinds: [],
  makes: [],
  cowriteDeps: { current: null },
  onOpenPage: vi.fn(),
  onMade: vi.fn(),
  onNeedAccount: vi.fn(),
  onStartCreate: vi.fn(),
  onGoThread: vi.fn((id: string) => (id ? void openThread(id) : newConversation())),
  placeOf: () => '',
  films: { useFolders: () => [], saveFirst: async () => true, folderBeside: () => 'w', onMade() {} },
} satisfies ChatViewProps;

/**
 * The bodies handed to `send` through the default mock, in order. A test that replaces `send` for
 * one call bypasses this list.
 */
let asked: ChatSendBody[];
/** What the service answers to the next message. */
let answer: (hear: (event: ChatEvent) => void, body: ChatSendBody) => void;

// The spies are in place before `enterWorkspace`, so that what it loads comes from them.
// `forgetChats` comes first because the store lives in a module and would carry conversations from
// one test into the next.
beforeEach(async () => {
  await page.viewport(1200, 700);
  asked = [];
  vi.spyOn(chatApi, 'listThreads').mockResolvedValue([thread('old', 'An older one')]);
  // Opening a conversation fails by default; tests that open one put their own answer here.
  vi.spyOn(chatApi, 'openThread').mockRejectedValue(new ApiError(404, 'Not Found'));
  // `answer` is looked up when a message is sent, so a test can exchange it between two messages.
  // As this function is async, an error thrown in `answer` becomes a rejected promise, like a
  // failed request. The body is noted before that, so failed attempts count in `asked`, too.
  vi.spyOn(chatApi, 'send').mockImplementation(async (body, hear) => {
    asked.push(body);
    answer(hear, body);
  });
  // By default the service starts conversation `t` and finishes in the same call. That is why
  // tests find the draft and the target under `t` after the first message.
  answer = (hear, { content }) => {
    hear({ type: 'start', thread: thread('t'), message: message('m', 'user', content), turnId: 'r' });
    hear({ type: 'done', message: message('r', 'assistant', 'At nine.') });
  };
  forgetChats();
  await enterWorkspace('w');
  await render(
    <div style={{ display: 'flex', flexDirection: 'column', height: 700 }}>
      <ChatView {...props} />
    </div>,
  );
});
// Clears the recorded calls, which would otherwise add up in the shared `props` and spoil the
// checks that something was called once or not at all.
afterEach(() => vi.clearAllMocks());

const field = () => page.getByTestId('chat-field');
/** Once it is there. */
const found = async (locator: Locator) => {
  await expect.element(locator).toBeVisible();
  return locator.element();
};
const say = async (text: string) => {
  await field().fill(text);
  await userEvent.keyboard('{Enter}');
};

test('a first message that fails keeps where it builds; the next one takes it along, and the conversation remembers it', async () => {
  // The target is set on the draft of a conversation that has no id yet. It has to survive the
  // failure there, and then move to the id that the service gives.
  changeDraft(threadKey(), { target: { folderPath: 'w/Fair', kind: 'doc' }, entry: 'menu' });
  answer = () => {
    throw new ApiError(500, 'Not now');
  };
  await say('When?');
  // A failed send puts the words back in the field, so the second attempt below is just the Enter
  // key.
  await expect.poll(() => draftOf(threadKey())).toMatchObject({ text: 'When?', target: { kind: 'doc' } });
  answer = (hear, { content }) => {
    hear({ type: 'start', thread: thread('t'), message: message('m', 'user', content), turnId: 'r' });
    const createFlow = { request: 'A plan', outputType: 'doc', source: 'new', title: 'Plan' } as const;
    hear({ type: 'done', message: { ...message('r', 'assistant', 'On it.'), createFlow } });
  };
  await userEvent.keyboard('{Enter}');
  await found(page.getByText('On it.').first());
  // Both attempts name the same target. The folder is sent relative to the workspace: `w/Fair`
  // goes out as `Fair`, while the store keeps the full path, as the next check shows.
  expect(asked.map(({ target }) => target)).toEqual([0, 1].map(() => ({ folder: 'Fair', kind: 'doc' })));
  await expect.poll(() => targetOf('t')).toEqual({ folderPath: 'w/Fair', kind: 'doc' });
  expect(draftOf('t')).toMatchObject({ text: '', target: null, entry: '' });
  // Reads the last call through optional access, so polling goes on quietly while there has been
  // none.
  await expect
    .poll(() => props.onStartCreate.mock.lastCall?.[0])
    .toMatchObject({ threadId: 't', title: 'Plan' });
});

// Three hindrances one after the other: no connection, a file that is still uploading, and a guest
// who has used up what is free to them. Each is removed before the next, so that one alone is at
// work each time.
test('words that can’t be sent now wait in the field', async () => {
  // No model on the device is ready either, so being offline leaves nothing that could answer.
  setDeviceRoutes({ manifest: { calls: {} }, deviceModelReady: false });
  const offline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  requestChatPrefill('What changed?', Date.now(), { send: true });
  await expect.poll(() => draftOf(threadKey()).text).toBe('What changed?');
  offline.mockRestore();

  const file: HeldAttachment = { key: 'f', name: 'Plan.pdf', state: 'uploading', progress: 0 };
  // The text is emptied first; otherwise the check below would pass on what the offline case left
  // behind.
  changeDraft(threadKey(), { text: '', attachments: [file] });
  await sayText({ slug: 'w', onNeedAccount: vi.fn(), onHandoff: vi.fn() }, 'What changed?');
  expect(draftOf(threadKey()).text).toBe('What changed?');
  // With the unfinished upload still there, the next message would be held back for that reason
  // instead.
  changeDraft(threadKey(), { attachments: [] });

  chat.update((one) => ({ ...one, guestDone: true }));
  requestChatPrefill('And now?', Date.now(), { send: true });
  await expect.poll(() => props.onNeedAccount.mock.calls.length).toBe(1);
  // New words are added on a line of their own beneath those already waiting, and don't replace
  // them.
  await expect.poll(() => draftOf(threadKey()).text).toBe('What changed?\nAnd now?');
  expect(asked).toEqual([]);
});

// The request is sent as a message of its own, while the half-written one moves with its file to
// conversation `t`.
test('what another part of the app asks leaves the message alone that the person is writing', async () => {
  const contract = { key: 'k', name: 'contract.pdf', state: 'ready', progress: 1, materialId: 'c' } as const;
  changeDraft(threadKey(), { text: 'May I leave', attachments: [contract] });
  requestChatPrefill('A poster for the fair', Date.now(), { send: true });
  await found(page.getByText('At nine.').first());
  expect(asked).toHaveLength(1);
  expect(asked[0]).toMatchObject({ content: 'A poster for the fair', attachments: [] });
  // The waiting file has a `materialId`, so this would fail if the draft's materials slipped into
  // the request.
  expect(asked[0]).not.toHaveProperty('materialIds');
  expect(draftOf('t')).toMatchObject({ text: 'May I leave', attachments: [contract] });
});

// The new draft has text, a file and a reply, three things that could leak into the repeated
// message. Afterwards all three must still be in the draft.
test('what is said again takes nothing of the next message along', async () => {
  await say('When?');
  await expect.poll(() => asked.length).toBe(1);
  await found(page.getByText('At nine.').first());
  const contract = { key: 'k', name: 'contract.pdf', state: 'ready', progress: 1 } as const;
  const replyTo = { id: 'm', role: 'user', excerpt: 'When?' } as never;
  changeDraft('t', { text: 'What about', attachments: [contract], replyTo });
  const host = { slug: 'w', onNeedAccount: vi.fn(), onHandoff: vi.fn() };
  await sayAgain(host);
  expect(asked.at(-1)).toMatchObject({ content: 'When?' });
  // Looks for an object after `replyTo`, so a body that has null there, or no such field, passes.
  expect(JSON.stringify(asked.at(-1))).not.toContain('replyTo":{');
  expect(draftOf('t')).toMatchObject({ text: 'What about', attachments: [contract], replyTo });
});

// The flag belongs to the draft of the first message. Saying it again has to take `help` from what
// was sent, not from the field.
test('a question about the program is one, too, when it is asked again', async () => {
  changeDraft(threadKey(), { help: true });
  await say('Where is my page?');
  await found(page.getByText('At nine.').first());
  await sayAgain({ slug: 'w', onNeedAccount: vi.fn(), onHandoff: vi.fn() });
  expect(asked.map(({ intent }) => intent)).toEqual(['help', 'help']);
});

// The third argument of `sayText` goes out as `accept`, and the repetition must carry the same
// value without being given it.
test('who has chosen how something is written needn’t choose again when that is said again', async () => {
  const host = { slug: 'w', onNeedAccount: vi.fn(), onHandoff: vi.fn() };
  await sayText(host, 'Auto', 'build');
  await sayAgain(host);
  expect(asked.map(({ content, accept }) => [content, accept])).toEqual([
    ['Auto', 'build'],
    ['Auto', 'build'],
  ]);
});

test('a menu at the bottom of the window stays inside it', async () => {
  const row = await found(page.getByRole('button', { name: 'An older one', exact: true }));
  // Opened 10 pixels above the bottom of a window 700 high. The menu may begin at 550 at most, so
  // it has to move up, while its left edge stays at the pointer's 40.
  row.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, clientX: 40, clientY: 690 }));
  // Where it is laid out: it grows as it opens.
  const menu = (await found(page.getByRole('menu'))) as HTMLElement;
  expect([menu.offsetTop <= 550, menu.offsetLeft]).toEqual([true, 40]);
  await page.getByRole('menuitem', { name: 'Rename' }).click();
  // The spy is set after the menu item is clicked but before Enter, the key that saves the new
  // name.
  const rename = vi.spyOn(chatApi, 'updateThread').mockResolvedValue(thread('old', 'Boats'));
  await userEvent.keyboard('Boats{Enter}');
  await found(page.getByRole('button', { name: 'Boats', exact: true }));
  expect(rename).toHaveBeenCalledWith('old', { title: 'Boats' });
});

test('the end stays in view while an answer grows, until the person scrolls up', async () => {
  let tell!: (event: ChatEvent) => void;
  // `send` stays pending until `resolve` is called, so the answer counts as still growing. `tell`
  // lets the test feed it events from outside meanwhile.
  const { promise, resolve } = Promise.withResolvers<void>();
  vi.mocked(chatApi.send).mockImplementationOnce((_, hear) => {
    tell = hear;
    return promise;
  });
  await say('Tell me more');
  tell({ type: 'start', thread: thread('t'), message: message('m', 'user', 'Tell me more'), turnId: 'r' });
  const list = await found(page.getByTestId('chat-scroll'));
  // How many pixels lie below the visible part; 0 means the list is at its very end.
  const toEnd = () => list.scrollHeight - list.clientHeight - list.scrollTop;
  const more = (n: number) => tell({ type: 'delta', text: `Line\n\n`.repeat(n) });
  more(60);
  // Waits for both: enough text that the list can scroll, and a position within 2 pixels of the
  // end, which leaves room for rounding.
  await expect.poll(() => list.scrollHeight > 1200 && toEnd() < 2).toBe(true);
  list.scrollTop -= 300;
  // Gives the browser a frame to send the scroll event, so the list knows that the person has
  // moved away before more text comes.
  await new Promise(requestAnimationFrame);
  const { scrollTop } = list;
  more(20);
  // The 300 pixels scrolled up and the 20 new paragraphs together put the end more than 600 away.
  // If the list still followed, this would stay near 0.
  await expect.poll(toEnd).toBeGreaterThan(600);
  expect(Math.abs(list.scrollTop - scrollTop)).toBeLessThan(2);
  resolve();
});

// The text becomes the brief of the film and isn't sent as a message. A page of the workspace is
// ready at once, as there is nothing to upload.
test('pages that another part of the app wants a film of begin one in a conversation of its own', async () => {
  requestChatPrefill('For the parents', Date.now(), {
    video: { paths: ['w/Fair.html'], folderPath: 'w/Films' },
  });
  await found(page.getByTestId('video-flow'));
  expect(flowOf(threadKey())).toMatchObject({
    step: 'sources',
    brief: 'For the parents',
    folderPath: 'w/Films',
    sources: [{ path: 'w/Fair.html', status: 'ready' }],
  });
});

test('a reply that is written elsewhere is waited for, can be stopped, and shows by itself', async () => {
  const said = message('m', 'user', 'When?');
  const reply = { ...message('r', 'assistant', ''), status: 'streaming' } as const;
  const opened = (last: ChatMessage) => ({ thread: thread('old'), messages: [said, last], artifacts: [] });
  // The service reports the reply as still streaming, although this window hasn't sent anything:
  // there are no events to listen to, so its end has to be learned by reading the conversation
  // again.
  vi.mocked(chatApi.openThread).mockResolvedValue(opened(reply));
  await openThread('old');
  await found(page.getByText('Writing …'));
  // The finished reply is put in place before the stop is confirmed, so a reading after that finds
  // it.
  const stop = vi.spyOn(chatApi, 'stop').mockImplementation(async () => {
    vi.mocked(chatApi.openThread).mockResolvedValue(opened(message('r', 'assistant', 'At nine.')));
    return { stopped: true };
  });
  await say('And where?');
  // While a reply is being written, Enter sends nothing and the words remain in the draft.
  expect([asked.length, draftOf('old').text]).toEqual([0, 'And where?']);
  await page.getByTestId('chat-stop').click();
  await found(page.getByText('At nine.').first());
  expect(stop).toHaveBeenCalledWith('old');
  await userEvent.keyboard('{Enter}');
  await found(page.getByTestId('chat-send'));
});

test('whoever listens to the screen hears the words of an answer, without the signs of its layout', async () => {
  const told = () => [...document.querySelectorAll('[role="status"]')].map(({ textContent }) => textContent);
  // Holds the answer back until an empty status region is on the page, then finishes it. The check
  // at the end expects the text there without the asterisks.
  vi.mocked(chatApi.send).mockImplementationOnce(async ({ content }, hear) => {
    hear({ type: 'start', thread: thread('t'), message: message('m', 'user', content), turnId: 'r' });
    // A screen reader hears what changes in a place that is there already.
    await vi.waitFor(() => expect(told()).toContain(''));
    hear({ type: 'done', message: message('r', 'assistant', 'The **fair** opens at nine.') });
  });
  await field().fill('When?');
  await userEvent.keyboard('{Enter}');
  await expect.poll(told).toContain('The fair opens at nine.');
});

test('what a reply has made stands in it from the start, and not over the words that asked for it', async () => {
  // Stops the reply between the thing it has made and its words, so the card can be checked while
  // the message has no text yet.
  const goOn = Promise.withResolvers<void>();
  const made = { id: 'a', kind: 'page', name: 'Tides', path: 'w/Tides', messageId: 'r', saved: true } as const;
  vi.mocked(chatApi.send).mockImplementationOnce(async ({ content }, hear) => {
    hear({ type: 'start', thread: thread('t'), message: message('m', 'user', content), turnId: 'r' });
    hear({ type: 'artifact', artifact: made as never });
    await goOn.promise;
    hear({ type: 'done', message: message('r', 'assistant', 'Here it is.') });
  });
  await field().fill('A page on tides');
  await userEvent.keyboard('{Enter}');
  // The role of the message that holds the card, or undefined while there is no card, which
  // polling tolerates.
  const cardIn = () =>
    document.querySelector('[data-testid="chat-card"]')?.closest<HTMLElement>('.cht-msg')?.dataset.role;
  await expect.poll(cardIn).toBe('assistant');
  goOn.resolve();
  await found(page.getByText('Here it is.').first());
  // When the finished message replaces the one in progress, the card must not be drawn a second
  // time.
  expect(document.querySelectorAll('[data-testid="chat-card"]')).toHaveLength(1);
});

test('what another window has made meanwhile isn’t built once more', async () => {
  const createFlow = { request: 'Tides', outputType: 'doc', source: 'new', title: 'Tides' } as const;
  const messages = [message('m', 'user', 'Tides'), { ...message('r', 'assistant', 'Soon.'), createFlow }];
  // The first reading has a `createFlow` but nothing made from it, which is what makes the button
  // to resume appear.
  const read = { thread: thread('t'), messages, artifacts: [] };
  vi.mocked(chatApi.openThread).mockResolvedValue(read);
  await openThread('t');
  const resume = page.getByTestId('chat-resume');
  const made = { id: 'a', kind: 'page', name: 'Tides', path: 'w/Tides', messageId: 'r', saved: true } as const;
  // Now the same message `r` has its page, as if made elsewhere. Pressing the button has to read
  // again first; it then finds the page, and the button goes away without a build.
  vi.mocked(chatApi.openThread).mockResolvedValue({ ...read, artifacts: [made as never] });
  await resume.click();
  await expect.element(resume).not.toBeInTheDocument();
  expect(props.onStartCreate).not.toHaveBeenCalled();
});

test('whoever presses twice to take something up again has it built once', async () => {
  const createFlow = { request: 'Tides', outputType: 'doc', source: 'new', title: 'Tides' } as const;
  const messages = [message('m', 'user', 'Tides'), { ...message('r', 'assistant', 'Soon.'), createFlow }];
  const read = { thread: thread('t'), messages, artifacts: [] };
  vi.mocked(chatApi.openThread).mockResolvedValue(read);
  await openThread('t');
  // Keeps the reading that follows a press open, so the second press falls into the time when the
  // first is still waiting.
  const look = Promise.withResolvers<typeof read>();
  vi.mocked(chatApi.openThread).mockReturnValue(look.promise);
  // Native clicks on the element come directly after each other. A locator's click would wait for
  // the button to be ready, and could miss the moment in between.
  const resume = (await found(page.getByTestId('chat-resume'))) as HTMLElement;
  resume.click();
  resume.click();
  look.resolve(read);
  await vi.waitFor(() => expect(props.onStartCreate).toHaveBeenCalled());
  // The wait above ends with the first call. One more turn of the event loop gives a second one
  // the chance to show before they are counted.
  await new Promise((resolve) => setTimeout(resolve));
  expect(props.onStartCreate).toHaveBeenCalledOnce();
});

test('on a phone, what is said stands no nearer to the edge than the field', async () => {
  await page.viewport(390, 844);
  await say('When?');
  const answer = await found(page.getByText('At nine.').first());
  // There, scrollbars take no room.
  document.querySelector<HTMLElement>('.cht-list')!.style.scrollbarWidth = 'none';
  const dock = document.querySelector('.cht-dock')!;
  // The inner left edge of the dock: its position plus its padding.
  const edge = dock.getBoundingClientRect().left + Number.parseFloat(getComputedStyle(dock).paddingLeft);
  // Makes sure there is a margin at all; with an edge of 0 the next comparison would hold for
  // nearly any layout.
  expect(edge).toBeGreaterThan(0);
  expect(answer.getBoundingClientRect().left).toBeGreaterThanOrEqual(edge);
  await page.viewport(1024, 768);
});
