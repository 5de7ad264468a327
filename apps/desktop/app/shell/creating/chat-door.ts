// The chat as the place where a request goes. It builds one thing at a time: a door that starts another takes over first.
import { type ChatPrefillOptions, requestChatPrefill } from '../../core/chat-prefill.ts';
import { createLogger } from '../../core/log/logger.ts';
import { showDrive } from '../place/landing.ts';
import { cancelIntake, endCreateFlow } from './create-session.ts';
import { chatBuild } from './flow/chat-host.ts';

const LONGEST_REASON = 40;

const log = createLogger('create');

/** Shows the chat with these words in it. */
export function goToChat(text: string, options: ChatPrefillOptions): void {
  requestChatPrefill(text, Date.now(), options);
  void showDrive('chat');
}

/** `door` names who takes over, such as "composer". */
export function releaseChatRun(door: string): void {
  const build = chatBuild.get();
  if (!build) return;
  const { asking, ended } = build;
  log.info('chat run released by another door', { door, finished: ended !== null, asking });
  if (!ended && asking) cancelIntake();
  else endCreateFlow({ reason: `chat-superseded-${door}`.slice(0, LONGEST_REASON) });
}
