/*
 * Checks that words kept on the feed reach the chat once and unsent, and stay kept while the chat
 * cannot take them. Before each test the stores are reset and one sentence is kept;
 * `takeUpFeedRun` moves it and `takeChatRequest` shows what arrived.
 */
import { beforeEach, expect, test } from 'vitest';
import { chatFeature, NO_CHAT } from '../../chat/chat-feature.ts';
import { chat } from '../../chat/store/chat-store.ts';
import { takeChatRequest } from '../../core/chat-prefill.ts';
import { keepWords, keptWords } from '../../feed/start/kept-words.ts';
import { takeUpFeedRun } from './feed-run-door.ts';

const before = chat.get();

beforeEach(() => {
  sessionStorage.clear();
  chat.set(before);
  chatFeature.set({ ...NO_CHAT, on: true, usable: true });
  keepWords('A page about our swimming club');
});

test('what a visitor has typed and not sent stands in the chat once they have an account, unsent and once', () => {
  takeUpFeedRun();
  expect(takeChatRequest()).toMatchObject({ text: 'A page about our swimming club', send: false });
  takeUpFeedRun();
  expect(takeChatRequest()).toBeNull();
});

test('it waits where another conversation is open, or where nothing answers', () => {
  chat.update((now) => ({ ...now, currentId: 't1' }));
  takeUpFeedRun();
  // Each obstacle is tried alone: first an open conversation in a usable chat, then no
  // conversation with the chat off.
  chat.set(before);
  chatFeature.set(NO_CHAT);
  takeUpFeedRun();
  expect(takeChatRequest()).toBeNull();
  expect(keptWords()).toBe('A page about our swimming club');
});
