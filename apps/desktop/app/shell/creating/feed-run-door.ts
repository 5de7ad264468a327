// What somebody has asked for on the public feed is sent as soon as the chat is there. What they have only typed there, and not
// sent before they signed up, waits in the field in which they would ask for it here.
import { chatFeature } from '../../chat/chat-feature.ts';
import { chat } from '../../chat/store/chat-store.ts';
import { requestChatPrefill } from '../../core/chat-prefill.ts';
import { type FeedRun, takeFeedRun } from '../../core/sign-in/held-work.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { takeWords } from '../../feed/start/kept-words.ts';
import { goToChat, targetFor } from './chat-door.ts';
import { composerCreate } from './composer-create.ts';

export function takeUpFeedRun(): void {
  const run = takeFeedRun();
  if (run) start(run);
  else takeWordsToChat();
}

function start(run: FeedRun): void {
  const isVideo = run.kind === 'video';
  if (isVideo || !chatFeature.get().usable) composerCreate(run.prompt, isVideo ? { kind: 'video' } : {});
  else goToChat(run.prompt, { send: true, target: targetFor(activeWorkspace.get()?.slug ?? '') });
}

/** The conversation that is open is about something else. */
function takeWordsToChat(): void {
  if (chatFeature.get().usable && chat.get().currentId === '') requestChatPrefill(takeWords());
}
