// Questions about something new that is asked for outside of the chat.
import { isAnotherRunning } from '../ai-runs/run-steps.ts';
import { releaseIdleChatRun } from './chat-door.ts';
import { chatBuild } from './flow/chat-host.ts';

/**
 * While a conversation's build is being written, all questions come up in that conversation, where nobody looks for these. False then,
 * and the person knows why. `door` names who asks.
 */
export function mayAsk(door: string): boolean {
  releaseIdleChatRun(door);
  return chatBuild.get() === null || !isAnotherRunning();
}
