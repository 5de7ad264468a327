// What somebody has asked for on the public feed is sent as soon as the chat is there.
import { chatFeature } from '../../chat/chat-feature.ts';
import { takeFeedRun } from '../../core/sign-in/held-work.ts';
import { activeWorkspace } from '../../core/workspace/active-workspace.ts';
import { goToChat, targetFor } from './chat-door.ts';
import { composerCreate } from './composer-create.ts';

export function takeUpFeedRun(): void {
  const run = takeFeedRun();
  if (!run) return;
  const isVideo = run.kind === 'video';
  if (isVideo || !chatFeature.get().usable) composerCreate(run.prompt, isVideo ? { kind: 'video' } : {});
  else goToChat(run.prompt, { send: true, target: targetFor(activeWorkspace.get()?.slug ?? '') });
}
