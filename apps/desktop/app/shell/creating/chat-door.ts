// The chat as the place where a request goes. It builds one thing at a time: a door that starts another takes over first.
import type { ChatTarget } from '#shared/chat/chat-target.ts';
import { chatFeature } from '../../chat/chat-feature.ts';
import { guardAiCall, showPrivateUnavailable } from '../../core/ai/ai-gate.ts';
import { type ChatPrefillOptions, requestChatPrefill } from '../../core/chat-prefill.ts';
import { KIND_NAMES, kindNamed } from '../../core/kinds/kinds.ts';
import { createLogger } from '../../core/log/logger.ts';
import { translateStandalone as t } from '../../core/words/translate.ts';
import { showDrive } from '../place/landing.ts';
import { cancelIntake, endCreateFlow } from './end-create-flow.ts';
import { chatBuild } from './flow/chat-host.ts';
import { keepUnfinishedBuild } from './keep-unfinished.ts';

const LONGEST_REASON = 40;

const log = createLogger('create');

/** Shows the chat with these words in it. */
export function goToChat(text: string, options: ChatPrefillOptions): void {
  requestChatPrefill(text, Date.now(), options);
  void showDrive('chat');
}

/** In Private Mode, whatever is asked for goes to the chat. True when that can't answer; the person knows why. */
export function isChatRefused(retry: () => void): boolean {
  if (guardAiCall('chat.assistant', retry)) return true;
  if (chatFeature.get().usable) return false;
  showPrivateUnavailable('chat.assistant');
  return true;
}

/** Where a conversation builds; `format` is what the door has asked for, such as "presentation". */
export function targetFor(folderPath: string, format = ''): ChatTarget {
  const kind = kindNamed('format', format);
  if (!kind) return { folderPath };
  return { folderPath, kind: KIND_NAMES[kind].chat, ...(kind === 'presentation' && { mode: 'build' }) };
}

/** A conversation knows no infographics, only pictures: the words say what it is to be. */
export function wordsFor(prompt: string, format?: string): string {
  return format === 'infographic' ? `${t('kinds.infographic.label')}: ${prompt}` : prompt;
}

/** `door` names who takes over, such as "composer". */
export function releaseChatRun(door: string): void {
  const build = chatBuild.get();
  if (!build) return;
  const { asking, ended } = build;
  log.info('chat run released by another door', { door, finished: ended !== null, asking });
  if (!ended && asking) {
    cancelIntake();
    return;
  }
  keepUnfinishedBuild();
  endCreateFlow({ reason: `chat-superseded-${door}`.slice(0, LONGEST_REASON) });
}

/**
 * The same, unless it is being written: a conversation that still has a build would take what is made here for its own, and have its
 * questions shown there, where nobody looks for them.
 */
export function releaseIdleChatRun(door: string): void {
  const build = chatBuild.get();
  if (build?.asking || build?.ended) releaseChatRun(door);
}
