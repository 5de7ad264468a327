// The build that runs inside the chat: one at a time.
import type { OutputSource, OutputTypeId } from '#shared/page/making/output-types.ts';
import { type ChatFeature, NO_CHAT } from '../../../chat/chat-feature.ts';
import { createStore } from '../../../core/store.ts';

export interface ChatCreateRequest {
  /** The person's words. */
  request: string;
  title: string;
  materialIds: readonly string[];
  outputType: OutputTypeId;
  source: OutputSource;
  intent?: 'form';
  threadId: string;
  /** The page or folder to build in. */
  into?: { kind: string; path: string };
}

export interface ChatBuild {
  request: ChatCreateRequest;
  /** Each build has an intake view of its own. */
  instance: number;
  /** Its questions are still being asked: nothing is lost when another build takes its place. */
  asking: boolean;
  ended: { openPath: string | null; outcome: string } | null;
}

export const chatFeature = createStore<ChatFeature>(NO_CHAT);
export const chatBuild = createStore<ChatBuild | null>(null);

let builds = 0;

export function beginChatBuild(request: ChatCreateRequest): void {
  chatBuild.set({ request, instance: ++builds, asking: true, ended: null });
}

export function endChatBuild(openPath: string | null, outcome: string): void {
  chatBuild.update((build) => build && { ...build, asking: false, ended: { openPath, outcome } });
}
