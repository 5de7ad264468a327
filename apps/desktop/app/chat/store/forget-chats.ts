// Somebody has signed out: the next person finds nothing that they have said or typed.
import { targets } from '../client/targets.ts';
import { videoFlows } from '../video/flow-state.ts';
import { chat, liveTurns, NO_CHATS } from './chat-store.ts';
import { drafts } from './drafts.ts';
import { forgetWords } from './kept-words.ts';
import { forgetReplies } from './send.ts';
import { forgetWaiting } from './waiting-handoffs.ts';

export function forgetChats(): void {
  forgetReplies();
  chat.set(NO_CHATS);
  liveTurns.set(new Map());
  drafts.set(new Map());
  forgetWords();
  forgetWaiting();
  targets.set({});
  videoFlows.set(new Map());
}
