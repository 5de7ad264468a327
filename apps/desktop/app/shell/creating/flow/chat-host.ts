// The build that runs inside the chat: one at a time.
import type { ChatCreateRequest } from '../../../chat/create-request.ts';
import { createStore } from '../../../core/store.ts';

export interface ChatBuild {
  request: ChatCreateRequest;
  /** Each build has an intake view of its own. */
  instance: number;
  /** Its questions are still being asked: nothing is lost when another build takes its place. */
  asking: boolean;
  ended: { openPath: string | null; outcome: string } | null;
}

export const chatBuild = createStore<ChatBuild | null>(null);

let builds = 0;

export function beginChatBuild(request: ChatCreateRequest): void {
  chatBuild.set({ request, instance: ++builds, asking: true, ended: null });
}

/** Its questions are answered. */
export function writeChatBuild(): void {
  chatBuild.update((build) => build && { ...build, asking: false });
}

export function endChatBuild(openPath: string | null, outcome: string): void {
  chatBuild.update((build) => build && { ...build, asking: false, ended: { openPath, outcome } });
}
