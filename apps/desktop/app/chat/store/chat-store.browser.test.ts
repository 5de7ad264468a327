// A message, its reply, and what becomes of both when something goes wrong.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ChatEvent } from '#shared/chat/chat-events.ts';
import type { ChatArtifact, ChatMessage } from '#shared/chat/chat-thread.ts';
import { ApiError } from '../../core/service/api-client.ts';
import { chatApi } from '../client/chat-api.ts';
import {
  chat,
  deleteThread,
  enterWorkspace,
  isSending,
  lookAgain,
  newConversation,
  openThread,
  putArtifact,
  readThreads,
  refresh,
  threadKey,
  turnIn,
} from './chat-store.ts';
import { changeDraft, draftOf, EMPTY_DRAFT, type HeldAttachment } from './drafts.ts';
import { forgetChats } from './forget-chats.ts';
import { type OutgoingMessage, sendMessage, stopReply } from './send.ts';

const now = () => new Date().toISOString();
const thread = (id: string) => ({ id, title: id, pinned: false, lastMessageAt: now() });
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
const says = (content: string): OutgoingMessage => ({ content, attachments: [], replyTo: null });

/** A reply that goes on as the test says. */
function replying() {
  // `send` stays pending until the test calls `end` or `fail`, or the signal aborts. The mock
  // serves a single call, so every message that a test sends needs a `replying()` before it.
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  let tell!: (event: ChatEvent) => void;
  vi.spyOn(chatApi, 'send').mockImplementationOnce((_, hear, signal) => {
    tell = hear;
    // An aborted request rejects with the signal's reason, as `fetch` does.
    signal.addEventListener('abort', () => reject(signal.reason));
    return promise;
  });
  // `tell` is wrapped because the listener is set only when `send` is called; handed out directly
  // it would still be undefined. Tests use it right after `sendMessage` without waiting, so
  // `sendMessage` has to reach `send` before its first await.
  return { tell: (event: ChatEvent) => tell(event), end: resolve, fail: reject };
}

// Drafts are kept for each workspace, so a random id gives every test an empty one. Unless a test
// says otherwise, the list is empty and reading a thread fails with 404.
beforeEach(async () => {
  vi.spyOn(chatApi, 'listThreads').mockResolvedValue([]);
  vi.spyOn(chatApi, 'openThread').mockRejectedValue(new ApiError(404, 'Not Found'));
  await enterWorkspace(crypto.randomUUID());
});
afterEach(() => vi.restoreAllMocks());

test('the first message begins a thread; its reply is heard there, also while another one is open', async () => {
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  // The message is shown at once, before the service has taken it.
  expect(turnIn()?.said.content).toBe('When?');
  // The conversation has no id from the service yet, so this draft lies under a provisional key.
  // The start event has to carry it over to "a".
  changeDraft(threadKey(), { text: 'typed meanwhile' });
  tell({ type: 'start', thread: thread('a'), message: message('m', 'user', 'When?'), turnId: 't' });
  expect([chat.get().currentId, draftOf('a').text]).toEqual(['a', 'typed meanwhile']);
  tell({ type: 'delta', text: 'At ' });
  tell({ type: 'delta', text: 'nine.' });
  // The text of the deltas may show a little later than they are told, hence the wait.
  await vi.waitFor(() => expect(turnIn()?.text).toBe('At nine.'));

  // Leaving doesn't end the reply. `isSending` and `turnIn` without a key speak of the open
  // conversation, which is now a new one, while the turn in "a" goes on to its end.
  newConversation();
  expect(isSending()).toBe(false);
  tell({ type: 'done', message: message('t', 'assistant', 'At nine.') });
  end();
  expect(await sent).toEqual({ threadId: 'a', materialIds: [] });
  expect(turnIn()).toBeUndefined();
  expect(turnIn('a')).toMatchObject({ done: true, text: 'At nine.' });
  expect(chat.get().currentId).toBe('');
});

test('what was said on another device meanwhile stands before the next message, and no half reply is left', async () => {
  const said = [message('m', 'user', 'When?'), message('t', 'assistant', 'At nine.')];
  const read = (messages: ChatMessage[]) => ({ thread: thread('a'), messages, artifacts: [] });
  vi.mocked(chatApi.openThread).mockResolvedValueOnce(read([]));
  await openThread('a');
  const { tell, end } = replying();
  const sent = sendMessage(says('And bread?'));
  const asked = message('n', 'user', 'And bread?');
  const early = Promise.withResolvers<ReturnType<typeof read>>();
  // The first read after this line stays open until the reply is done. It then brings the answer
  // as it was halfway, "Ben", which may not replace the whole "Ben does."
  vi.mocked(chatApi.openThread).mockReturnValueOnce(early.promise);
  tell({ type: 'start', thread: thread('a'), message: asked, turnId: 'u' });
  const whole = message('u', 'assistant', 'Ben does.');
  // Reads after the first one bring everything, including the two messages from the other device
  // that this window had never seen.
  vi.mocked(chatApi.openThread).mockResolvedValue(read([...said, asked, whole]));
  tell({ type: 'done', message: whole });
  end();
  await sent;
  early.resolve(read([...said, asked, { ...whole, content: 'Ben', status: 'streaming' }]));
  await vi.waitFor(() => expect(chat.get().open?.messages).toEqual([...said, asked, whole]));
});

test('what is asked right after the return to a window isn’t taken from sight by what was read before', async () => {
  const read = (...messages: ChatMessage[]) => ({ thread: thread('a'), messages, artifacts: [] });
  vi.mocked(chatApi.openThread).mockResolvedValueOnce(read());
  await openThread('a');
  const slow = Promise.withResolvers<ReturnType<typeof read>>();
  // This read begins before the question is asked and ends after the answer has come, so its empty
  // list is out of date by then.
  vi.mocked(chatApi.openThread).mockReturnValueOnce(slow.promise);
  lookAgain();
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  const all = [message('m', 'user', 'When?'), message('t', 'assistant', 'At nine.')] as const;
  vi.mocked(chatApi.openThread).mockResolvedValue(read(...all));
  tell({ type: 'start', thread: thread('a'), message: all[0], turnId: 't' });
  tell({ type: 'done', message: all[1] });
  end();
  await sent;
  slow.resolve(read());
  // The messages are already there, so waiting for them would pass at once. One timer lets the
  // late read be handled first, and only then is it known that it took nothing away.
  await new Promise((resolve) => setTimeout(resolve));
  expect(chat.get().open?.messages).toEqual(all);
});

test('the card of something that is finished while the conversation is read again stays', async () => {
  const read = { thread: thread('a'), messages: [], artifacts: [] };
  vi.mocked(chatApi.openThread).mockResolvedValueOnce(read);
  await openThread('a');
  const slow = Promise.withResolvers<typeof read>();
  vi.mocked(chatApi.openThread).mockReturnValueOnce(slow.promise);
  // The card is put while this read is under way, so a list without it proves nothing and the card
  // stays.
  const reading = refresh('a');
  const card = { id: 'c', kind: 'page', name: 'Tides' } as ChatArtifact;
  putArtifact('a', card);
  slow.resolve(read);
  await reading;
  expect(chat.get().open?.artifacts).toEqual([card]);
  // This read begins after the card was put. Now its absence counts, and the card goes.
  vi.mocked(chatApi.openThread).mockResolvedValueOnce(read);
  await refresh('a');
  expect(chat.get().open?.artifacts).toEqual([]);
});

test('a message to a conversation that was deleted elsewhere waits in a new one', async () => {
  vi.mocked(chatApi.openThread).mockResolvedValueOnce({ thread: thread('a'), messages: [], artifacts: [] });
  await openThread('a');
  const { fail } = replying();
  const sent = sendMessage(says('Who brings the soup?'));
  // Typed into the conversation that is about to turn out deleted. It moves along with the
  // message, which comes first, and a line break joins the two.
  changeDraft('a', { text: 'And bread' });
  fail(new ApiError(404, 'Not Found'));
  expect(await sent).toBeNull();
  const { currentId, threads } = chat.get();
  // The empty id stands for a new conversation; the deleted one has left the list too.
  expect([currentId, threads]).toEqual(['', []]);
  expect(draftOf(threadKey())).toMatchObject({ text: 'Who brings the soup?\nAnd bread' });
});

test('nothing is left of a conversation that is deleted while Vyr answers in it', async () => {
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  tell({ type: 'start', thread: thread('a'), message: message('m', 'user', 'When?'), turnId: 't' });
  changeDraft('a', { text: 'And where' });
  vi.spyOn(chatApi, 'deleteThread').mockResolvedValueOnce(undefined as never);
  expect(await deleteThread('a')).toBe(true);
  // The reply still ends after the deletion. It may bring back neither the conversation nor its
  // draft, and the sender gets null as if nothing had been sent.
  tell({ type: 'done', message: message('t', 'assistant', 'At nine.') });
  end();
  expect(await sent).toBeNull();
  expect(draftOf('a')).toEqual(EMPTY_DRAFT);
});

test('a conversation that begins while the list is read stands in it', async () => {
  const { promise, resolve } = Promise.withResolvers<ReturnType<typeof thread>[]>();
  // The list is asked for before the conversation exists, so the service's answer knows only
  // "old". The new one has to be kept when that answer is taken over, and it stands first.
  vi.mocked(chatApi.listThreads).mockReturnValueOnce(promise);
  const reading = readThreads();
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  tell({ type: 'start', thread: thread('new'), message: message('m', 'user', 'When?'), turnId: 't' });
  resolve([thread('old')]);
  await reading;
  expect(chat.get().threads.map(({ id }) => id)).toEqual(['new', 'old']);
  end();
  await sent;
});

// The code of the refusal is the service's own where it gives one, else the status as text, such
// as "409". An error that isn't an `ApiError` becomes "unreachable". Only "chat_limit" also sets
// the limit of the whole chat.
test.each([
  ['the service can’t be reached', new TypeError('Failed to fetch'), 'unreachable'],
  ['it is refused', new ApiError(409, 'Vyr is still answering'), '409'],
  ['nothing is left to ask for', new ApiError(429, 'Later', { code: 'chat_limit' }), 'chat_limit'],
])('when %s, the message comes back before what was typed since', async (_, error, code) => {
  const { fail } = replying();
  const sent = sendMessage(says('When?'));
  const key = threadKey();
  // Typed after sending, so it has to stand behind the message that comes back, not be overwritten
  // by it.
  changeDraft(key, { text: 'And where?' });
  fail(error);
  expect(await sent).toBeNull();
  expect(draftOf(key)).toMatchObject({ text: 'When?\nAnd where?', refusal: { code } });
  expect([isSending(key), chat.get().limit !== null]).toEqual([false, code === 'chat_limit']);
});

test('a message whose answer was lost is found in its thread and not given back', async () => {
  const { fail } = replying();
  const sent = sendMessage(says('When?'));
  const key = threadKey();
  const found = [message('m', 'user', 'When?'), message('t', 'assistant', 'At nine.')];
  // Both answers have to be in place before the failure, because the store then looks through the
  // threads for the message. It finds "When?" in "b" and treats it as sent; giving it back as well
  // would invite sending it twice.
  vi.spyOn(chatApi, 'listThreads').mockResolvedValue([thread('b')]);
  vi.spyOn(chatApi, 'openThread').mockResolvedValue({ thread: thread('b'), messages: found, artifacts: [] });
  fail(new TypeError('Failed to fetch'));
  expect(await sent).toMatchObject({ threadId: 'b' });
  expect(draftOf(key).text).toBe('');
  expect(chat.get().open?.messages).toEqual(found);
});

test('the same thing said twice is two messages: the second comes back when it can’t be sent', async () => {
  const said = [message('m', 'user', 'Yes'), message('t', 'assistant', 'Fine.')];
  // Every read shows the same earlier "Yes", also the one after the failure. Equal words alone are
  // no proof that the new message arrived, since this one was known before it was sent.
  vi.mocked(chatApi.openThread).mockResolvedValue({ thread: thread('y'), messages: said, artifacts: [] });
  await openThread('y');
  const { fail } = replying();
  const sent = sendMessage(says('Yes'));
  fail(new TypeError('Failed to fetch'));
  expect(await sent).toBeNull();
  expect(draftOf('y').text).toBe('Yes');
});

test('what was typed behind a first message stays with it, also when the person is elsewhere by then', async () => {
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  changeDraft(threadKey(), { text: 'And where?' });
  // The person leaves before the thread has an id. The draft belongs to the message it was typed
  // behind, so it goes to "f" and leaves the new conversation's field empty.
  newConversation();
  tell({ type: 'start', thread: thread('f'), message: message('m', 'user', 'When?'), turnId: 't' });
  expect([draftOf('f').text, draftOf(threadKey()).text]).toEqual(['And where?', '']);
  end();
  await sent;
});

test('a first message that can’t be sent waits in the new conversation that is open by then', async () => {
  const { workspaceId } = chat.get();
  const first = replying();
  const sent = sendMessage(says('When?'));
  changeDraft(threadKey(), { text: 'And where?' });
  // The conversation that the message was written in never came to be, so message and draft go to
  // the one that is open when the sending fails.
  newConversation();
  first.fail(new TypeError('Failed to fetch'));
  await sent;
  expect(draftOf(threadKey()).text).toBe('When?\nAnd where?');

  // Emptied so that the second half begins without the text that has just come back.
  changeDraft(threadKey(), { text: '' });
  const second = replying();
  const again = sendMessage(says('How?'));
  changeDraft(threadKey(), { text: 'And why?' });
  // This time the workspace changes before the failure. The text may not turn up in the other
  // workspace; it waits in its own until that is entered again.
  await enterWorkspace('elsewhere');
  second.fail(new TypeError('Failed to fetch'));
  await again;
  expect(draftOf(threadKey()).text).toBe('');
  await enterWorkspace(workspaceId);
  expect(draftOf(threadKey()).text).toBe('How?\nAnd why?');
});

test('a conversation that begins while another workspace is entered isn’t listed there', async () => {
  const { tell, end } = replying();
  const sent = sendMessage(says('When?'));
  await enterWorkspace('elsewhere');
  // The start arrives when another workspace is open, whose list must not take in a thread of the
  // one before.
  tell({ type: 'start', thread: thread('g'), message: message('m', 'user', 'When?'), turnId: 't' });
  end();
  await sent;
  expect(chat.get().threads).toEqual([]);
});

test('stopped before it is taken, a message comes back without a word; later the reply is stopped', async () => {
  // Nothing is taken from the result: the abort alone ends this request.
  replying();
  const sent = sendMessage(says('When?'));
  const key = threadKey();
  await stopReply();
  expect(await sent).toBeNull();
  // Stopping is the person's own wish, so the message returns without a refusal to explain it.
  expect(draftOf(key)).toMatchObject({ text: 'When?', refusal: null });

  const { tell, end } = replying();
  const stop = vi.spyOn(chatApi, 'stop').mockResolvedValue({ stopped: true });
  const again = sendMessage(says('When?'));
  tell({ type: 'start', thread: thread('c'), message: message('m', 'user', 'When?'), turnId: 't' });
  tell({ type: 'delta', text: 'At' });
  // From the start event on the service holds the message, so it is asked to stop the thread "c"
  // and the message isn't given back.
  await stopReply();
  expect(stop).toHaveBeenCalledWith('c');
  // The request ends without a done event. What was written so far is kept, and the turn counts as
  // broken off.
  end();
  expect(await again).toMatchObject({ threadId: 'c' });
  expect(turnIn()).toMatchObject({ done: true, text: 'At', error: 'broken' });
});

test('a reply whose line broke is there in whole once the service has written it', async () => {
  const { tell, fail } = replying();
  const sent = sendMessage(says('When?'));
  const said = message('m', 'user', 'When?');
  tell({ type: 'start', thread: thread('l'), message: said, turnId: 't' });
  tell({ type: 'delta', text: 'At' });
  const messages = [said, message('t', 'assistant', 'At nine.')];
  // Set before the line breaks, so that reading again finds the finished answer. It has the id of
  // the turn, "t", and takes the place of the half that was heard; no error remains.
  vi.mocked(chatApi.openThread).mockResolvedValue({ thread: thread('l'), messages, artifacts: [] });
  fail(new TypeError('network error'));
  await sent;
  await vi.waitFor(() => expect(chat.get().open?.messages).toEqual(messages));
  expect(turnIn()?.error).toBeUndefined();
});

test('whoever comes back to a conversation while Vyr answers finds all of it, and what was attached', async () => {
  const attachment = { id: 'u', name: 'odd.csv', kind: 'sheet', sizeBytes: 9 } as const;
  const file = { id: 'x', messageId: 'm', name: 'odd.csv' } as ChatArtifact;
  // The service already lists the reply while it is being written, empty and marked as streaming.
  // The message "a" is older than this window's own and can be known only from a read.
  const held = [
    message('a', 'user', 'Hello'),
    message('m', 'user', 'When?'),
    { ...message('t', 'assistant', ''), status: 'streaming' } as const,
  ];
  vi.mocked(chatApi.openThread).mockResolvedValue({ thread: thread('d'), messages: held, artifacts: [file] });
  const { tell, end } = replying();
  const sent = sendMessage({
    ...says('When?'),
    attachments: [{ key: 'k', name: 'odd.csv', state: 'ready', progress: 1, attachment } as HeldAttachment],
  });
  tell({ type: 'start', thread: thread('d'), message: held[1]!, turnId: 't' });
  // The file that belongs to the message isn't in any event; it comes with the read of the thread.
  await vi.waitFor(() => expect(chat.get().open?.artifacts).toEqual([file]));
  newConversation();
  await openThread('d');
  tell({ type: 'delta', text: 'At nine.' });
  await vi.waitFor(() => expect(turnIn()?.text).toBe('At nine.'));
  // The unfinished "t" is left out of the messages, as the live turn shows it. With both, the
  // answer would stand there twice.
  expect(chat.get().open?.messages.map(({ id }) => id)).toEqual(['a', 'm']);
  const answer = message('t', 'assistant', 'At nine.');
  const done = { thread: thread('d'), messages: [...held.slice(0, 2), answer], artifacts: [file] };
  // Replaced before the done event, so that a read which follows it finds the finished answer and
  // not the streaming one.
  vi.mocked(chatApi.openThread).mockResolvedValue(done);
  tell({ type: 'done', message: answer });
  end();
  await sent;
  expect(chat.get().open?.messages.at(-1)).toEqual(answer);
});

test('what is typed comes back into its conversation when the workspace is entered anew, and not after a sign-out', async () => {
  const { workspaceId } = chat.get();
  // One draft for a conversation without an id and one for an existing thread: both have to be
  // kept by workspace, though only the first has a key that another workspace could share.
  changeDraft(threadKey(), { text: 'for a new one' });
  changeDraft('e', { text: 'for an old one' });
  await enterWorkspace('another');
  expect(draftOf(threadKey()).text).toBe('');
  await enterWorkspace(workspaceId);
  expect([draftOf(threadKey()).text, draftOf('e').text]).toEqual(['for a new one', 'for an old one']);
  // Forgetting reaches the drafts that were put aside as well, so entering the same workspace
  // again brings nothing back.
  forgetChats();
  await enterWorkspace(workspaceId);
  expect([draftOf(threadKey()).text, draftOf('e').text]).toEqual(['', '']);
});
