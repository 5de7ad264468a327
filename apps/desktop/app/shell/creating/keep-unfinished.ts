// What a build that has failed or was stopped has left in its conversation's own folder is found by its card alone.
import { chatSpaceLocation } from '../../chat/client/chat-space.ts';
import { dismissFailedRun } from '../ai-runs/failed-run.ts';
import { endChatBuild } from './flow/chat-host.ts';
import { createFlow } from './flow/flow-state.ts';

/** To be called before something else takes the build's place there. Answers whether there is something to keep. */
export function keepUnfinishedBuild(): boolean {
  const { done } = createFlow.get();
  if (!done?.failed || !done.openPath || !chatSpaceLocation(done.openPath)) return false;
  keepAsItIs(done.openPath);
  return true;
}

/** Nothing asks any more what is to become of it, and its conversation gets the card. */
export function keepAsItIs(path: string): void {
  dismissFailedRun();
  endChatBuild(path, 'kept');
}
